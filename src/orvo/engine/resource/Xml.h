#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// An element of an XML document, as a stored resource; a document is represented by its root element.
class Xml : public Object {
public:
    static Result<Ref<Xml>> parse(std::string text);

    std::string name() const;
    std::string attribute(const char* name) const; ///< empty if the attribute is missing
    bool has(const char* attribute) const;
    void setAttribute(const char* name, const std::string& value); ///< adds the attribute if it is missing
    std::string text() const;                                      ///< the text directly inside the element
    std::vector<Ref<Xml>> children() const;
    Ref<Xml> child(const char* name) const; ///< the first child element with this name, or null
    /// The original text of a document; for an inner element, its XML written anew.
    std::string source() const;

private:
    struct Document;
    Xml(std::shared_ptr<Document> document, void* node) : _document(std::move(document)), _node(node) {}
    std::shared_ptr<Document> _document;
    void* _node;
};

}
