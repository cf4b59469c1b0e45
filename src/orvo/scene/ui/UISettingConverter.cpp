/*
 * Rewrites a layout row before objects are built from it, and separately lists the resources that
 * a layout refers to. The constructor registers one function per special field; each reads its
 * field from the setting and writes the result back into the same setting. Finder walks a layout
 * that hasn't been converted yet and uses the same functions for inheritance and child references,
 * so both paths find the same rows through the resource manager.
 */
#include "orvo/scene/ui/UISettingConverter.h"

#include "base/Loose.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"

namespace dunmire {

namespace {

struct Reference {
    std::string table, row;
};

/// Splits "table::row". None if there are more than two parts, unless moreParts is set.
std::optional<Reference> reference(const Value& value, bool moreParts = false) {
    const std::string& text = value.text();
    size_t first = text.find("::");
    if (first == text.npos) return {};
    size_t second = text.find("::", first + 2);
    if (second != text.npos && !moreParts) return {};
    // Without a second "::" the length is computed from npos and is huge, so substr() stops at the
    // end of the text: "ui_slot::winText" gives "ui_slot" and "winText". With moreParts, "a::b::c"
    // gives "a" and "b", and the rest is ignored.
    return Reference{text.substr(0, first), text.substr(first + 2, second - first - 2)};
}

// Copies the top level only, so that keys can be set on the result without adding them to the
// table's row.
Value copyOf(const Value& row) {
    Value copy = Value::object();
    for (const auto& [key, value] : row.entries()) copy.set(key, value);
    return copy;
}

void extend(const std::string& field, Value& setting) {
    auto base = reference(setting[field], true);
    if (!base) return;
    Value row = ORVO::resourceManager().getDataRow(base->table, base->row);
    for (const auto& [key, value] : row.entries()) {
        // The setting's own keys win; the base only fills gaps. The base's own "_extends" is
        // therefore not taken over, as the setting already has that key.
        if (!setting.has(key)) setting.set(key, value.clone());
    }
    // Comes after the loop so that a name inherited from the base row takes precedence over the
    // row's key.
    if (!truthy(setting["name"])) setting.set("name", base->row);
}

/// Replaces a reference by the row that it names, also inside lists.
Value resolved(const Value& child) {
    if (child.isList()) {
        Value list = Value::list();
        for (const Value& item : child.items()) list.push(resolved(item));
        return list;
    }
    auto named = reference(child);
    // Children written inline, without a reference, pass through unchanged.
    if (!named) return child;
    Value row = ORVO::resourceManager().getDataRow(named->table, named->row);
    if (!truthy(row)) throw std::runtime_error("ui setting not found , " + child.text());
    if (truthy(row["name"]) || !row.isObject()) return row;
    // The name is set on a copy, because the row belongs to the table and other layouts may refer
    // to it.
    Value copy = copyOf(row);
    copy.set("name", named->row);
    return copy;
}

void resolve(const std::string& field, Value& setting) { setting.set(field, resolved(setting[field])); }

// The field holds a row key of the "string" table and is overwritten with that row's text; an
// unknown key throws.
void text(const std::string& field, Value& setting) {
    std::string id = toText(setting[field]);
    Value row = ORVO::resourceManager().getDataRow("string", id);
    if (!truthy(row)) throw std::runtime_error("ui setting has no text string::" + id);
    setting.set(field, row["text"]);
}

void textBounds(const std::string& field, Value& setting) {
    const Value& from = setting[field];
    setting.set(
        "textBounds",
        Value::object(
            {{"x", from["x"]}, {"y", from["y"]}, {"width", from["width"]}, {"height", from["height"]}}));
}

/// Collects the names of all resources in a layout of either format.
class Finder {
public:
    std::vector<std::string> names;

    /// `references` counts the references that lead to this object.
    void scan(const Value& object, int references = 0) {
        // Counts objects over the whole walk. The limit on nesting alone wouldn't bound the work:
        // if each row refers twice to the next, the count doubles with every level.
        if (++_scanned > UISettingConverter::LARGEST)
            throw std::runtime_error("ui setting is too large , name = " + toText(object["name"]));
        Value setting = object;
        // Inherited keys can name resources too, so they are merged in first, on a copy that
        // leaves the scanned layout as it was.
        if (setting.has("_extends")) {
            setting = copyOf(object);
            extend("_extends", setting);
        }
        for (const auto& [key, value] : setting.entries()) look(key, value, setting, references);
    }

private:
    void look(const std::string& key, const Value& value, const Value& setting, int references) {
        enum Kind { other, settings, texture, list, named, cls, textureName };
        static const std::unordered_map<std::string_view, Kind> KINDS = {
            {"_child", settings},        {"fontNames", settings},   {"texture", texture},
            {"_texture", texture},       {"_image", texture},       {"_upState", texture},
            {"_downState", texture},     {"upSkin", texture},       {"hoverSkin", texture},
            {"downSkin", texture},       {"disabledSkin", texture}, {"defaultSelectedSkin", texture},
            {"textureatlas", texture},   {"font", texture},         {"_textures", list},
            {"_spritesheet", named},     {"_cutatlas", named},      {"cls", cls},
            {"textureName", textureName}};
        auto known = KINDS.find(key);
        switch (known == KINDS.end() ? other : known->second) {
        case settings: return scanSettings(value, references);
        // A text is a resource name; anything else may be a nested setting that contains names
        // deeper down.
        case texture: return value.isText() ? add(value) : scanInside(value, references);
        case list:
            for (const Value& name : value.items()) add(name);
            return;
        case named: return add(value["name"]);
        case cls:
            // "TextureList" is a list of textures in the builder format
            if (value == Value("TextureList")) add(setting["value"]);
            return;
        case textureName:
            // in a font row "textureName" is a prefix, not a texture
            if (setting["_class"] != Value("orvo.scene.ui.EmptyBitmapFont")) add(value);
            return;
        // Plain values under unlisted keys add nothing, but objects and lists are searched at the
        // same reference depth.
        case other: return scanInside(value, references);
        }
    }

    // Follows references in children and font names. Inline objects keep the depth, and each
    // reference followed adds one, so 32 nested references are accepted and the 33rd throws.
    void scanSettings(const Value& value, int references) {
        if (!reference(value)) {
            if (value.isObject()) scan(value, references);
            for (const Value& item : value.items()) scanSettings(item, references);
        } else if (references == UISettingConverter::DEEPEST) {
            throw std::runtime_error("ui setting refers to itself , " + value.text());
        } else {
            scan(resolved(value), references + 1);
        }
    }

    void scanInside(const Value& value, int references) {
        if (value.isObject()) scan(value, references);
        for (const Value& item : value.items()) scanInside(item, references);
    }

    // Keeps the part before "::", so "game_ui::lastwin" adds "game_ui"; a name without "::" is
    // added whole, and values that aren't text are skipped.
    void add(const Value& texture) {
        if (texture.isText()) names.push_back(texture.text().substr(0, texture.text().find("::")));
    }

    int _scanned = 0;
};

}

UISettingConverter::UISettingConverter() {
    // _extends must come before _child, so that inherited children are resolved, too
    registerConverter("_extends", extend, 1000);
    registerConverter("_child", resolve, 1000);
    registerConverter("_text", text);
    registerConverter("_textBounds", textBounds);
}

// Repeated names stay in the result; UIManager removes them before loading. A missing child row or
// an exceeded limit throws from here.
std::vector<std::string> UISettingConverter::findResource(const Value& setting) const {
    Finder finder;
    finder.scan(setting);
    return std::move(finder.names);
}

}
