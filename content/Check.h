#pragma once
#include "base/Value.h"
#include "content/Calls.h"

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace dunmire::content {

/// Reads a finished pack like the game, and checks that everything named in layouts exists: pictures,
/// fonts, texts, rows of other layouts.
class Check {
public:
    /// `classes` has the properties of each class that layouts can name; without it they are not checked.
    explicit Check(std::string folder, Value classes = {})
        : _folder(std::move(folder)), _classes(std::move(classes)) {}

    /// Checks the bundles that are loaded together for a screen. Each fault is reported once.
    void screen(const std::vector<std::string>& bundles);
    /// Checks the names that each machine and each of its symbols needs, see MachineNames.h. Call screen() with
    /// the machine's bundles before.
    void machine(const std::string& name, const Value& listRow, const Value& payTable);
    /// Checks the names of layouts, pictures and sounds in a theme's code. If the code builds a name from
    /// parts, any name that fits is accepted. Rows that the code tests for before use may be missing.
    void theme(const std::string& machine, const std::filesystem::path& folder);
    /// Checks the names in all code below the folder, except in themes. Each must exist in one of the screens
    /// checked so far.
    void code(const std::filesystem::path& folder);
    /// Checks names that the code reads in other ways, which needs.json lists.
    void needs(const Value& needs);
    /// Throws if any fault was found.
    void finish() const;

private:
    const Value& json(const std::string& path);
    const std::set<std::string>& regions(const std::string& path);
    void layout(const std::string& place, const Value& setting, bool isChild = false);
    void object(const std::string& place, const Value& setting);
    std::string classOf(const Value& setting);
    void texture(const std::string& place, const std::string& name);
    void row(const std::string& place, const std::string& name);
    void calls(const std::string& place, const std::string& text, const std::string& machine);
    bool hasRow(const std::string& table, const std::string& pattern);
    const std::string& path(const std::string& name) const; ///< empty if the resource is missing
    void names(const Value& setting, std::set<std::string>& found);
    void fault(const std::string& place, const std::string& what);

    std::string _folder;
    Value _classes;
    /// Resource name -> paths. Within one screen each name has one path; in all screens together it can have
    /// several.
    using Files = std::map<std::string, std::set<std::string>>;
    Files _files, _all;
    std::map<std::string, Value> _json;                    ///< by path
    std::map<std::string, std::set<std::string>> _regions; ///< regions of atlases, by path
    std::set<std::string> _faults, _themes;                ///< _themes: folders of the themes
    Constants _constants;                                  ///< constants of all headers
};

}
