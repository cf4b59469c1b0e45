#include "content/Check.h"

#include "base/Json.h"
#include "base/Loose.h"

#include <fmt/format.h>
#include <zip.h>

#include <algorithm>
#include <fstream>
#include <regex>
#include <sstream>
#include <stdexcept>

namespace dunmire::content {

namespace {
/// Those that every device has, by this or another name.
const std::set<std::string> SYSTEM_FONTS{"Arial", "Times New Roman", "Verdana"};
}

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
        for (size_t at = 0; (at = xml.find(" name=\"", at)) != xml.npos;) {
            at += 7;
            found->second.insert(xml.substr(at, xml.find('"', at) - at));
        }
    }
    if (archive) zip_discard(archive);
    return found->second;
}

void Check::fault(const std::string& place, const std::string& what) { _faults.insert(place + ": " + what); }

void Check::finish() const {
    if (_faults.empty()) return;
    throw std::runtime_error(fmt::format("{} faults\n{}", _faults.size(), fmt::join(_faults, "\n")));
}

void Check::screen(const std::vector<std::string>& bundles) {
    _files.clear();
    for (const std::string& bundle : bundles) {
        for (const auto& [name, path] : json(bundle).entries()) _files[name] = path.text();
    }
    // names whose files are loaded when somebody asks for them
    for (const char* table : {"resource", "slots_resource"}) {
        if (!_files.contains(table)) continue;
        for (const auto& [name, path] : json(_files[table]).entries()) _files.emplace(name, path.text());
    }
    _all.insert(_files.begin(), _files.end());
    for (const auto& [name, path] : std::map(_files)) {
        const bool isLayout = name.find("ui") != name.npos || name.starts_with("w_");
        if (!isLayout || !path.ends_with(".json")) continue;
        layout(name, json(path));
        // a screen is put into its layer before its layout is looked up
        if (json(path).has("_extends") && !json(path).has("_layer")) fault(name, "needs a _layer of its own");
    }
}

void Check::needs(const Value& needs) {
    _files = _all;
    auto each = [](const Value& list, auto look) {
        std::istringstream words(list.text());
        for (std::string word; words >> word;) look(word);
    };
    for (const char* kind : {"columns", "rows", "names"}) {
        for (const auto& [place, list] : needs[kind].entries()) {
            const size_t colons = place.find("::");
            const std::string table = place.substr(0, colons);
            if (!_files.contains(table)) {
                fault(place, "is missing");
                continue;
            }
            const Value& rows = json(_files[table]);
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

void Check::machine(const std::string& name, const Value& tables) {
    for (const auto& [table, rows] : tables.entries()) {
        std::istringstream words(rows.text());
        for (std::string word; words >> word;) {
            if (const size_t place = word.find("{}"); place != word.npos) word.replace(place, 2, name);
            if (!hasRow(table, word)) fault(table, "has no " + word);
        }
    }
}

// --- names in the code

namespace {

/// Whether a name fits one in which * stands for any text.
bool fits(std::string_view name, std::string_view pattern) {
    const size_t star = pattern.find('*');
    if (star == pattern.npos) return name == pattern;
    if (!name.starts_with(pattern.substr(0, star))) return false;
    const std::string_view rest = pattern.substr(star + 1);
    for (size_t from = star; from <= name.size(); ++from) {
        if (fits(name.substr(from), rest)) return true;
    }
    return false;
}

/// "coin{}" and "coin" + ... are written as "coin*".
std::string pattern(std::string text, bool isContinued) {
    static const std::regex PLACE("\\{[^}]*\\}");
    text = std::regex_replace(text, PLACE, "*");
    return isContinued ? text + "*" : text;
}

std::string readFolder(const std::filesystem::path& folder) {
    std::stringstream text;
    for (const auto& file : std::filesystem::directory_iterator(folder))
        text << std::ifstream(file.path()).rdbuf();
    return text.str();
}

}

bool Check::hasRow(const std::string& table, const std::string& pattern) {
    if (!_files.contains(table)) return false;
    for (const auto& [row, content] : json(_files[table]).entries()) {
        if (fits(row, pattern)) return true;
    }
    return false;
}

void Check::code(const std::string& machine, const std::filesystem::path& folder) {
    const std::string text = readFolder(folder), place = "the code of " + machine;
    const std::string call = "(?:<\\w+>)?\\(\\s*(?:fmt::format\\(|std::string\\()?",
                      name = "\"([^\"]*)\"\\)?( \\+)?";
    auto each = [&](const std::string& functions, const std::string& before, auto look) {
        const std::regex expression("\\b(?:" + functions + ")" + call + before + name + "(?:,\\s*" + name +
                                    ")?");
        for (std::sregex_iterator found(text.begin(), text.end(), expression), end; found != end; ++found)
            look(pattern((*found)[1], (*found)[2].matched), pattern((*found)[3], (*found)[4].matched));
    };
    std::set<std::string> optional;
    each("hasData|hasDataRow|hasSound", "", [&](const std::string& first, const std::string& second) {
        optional.insert(second.empty() ? first : second);
    });
    auto need = [&](bool isThere, const std::string& what, const std::string& which) {
        if (!isThere && !optional.contains(which)) fault(place, "asks for the " + what + " " + which);
    };
    auto needRow = [&](const std::string& row) {
        const size_t colons = row.find("::");
        const bool isThere = colons == row.npos    ? hasRow("ui_slot", row) || hasRow("ui_bonus", row)
                             : row.ends_with("::") ? _files.contains(row.substr(0, colons))
                                                   : hasRow(row.substr(0, colons), row.substr(colons + 2));
        need(isThere, "layout", row);
    };
    each("sound", "", [&](const std::string& first, const std::string&) {
        need(hasRow("sound", machine + "_" + first), "sound", machine + "_" + first);
    });
    each("soundManager\\(\\)\\.play", "",
         [&](const std::string& first, const std::string&) { need(hasRow("sound", first), "sound", first); });
    each("put|putScene", "", [&](const std::string& first, const std::string&) { needRow(first); });
    each("cover|mark|hold|rise", "[^,()\"]*,\\s*",
         [&](const std::string& first, const std::string&) { needRow(first); });
    each("stage|build|createInstance", "", [&](const std::string& first, const std::string& second) {
        const bool isTable =
            std::ranges::any_of(_files, [&](const auto& its) { return fits(its.first, first); });
        need(isTable, "layout", first);
        if (isTable && !second.empty()) need(hasRow(first, second), "layout", second);
    });
    each("getTexture", "", [&](const std::string& first, const std::string&) {
        if (first.find('*') == first.npos) texture(place, first);
    });
}

/// What the parts of a layout are called, with those that it takes from other rows.
void Check::names(const Value& setting, std::set<std::string>& found) {
    auto take = [&](const std::string& other) {
        const size_t colons = other.find("::");
        const auto file = _files.find(other.substr(0, colons));
        if (colons == other.npos || file == _files.end() || !file->second.ends_with(".json")) return;
        const std::string row = other.substr(colons + 2);
        found.insert(row);
        names(json(file->second)[row], found);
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

void Check::layout(const std::string& place, const Value& setting) {
    if (setting["_class"] == Value("orvo.scene.ui.EmptyBitmapFont"))
        return texture(place, setting["textureatlas"].text() + "::" + setting["textureName"].text() + "*");
    for (const Value& item : setting.items()) layout(place, item);
    for (const auto& [key, value] : setting.entries()) {
        const std::string inside = value.isObject() && key != "_child" ? place + "/" + key : place;
        const std::string& text = value.text();
        if (key == "_extends" || key == "uiSetting" || (key == "_child" && value.isText())) {
            row(place, text);
        } else if (key == "_child") {
            for (const Value& child : value.items()) {
                if (child.isText()) row(place, child.text());
            }
        } else if (key == "_text") {
            if (!json(_files["string"]).has(toText(value))) fault(place, "no text " + toText(value));
        } else if (key == "fontName") {
            // fonts of single pictures are rows of a layout
            const bool isRow = _files.contains("ui_common") && json(_files["ui_common"]).has(text);
            if (!_files.contains(text) && !SYSTEM_FONTS.contains(text) && !isRow)
                fault(place, "no font " + text);
        } else if (key == "_textures") {
            for (const Value& name : value.items()) texture(place, name.text());
        } else if (key == "_spritesheet") {
            texture(place, value["name"].text() + "*");
        } else if (!text.empty() && (key == "_texture" || key == "_image" || key == "textureName" ||
                                     key == "upSkin" || key == "downSkin" || key == "hoverSkin" ||
                                     key == "disabledSkin" || key == "defaultSelectedSkin")) {
            texture(place, text);
        }
        layout(inside, value);
    }
}

void Check::row(const std::string& place, const std::string& name) {
    const size_t colons = name.find("::");
    const std::string table = name.substr(0, colons);
    if (!_files.contains(table))
        fault(place, "no layout " + name);
    else if (colons != name.npos && !json(_files[table]).has(name.substr(colons + 2)))
        fault(place, "no layout " + name);
}

void Check::texture(const std::string& place, const std::string& name) {
    const size_t colons = name.find("::");
    auto file = _files.find(name.substr(0, colons));
    if (file == _files.end()) return fault(place, "no picture " + name);
    if (colons == name.npos) return;
    const auto& all = regions(file->second);
    std::string region = name.substr(colons + 2);
    if (!region.ends_with('*')) {
        if (!all.contains(region)) fault(place, "no picture " + name);
        return;
    }
    // the beginning of the names of an animation's pictures
    region.pop_back();
    auto first = all.lower_bound(region);
    if (first == all.end() || !first->starts_with(region)) fault(place, "no pictures " + name);
}

}
