/*
 * Builds bitmap fonts from font rows, texture name prefixes or loaded resources, and registers
 * them by name with the current engine. add() turns a list entry into a name and a font, and
 * records the owner if one is given; remove() derives the same name from the same entry and passes
 * it to release(), which checks the owner. The registry belongs to the engine, while the owners
 * are known only here, so a font registered elsewhere is found by get() but has no owner.
 */
#include "orvo/scene/ui/LayoutFonts.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "base/Utf8.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/EmptyBitmapFont.h"
#include "scene/Engine.h"

namespace dunmire {

namespace {

// Gives the font a space with an empty region of the atlas texture, so that nothing is drawn for
// it. A font that already has a space keeps it, and without the atlas none is added.
void addSpace(BitmapFont& font, const std::string& atlasName) {
    if (font.glyph(' ')) return;
    if (auto atlas = Assets::getTextureAtlas(atlasName))
        font.add(' ', {.texture = atlas->texture().region({.area = {0, 0, 0, 0}})});
}

/// Creates a font from a font row, which lists its characters. Each character has its own texture in the atlas.
Ref<BitmapFont> createBitmapFont(const std::string& table, const std::string& name) {
    auto& resources = ORVO::resourceManager();
    if (!resources.hasDataRow(table, name)) return {};
    Value row = resources.getDataRow(table, name);
    if (!truthy(row)) return {};

    Ref<BitmapFont> font;
    std::string kind = toText(row["_class"]);
    bool empty = kind == "orvo.scene.ui.EmptyBitmapFont";
    if (!empty) {
        Value arguments = Value::list({row["texture"], row["fontXML"]});
        // The result of create() lives until the end of the statement, so the new Ref takes hold
        // of the font in time. An object that is not a BitmapFont gives null.
        font = Ref<BitmapFont>(dynamic_cast<BitmapFont*>(ORVO::create(kind, arguments).get()));
    }
    if (!truthy(row["textureatlas"])) return font;

    // With the atlas "ui", the textureName "num_" and the chars "01", the textures are "ui::num_0"
    // and "ui::num_1".
    std::string atlas = toText(row["textureatlas"]), prefix = atlas + "::" + row["textureName"].text();
    std::string chars = truthy(row["chars"]) ? toText(row["chars"]) : std::string();
    for (std::string_view left = chars; !left.empty();) {
        // The text must be copied before takeCharacter(), which removes the character from the
        // view. This also lets the loop advance when the texture is missing.
        const std::string text(left.substr(0, characterAfter(left, 0)));
        const char32_t code = takeCharacter(left);
        Ref<Texture> texture = Assets::findTexture(prefix + text);
        if (!texture) {
            logError("bitmap char is not exist, char = " + text + ", table =" + table + ", name = " + name);
            continue;
        }
        // An empty font is created only with the first texture found and takes its size from it,
        // so a row without any usable character gives null.
        if (!font) font = make<EmptyBitmapFont>(name, texture->width(), texture->height());
        font->add(code, {.texture = texture, .advance = texture->width()});
    }
    if (font) addSpace(*font, atlas);
    return font;
}

/// The common prefix of the names of a font's textures; its last character is a separator.
std::string glyphPrefix(const Value& element) {
    const Value& prefix = element["constructorParams"][0]["value"];
    return truthy(prefix) ? toText(prefix) : std::string();
}
// Steps back by a whole UTF-8 character, not a byte: "ui::num_" becomes "ui::num".
std::string withoutLast(const std::string& prefix) {
    return prefix.substr(0, characterBefore(prefix, prefix.size()));
}

// Finds the characters through the texture names instead of a list: with the prefix "ui::num_",
// the texture "ui::num_7" becomes the glyph 7. Only the first character after the prefix counts.
Ref<BitmapFont> createBitmapBySetting(const Value& element) {
    std::string prefix = glyphPrefix(element);
    if (prefix.empty()) return {};
    auto names = Assets::getTextureNames(prefix);
    if (names.empty()) logLine(LogType::DEBUG, "createBitmapBySetting not found prefix: " + prefix);

    float width = 0, height = 0;
    // Glyphs are collected first, because the font is constructed with the largest width and
    // height of them all.
    std::vector<std::pair<char32_t, Ref<Texture>>> glyphs;
    for (const std::string& name : names) {
        std::string_view rest = std::string_view(name).substr(prefix.size());
        if (rest.empty()) continue;
        const std::string letter(rest.substr(0, characterAfter(rest, 0)));
        const char32_t code = takeCharacter(rest);
        Ref<Texture> texture = Assets::findTexture(name);
        if (!texture) {
            logError("bitmap char is not exist, char = " + letter + "(" + std::to_string(uint32_t(code)) + ")");
            continue;
        }
        width = std::max(width, texture->width());
        height = std::max(height, texture->height());
        glyphs.emplace_back(code, texture);
    }
    if (glyphs.empty()) return {};
    // remove() derives the font's name from the prefix in the same way, so both must change
    // together.
    auto font = make<EmptyBitmapFont>(withoutLast(prefix), width, height, 32);
    for (const auto& [code, texture] : glyphs)
        font->add(code, {.texture = texture, .advance = texture->width()});
    if (size_t parts = prefix.find("::"); parts != prefix.npos) addSpace(*font, prefix.substr(0, parts));
    return font;
}

}

BitmapFont* LayoutFonts::get(std::string_view name) const { return Engine::current().fonts().get(name); }

void LayoutFonts::add(const Value& list, DisplayObject* owner) {
    for (const Value& entry : list.items()) {
        std::string name;
        Ref<BitmapFont> font;
        if (entry.isText()) {
            const std::string& text = entry.text();
            // "ui_common::coinFont" has one separator and is registered as "coinFont"; "a::b::c"
            // has two and is rejected.
            size_t first = text.find("::"), second = first == text.npos ? first : text.find("::", first + 2);
            if (second != text.npos) {
                logWarning("BitmapFont name is invalid, name = " + text);
                continue;
            }
            name = first == text.npos ? text : text.substr(first + 2);
            if (first != text.npos) {
                // A registered table font is skipped without a warning, before its row is read and
                // its glyphs are created.
                if (get(name)) continue;
                font = createBitmapFont(text.substr(0, first), name);
            } else if (!get(name)) {
                // A plain name is looked up among the font assets first, then in the resource
                // data.
                font = Assets::getBitmapFont(name);
                if (!font) font = Ref<BitmapFont>(ORVO::resourceManager().getData(name).handle<BitmapFont>());
            }
        } else if (entry.isObject()) {
            // Without a font the name stays empty, which leads to the warning below.
            font = createBitmapBySetting(entry);
            if (font) name = font->name();
        }

        if (name.empty()) {
            logWarning("BitmapFont has no name");
        } else if (get(name)) {
            logWarning("BitmapFont has registered, name = " + name);
        } else if (font) {
            logInfo("BitmapFont registering, name = " + name);
            Engine::current().fonts().add(name, font);
            // Only a font registered by this call gets an owner; one added without an owner is not
            // released by a call that names one.
            if (owner) _owners[name] = owner;
        }
    }
}

void LayoutFonts::release(const std::string& name, bool dispose, DisplayObject* owner) {
    if (!get(name)) return;
    auto known = _owners.find(name);
    // A font without a known owner counts as foreign here. A null owner skips the check.
    if (owner && (known == _owners.end() || known->second != owner)) return;
    // The Ref keeps the font alive after it has left the registry, so it can still be disposed.
    Ref<BitmapFont> font = Engine::current().fonts().remove(name);
    if (dispose && font) font->dispose();
    // The entry must go too, or a later font with this name would inherit the old owner.
    if (known != _owners.end()) _owners.erase(known);
}

void LayoutFonts::remove(const Value& list, bool dispose, DisplayObject* owner) {
    for (const Value& entry : list.items()) {
        std::string name = entry.text();
        if (entry.isObject()) {
            std::string prefix = glyphPrefix(entry);
            if (prefix.empty()) continue;
            name = withoutLast(prefix);
        } else if (!entry.isText()) {
            continue;
        }

        size_t parts = name.find("::");
        // "ui_common::coinFont" gives the table "ui_common" and the row "coinFont", and the row is
        // the name that add() registered. Without a separator the table is the whole name and the
        // row is empty.
        std::string table = name.substr(0, parts), row = parts == name.npos ? "" : name.substr(parts + 2);
        if (entry.isText() && !row.empty() && ORVO::resourceManager().hasDataRow(table, row)) {
            Value font = ORVO::resourceManager().getDataRow(table, row);
            if (truthy(font["textureatlas"]))
                Assets::disposeMatch(toText(font["textureatlas"]) + "::" + font["textureName"].text());
            release(row, dispose, owner);
        } else {
            Assets::retire(name);
            // a font named like its resource is removed even if another owner has added it
            release(name, dispose, parts == name.npos && entry.isText() ? nullptr : owner);
        }
        logInfo("BitmapFont has unregistered, name = " + name);
    }
}

}
