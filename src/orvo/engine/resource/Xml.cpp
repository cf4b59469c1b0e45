/*
 * Parses XML with pugixml and hands out elements as small handles onto one shared document. Each
 * handle holds the document together with a raw node pointer, so one element is enough to keep the
 * whole tree alive after the root handle is gone. A change made through one handle shows in the
 * others.
 */
#include "orvo/engine/resource/Xml.h"

#include <pugixml.hpp>
#include <sstream>

namespace dunmire {

struct Xml::Document {
    // The parser works on its own copy, so this string only serves source().
    std::string source;
    pugi::xml_document tree;
    bool changed = false;
};

namespace {
pugi::xml_node at(void* node) { return pugi::xml_node(static_cast<pugi::xml_node_struct*>(node)); }
}

Result<Ref<Xml>> Xml::parse(std::string text) {
    auto document = std::make_shared<Document>();
    document->source = std::move(text);
    auto result = document->tree.load_buffer(document->source.data(), document->source.size(),
                                             pugi::parse_default, pugi::encoding_utf8);
    if (!result) return Error{fmt::format("{} at byte {}", result.description(), result.offset)};
    pugi::xml_node root = document->tree.document_element();
    if (!root) return Error{"The document has no root element"};
    return Ref<Xml>::adopt(new Xml(std::move(document), root.internal_object()));
}

std::string Xml::name() const { return at(_node).name(); }
std::string Xml::attribute(const char* name) const { return at(_node).attribute(name).value(); }
bool Xml::has(const char* attribute) const { return !at(_node).attribute(attribute).empty(); }

void Xml::setAttribute(const char* name, const std::string& value) {
    pugi::xml_attribute attribute = at(_node).attribute(name);
    if (!attribute) attribute = at(_node).append_attribute(name);
    attribute.set_value(value.c_str());
    // The flag covers the whole document: changing an inner element also makes source() write the
    // root anew.
    _document->changed = true;
}

std::string Xml::text() const { return at(_node).text().get(); }

std::vector<Ref<Xml>> Xml::children() const {
    std::vector<Ref<Xml>> all;
    // The loop also visits text nodes, which are skipped here.
    for (pugi::xml_node child : at(_node)) {
        if (child.type() == pugi::node_element)
            all.push_back(Ref<Xml>::adopt(new Xml(_document, child.internal_object())));
    }
    return all;
}

Ref<Xml> Xml::child(const char* name) const {
    pugi::xml_node child = at(_node).child(name);
    return child ? Ref<Xml>::adopt(new Xml(_document, child.internal_object())) : Ref<Xml>();
}

std::string Xml::source() const {
    // An unchanged root gives back the parsed text with its declaration and spacing. After a
    // change only the element itself is printed, without a declaration.
    if (!_document->changed && at(_node) == _document->tree.document_element()) return _document->source;
    std::ostringstream out;
    at(_node).print(out, "", pugi::format_raw);
    return out.str();
}

}
