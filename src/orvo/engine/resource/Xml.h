#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// An element of an XML document, as resources keep it; for a whole document, its root element.
class Xml : public Object {
public:
    static Result<Ref<Xml>> parse(std::string text);

    std::string name() const;
    std::string attribute(const char* name) const; ///< empty when it is absent
    bool has(const char* attribute) const;
    void setAttribute(const char* name, const std::string& value); ///< one that is absent is added
    std::string text() const;                                      ///< what stands directly in it
    std::vector<Ref<Xml>> children() const;
    Ref<Xml> child(const char* name) const; ///< the first of that name, or null
    /// The text it was read from, or for an element inside a document the same as written anew.
    std::string source() const;

private:
    struct Document;
    Xml(std::shared_ptr<Document> document, void* node) : _document(std::move(document)), _node(node) {}
    std::shared_ptr<Document> _document;
    void* _node;
};

}
