/*
 * Loads the JSON tables and atlas archives of a finished pack and looks up the names found in
 * layouts, theme code, general code and need lists. screen() sets the resources that the lookups
 * see and adds them to a union of all screens; machine() and theme() work on the last screen,
 * while needs() and code() switch to the union and so come after the screens. Files are read once
 * and cached by path. Problems gather in one set until finish() throws them together, so a check
 * goes on after a fault.
 */
#include "content/Check.h"

#include "base/Json.h"
#include "base/Loose.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "definition/MachineNames.h"

#include <fmt/format.h>
#include <zip.h>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace dunmire::content {

namespace {
/// Fonts that every device has, possibly under another name.
const std::set<std::string> SYSTEM_FONTS{"Arial", "Times New Roman", "Verdana"};

/// What a layout can say of an object beside its class's properties. The game's factory of layouts reads it.
const std::set<std::string, std::less<>> FACTORY_KEYS{
    "_child",       "_class",       "_color",        "_cutatlas",    "_extends",   "_filter",   "_height",
    "_image",       "_layer",       "_skeletonData", "_spritesheet", "_text",      "_texture",  "_textures",
    "_vertexAlpha", "_vertexColor", "_width",        "color",        "coordinate", "fontNames", "ownsResource",
    "fontName",     "fontSize",     "hAlign",        "leading",      "vAlign"};
}

// The entry is created before the file is read, so a file that can't be parsed is reported once
// and then stays in the cache as an empty value. References to entries of a std::map survive later
// insertions, so callers can keep the result while other files are loaded.
const Value& Check::json(const std::string& path) {
    auto [found, isNew] = _json.emplace(path, Value());
    if (isNew) {
        std::stringstream text;
        text << std::ifstream(_folder + "/" + path).rdbuf();
        if (auto value = parseJson(text.str()))
            found->second = *value;
        else
            fault(path, value.error());
    }
    return found->second;
}

// The region names of an atlas, taken from every .xml entry in its zip archive. A path that can't
// be opened as an archive gets an empty set, which is cached too.
const std::set<std::string>& Check::regions(const std::string& path) {
    auto [found, isNew] = _regions.emplace(path, std::set<std::string>());
    zip_t* archive = isNew ? zip_open((_folder + "/" + path).c_str(), ZIP_RDONLY, nullptr) : nullptr;
    for (zip_int64_t i = 0; archive && i < zip_get_num_entries(archive, 0); ++i) {
        zip_stat_t about;
        if (zip_stat_index(archive, zip_uint64_t(i), 0, &about) != 0 ||
            !std::string_view(about.name).ends_with(".xml"))
            continue;
        std::string xml(about.size, '\0');
        zip_file_t* file = zip_fopen_index(archive, zip_uint64_t(i), 0);
        if (file) zip_fread(file, xml.data(), xml.size());
        if (file) zip_fclose(file);
        // A plain text search instead of an XML parser. The 7 is the length of the searched text,
        // so at then points to the value: name="coin" adds coin. The leading space keeps
        // attributes that merely end in "name" from matching.
        for (size_t at = 0; (at = xml.find(" name=\"", at)) != xml.npos;) {
            at += 7;
            found->second.insert(xml.substr(at, xml.find('"', at) - at));
        }
    }
    // Closes the archive without writing anything back.
    if (archive) zip_discard(archive);
    return found->second;
}

// The set drops repeated messages, so place and text together decide what counts as the same
// fault.
void Check::fault(const std::string& place, const std::string& what) { _faults.insert(place + ": " + what); }

void Check::finish() const {
    if (_faults.empty()) return;
    throw std::runtime_error(fmt::format("{}", fmt::join(_faults, "\n")));
}

/// The table, behind the machine's file if it comes from one.
static std::string placeOf(const std::string& table, const std::string& path) {
    // For the table ui_slot at machines/abc/ui_slot.json the result is "content/machines/abc.json,
    // ui_slot".
    const std::string folder = "machines/";
    const size_t at = path.find(folder);
    if (at == path.npos) return table;
    const size_t end = path.find('/', at + folder.size());
    return fmt::format("content/{}.json, {}", path.substr(at, end - at), table);
}

void Check::screen(const std::vector<std::string>& bundles) {
    _files.clear();
    for (const std::string& bundle : bundles) {
        // Assigns a new set instead of inserting, so a name has one path per screen and a later
        // bundle replaces the path from an earlier one.
        for (const auto& [name, path] : json(bundle).entries()) _files[name] = {path.text()};
    }
    // resources that are loaded when they are requested
    for (const char* table : {"resource", "slots_resource"}) {
        if (!_files.contains(table)) continue;
        // emplace leaves names alone that a bundle or the first of the two tables has already set.
        for (const auto& [name, file] : json(path(table)).entries())
            _files.emplace(name, std::set{file.text()});
    }
    // Here names do collect several paths, since screens can give the same name to different
    // files.
    for (const auto& [name, paths] : _files) _all[name].insert(paths.begin(), paths.end());
    for (const auto& [name, paths] : Files(_files)) {
        const std::string& path = *paths.begin();
        const bool isLayout = name.find("ui") != name.npos || name.starts_with("w_");
        if (!isLayout || !path.ends_with(".json")) continue;
        const std::string place = placeOf(name, path);
        layout(place, json(path));
        // the game reads "_layer" before it resolves "_extends"
        if (json(path).has("_extends") && !json(path).has("_layer"))
            fault(place, "extends another row, so it needs its own \"_layer\"");
    }
}

// Each kind maps a place, which is a table or table::row, to a text of names separated by spaces.
// Under "columns" each row of the table must have all the names, under "rows" they are keys of the
// table, and under "names" they are objects inside its layouts.
void Check::needs(const Value& needs) {
    _files = _all;
    auto each = [](const Value& list, auto look) {
        std::istringstream words(list.text());
        for (std::string word; words >> word;) look(word);
    };
    for (const char* kind : {"columns", "rows", "names"}) {
        for (const auto& [place, list] : needs[kind].entries()) {
            // Without "::" colons is npos, and substr(0, npos) gives the whole place as the table.
            // The other methods split names in the same way.
            const size_t colons = place.find("::");
            const std::string table = place.substr(0, colons);
            if (!_files.contains(table)) {
                fault(place, "is missing");
                continue;
            }
            const Value& rows = json(path(table));
            if (kind == std::string_view("columns")) {
                for (const auto& [key, row] : rows.entries()) {
                    each(list, [&](const std::string& column) {
                        if (!row.has(column)) fault(place + "/" + key, "has no column " + column);
                    });
                }
                continue;
            }
            std::set<std::string> found;
            if (kind == std::string_view("names")) {
                // With a row in the place, only the objects of that row count, otherwise those of
                // the whole table.
                names(colons == place.npos ? rows : rows[place.substr(colons + 2)], found);
            } else {
                for (const auto& [key, row] : rows.entries()) found.insert(key);
            }
            each(list, [&](const std::string& name) {
                if (!found.contains(name)) fault(place, "has no " + name);
            });
        }
    }
}

// --- names that every machine needs

void Check::machine(const std::string& name, const Value& listRow, const Value& payTable) {
    auto needSound = [&](const std::string& ending) {
        if (!hasRow("sound", name + ending)) fault(name, "has no sound " + name + ending);
    };
    for (const char* ending : names::MACHINE_SOUNDS) needSound(ending);
    const int mode = listRow.get<int>("mode");
    // Relies on the order of the modes: VIP_ROOM and each mode with a greater value need these
    // sounds.
    if (mode >= SlotSetting::VIP_ROOM)
        for (const char* ending : names::ROOM_SOUNDS) needSound(ending);
    const Value types = payTable["symbol_type"];
    // Symbols are numbered from 1 but their types are indexed from 0, so symbol 1 has the type
    // types[0].
    for (int symbol = 1; symbol <= int(types.size()); ++symbol) {
        needSound(mode == SlotSetting::BINGO_HALL ? names::bingoHallSymbolSound(symbol)
                                                  : names::symbolSound(symbol));
        texture(name, names::symbolPicture(symbol));
        auto needClip = [&](const char* table, const std::string& clip) {
            if (!hasRow(table, clip)) fault(name, fmt::format("has no layout {}::{}", table, clip));
        };
        needClip("ui_slot", names::symbolClip(symbol));
        if (mode == SlotSetting::VIP_ROOM && types[size_t(symbol - 1)].integer() == PayTableData::WILD)
            needClip("ui_slot_common", names::columnClip(symbol));
    }
}

// --- names in the code

namespace {

std::string read(const std::filesystem::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}
}

// Both arguments can be patterns, and one fitting row in one fitting JSON table is enough:
// symbol*_big is satisfied by symbol3_big.
bool Check::hasRow(const std::string& table, const std::string& pattern) {
    for (const auto& [name, paths] : _files) {
        if (!fits(name, table)) continue;
        for (const std::string& path : paths) {
            if (!path.ends_with(".json")) continue;
            for (const auto& [row, content] : json(path).entries())
                if (fits(row, pattern)) return true;
        }
    }
    return false;
}

// The files are joined into one text, so constants and tests for rows in one file also count for
// calls in the others. The folder is remembered for code(), so themes have to be checked before
// it.
void Check::theme(const std::string& machine, const std::filesystem::path& folder) {
    _themes.insert(folder);
    std::string text;
    for (const auto& file : std::filesystem::directory_iterator(folder)) text += read(file.path());
    calls("the code of " + machine, text, machine);
}

void Check::code(const std::filesystem::path& folder) {
    _files = _all;
    std::vector<std::filesystem::path> files;
    for (auto at = std::filesystem::recursive_directory_iterator(folder); const auto& file : at) {
        // The paths are compared as text. A theme is skipped only if theme() got its folder in the
        // spelling that this walk produces, for example src/themes/abc and not ./src/themes/abc if
        // the walk starts at src.
        if (_themes.contains(file.path()))
            at.disable_recursion_pending();
        else if (file.is_regular_file())
            files.push_back(file.path());
    }
    // A separate pass, because a file can use constants from a header that the walk reaches later.
    for (const auto& file : files)
        if (file.extension() == ".h") addConstants(read(file), _constants);
    // The empty machine name turns off the checks in calls() that apply to themes only.
    for (const auto& file : files) calls(file.filename(), read(file), "");
}

/// Checks a call. Calls in a theme's code may omit the machine's name before sounds and layouts.
void Check::calls(const std::string& place, const std::string& text, const std::string& machine) {
    // A copy, so that constants defined in one text don't affect the check of the next.
    Constants constants = _constants;
    addConstants(text, constants);
    const std::vector<Call> calls = callsIn(text, constants);
    std::set<std::string> optional;
    auto isOne = [](const Call& call, std::initializer_list<std::string_view> functions) {
        return std::ranges::find(functions, call.function) != functions.end();
    };
    // Runs before the checks, so a test excuses a missing name wherever it stands in the text. The
    // texts must be equal, including any *, and sounds are compared with the machine's name in
    // front: in the machine abc, hasSound("abc_win") excuses sound("win").
    for (const Call& call : calls) {
        if (!isOne(call, {"hasData", "hasDataRow", "hasSound"})) continue;
        for (const auto& names : call.arguments) optional.insert(names.begin(), names.end());
    }
    auto need = [&](bool isThere, const char* what, const std::string& which) {
        if (!isThere && !optional.contains(which))
            fault(place, fmt::format("needs the {} {}, which is missing", what, which));
    };
    auto isTable = [&](const std::string& table) {
        return std::ranges::any_of(_files, [&](const auto& its) { return fits(its.first, table); });
    };
    // A part can be named in three ways: "popup" is looked up in ui_slot and ui_bonus,
    // "ui_x::popup" in the table ui_x, and "ui_x::" needs only the table.
    auto needPart = [&](const std::string& row) {
        const size_t colons = row.find("::");
        need(colons == row.npos    ? hasRow("ui_slot", row) || hasRow("ui_bonus", row)
             : row.ends_with("::") ? isTable(row.substr(0, colons))
                                   : hasRow(row.substr(0, colons), row.substr(colons + 2)),
             "layout", row);
    };
    for (const Call& call : calls) {
        if (isOne(call, {"getTexture"})) {
            for (const std::string& name : call.texts(0)) texture(place, name);
        } else if (isOne(call, {"play"})) {
            for (const std::string& name : call.texts(0)) need(hasRow("sound", name), "sound", name);
        } else if (isOne(call,
                         {"createInstance", "PopUpCommand", "ScenesContext", "MenuScreen", "stage", "build"})) {
            // outside of themes, functions with these names can create rows of another table
            const std::vector<std::string>&tables = call.texts(0), &rows = call.texts(1);
            if (machine.empty() && rows.empty() && isOne(call, {"stage", "build"})) continue;
            for (const std::string& table : tables) need(isTable(table), "table", table);
            for (const std::string& row : rows) {
                auto has = [&](const std::string& table) { return row.empty() || hasRow(table, row); };
                // The texts are alternatives, so a row has to be in at least one of the possible
                // tables, not in all. An empty row passes, and so does each row if no text of the
                // table is known.
                need(tables.empty() || std::ranges::any_of(tables, has), "layout", row);
            }
        } else if (machine.empty()) {
            continue;
        } else if (isOne(call, {"sound"})) {
            for (const std::string& name : call.texts(0))
                need(hasRow("sound", machine + "_" + name), "sound", machine + "_" + name);
        } else if (isOne(call, {"put", "putScene"})) {
            for (const std::string& row : call.texts(0)) needPart(row);
        } else if (isOne(call, {"cover", "mark", "hold", "rise"})) {
            // These functions take the layout as their second argument.
            for (const std::string& row : call.texts(1)) needPart(row);
        }
    }
}

/// Collects the names of a layout's objects, including those from rows that it extends.
void Check::names(const Value& setting, std::set<std::string>& found) {
    // Follows a reference of the form table::row. The row's own key counts as a name too, and then
    // the names inside the row are added. Texts without "::" and resources that aren't JSON files
    // are ignored; path() gives an empty text for a missing resource, which fails the same test.
    auto take = [&](const std::string& other) {
        const size_t colons = other.find("::");
        const std::string& file = path(other.substr(0, colons));
        if (colons == other.npos || !file.ends_with(".json")) return;
        const std::string row = other.substr(colons + 2);
        found.insert(row);
        names(json(file)[row], found);
    };
    for (const Value& item : setting.items()) {
        if (item.isText())
            take(item.text());
        else
            names(item, found);
    }
    for (const auto& [key, value] : setting.entries()) {
        if (key == "name") found.insert(value.text());
        if ((key == "_extends" || key == "_child") && value.isText()) take(value.text());
        if (value.isObject() || value.isList()) names(value, found);
    }
}

/// The class of a layout's object, which can come from the row that it extends. Empty if neither names one.
std::string Check::classOf(const Value& setting) {
    // The object's own class wins. Otherwise only the directly extended row is asked, in line with
    // the single step of merging that layout() demands.
    if (setting.has("_class")) return setting["_class"].text();
    const std::string& base = setting["_extends"].text();
    const size_t colons = base.find("::");
    const std::string& file = path(base.substr(0, colons));
    return colons != base.npos && file.ends_with(".json") ? json(file)[base.substr(colons + 2)]["_class"].text()
                                                          : "";
}

/// Checks the class and the properties of an object in a layout. The game ignores properties that don't exist.
void Check::object(const std::string& place, const Value& setting) {
    if (_classes.isNone() || !setting.isObject()) return;
    std::string type = classOf(setting);
    // Objects that name no class are checked as sprites.
    if (type.empty()) type = "scene.display.Sprite";
    if (!_classes.has(type)) return fault(place, "names an unknown class: " + type);
    const Value& properties = _classes[type];
    // A class that is listed without properties is known, but its objects can have any keys.
    if (properties.isNone()) return;
    for (const auto& [key, value] : setting.entries())
        if (!properties.has(key) && !FACTORY_KEYS.contains(key) && !key.ends_with("SkinProperties"))
            fault(place, fmt::format("has an unknown property of {}: {}", type, key));
}

// Walks a layout recursively and hands each reference to the check for its kind. isChild marks
// values below "_child", which are objects even if they have none of the telling keys.
void Check::layout(const std::string& place, const Value& setting, bool isChild) {
    // Such a font consists of one picture per character, so one region that starts with the name
    // is enough: the atlas fonts and the name gold give fonts::gold*. The return skips all other
    // checks of this object.
    if (setting["_class"] == Value("orvo.scene.ui.EmptyBitmapFont"))
        return texture(place, setting["textureatlas"].text() + "::" + setting["textureName"].text() + "*");
    // other objects in a table can be settings that code reads
    constexpr const char* SIGNS[] = {"_class", "_extends", "_child", "_texture", "_textures", "_spritesheet"};
    const bool isObject = std::ranges::any_of(SIGNS, [&](const char* sign) { return setting.has(sign); });
    if (isObject || isChild) object(place, setting);
    // Elements of a list inherit isChild, so each object in a "_child" list is checked as one.
    for (const Value& item : setting.items()) layout(place, item, isChild);
    for (const auto& [key, value] : setting.entries()) {
        // Extends the place only for named objects, so the object popup in ui_common is reported
        // as ui_common/popup. Lists and children keep the place of their parent.
        const std::string inside = value.isObject() && key != "_child" ? place + "/" + key : place;
        const std::string& text = value.text();
        if (key == "_extends" || key == "uiSetting" || (key == "_child" && value.isText())) {
            row(place, text);
            // the game merges the extended row, but not the row that the extended row itself extends
            const size_t colons = text.find("::");
            if (key == "_extends" && colons != text.npos && path(text.substr(0, colons)).ends_with(".json") &&
                json(path(text.substr(0, colons)))[text.substr(colons + 2)].has("_extends"))
                fault(place, "extends " + text + ", which extends another row");
        } else if (key == "_child") {
            // Only children given as references are handled here; those written out as objects are
            // reached by the recursion at the end of the loop.
            for (const Value& child : value.items()) {
                if (child.isText()) row(place, child.text());
            }
        } else if (key == "_text") {
            if (!json(path("string")).has(toText(value)))
                fault(place, "names a missing text: " + toText(value));
        } else if (key == "fontName") {
            // bitmap fonts that consist of single pictures are rows of a layout table
            const bool isRow = _files.contains("ui_common") && json(path("ui_common")).has(text);
            // A font can be a loaded resource, a system font or a row of ui_common, and is missing
            // only if it is none of these.
            if (!_files.contains(text) && !SYSTEM_FONTS.contains(text) && !isRow)
                fault(place, "names a missing font: " + text);
        } else if (key == "_textures") {
            for (const Value& name : value.items()) texture(place, name.text());
        } else if (key == "_spritesheet") {
            // The name is the common start of the pictures in the sheet, so one region that begins
            // with it is enough.
            texture(place, value["name"].text() + "*");
        } else if (!text.empty() && (key == "_texture" || key == "_image" || key == "textureName" ||
                                     key == "upSkin" || key == "downSkin" || key == "hoverSkin" ||
                                     key == "disabledSkin" || key == "defaultSelectedSkin")) {
            texture(place, text);
        }
        layout(inside, value, key == "_child");
    }
}

// Unlike hasRow() this compares exact names, as layouts contain no patterns. A name without "::"
// needs only the table.
void Check::row(const std::string& place, const std::string& name) {
    const size_t colons = name.find("::");
    const std::string table = name.substr(0, colons);
    // windows that only machines open are checked with each machine
    if (table == "ui_slot" && !_files.contains(table)) return;
    if (!_files.contains(table))
        fault(place, "names a missing layout: " + name);
    else if (colons != name.npos && !json(path(table)).has(name.substr(colons + 2)))
        fault(place, "names a missing layout: " + name);
}

// If a name has several paths, this is the first in sorted order. The reference points into
// _files, so it must not be kept across a change of that map.
const std::string& Check::path(const std::string& name) const {
    // Static, so that a reference to it stays valid after the return.
    static const std::string NONE;
    const auto file = _files.find(name);
    return file == _files.end() ? NONE : *file->second.begin();
}

/// Checks the name of an atlas region, a resource or a file. The name can be a pattern.
void Check::texture(const std::string& place, const std::string& name) {
    // A name without "::" can be a file in the pack's folder or a resource. With "::" it is a
    // region of an atlas, and both sides can be patterns: reels::coin* accepts the region
    // coin_gold in reels.
    const size_t colons = name.find("::");
    if (colons == name.npos && std::filesystem::exists(_folder + "/" + name)) return;
    const std::string atlas = name.substr(0, colons),
                      region = colons == name.npos ? "" : name.substr(colons + 2);
    for (const auto& [resource, paths] : _files) {
        if (!fits(resource, atlas)) continue;
        for (const std::string& path : paths) {
            auto is = [&](const std::string& its) { return fits(its, region); };
            // For a plain name the fitting resource is enough. For a region one match in one of
            // the paths will do.
            if (colons == name.npos || std::ranges::any_of(regions(path), is)) return;
        }
    }
    fault(place, "names a missing picture: " + name);
}

}
