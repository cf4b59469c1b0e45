#pragma once
#include "base/Value.h"
#include "content/Calls.h"

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace dunmire::content {

/// Reads a finished pack as the game will, and looks whether the layouts name only what is there: pictures,
/// fonts, texts, rows of other layouts.
class Check {
public:
    explicit Check(std::string folder) : _folder(std::move(folder)) {}

    /// What is wrong when these bundles are loaded together; each fault is told once.
    void screen(const std::vector<std::string>& bundles);
    /// What each machine and each of its symbols must have: see MachineNames.h. Its bundles were looked at
    /// last.
    void machine(const std::string& name, const Value& listRow, const Value& payTable);
    /// What a theme's code asks for by names that stand in it: layouts, pictures and the machine's sounds. In a
    /// name that the code puts together, any text may stand for the rest. Rows that the code looks up first may
    /// be missing.
    void theme(const std::string& machine, const std::filesystem::path& folder);
    /// What the code below the folder asks for has to lie in one of the screens looked at so far. Themes'
    /// folders are left out.
    void code(const std::filesystem::path& folder);
    /// The same for what the code reads by name in other ways, see needs.json.
    void needs(const Value& needs);
    /// Throws when there was a fault.
    void finish() const;

private:
    const Value& json(const std::string& path);
    const std::set<std::string>& regions(const std::string& path);
    void layout(const std::string& place, const Value& setting);
    void texture(const std::string& place, const std::string& name);
    void row(const std::string& place, const std::string& name);
    void calls(const std::string& place, const std::string& text, const std::string& machine);
    bool hasRow(const std::string& table, const std::string& pattern);
    const std::string& path(const std::string& name) const; ///< empty if there is none
    void names(const Value& setting, std::set<std::string>& found);
    void fault(const std::string& place, const std::string& what);

    std::string _folder;
    /// Paths by the name of the resource. A screen has one for each; all screens together can have several.
    using Files = std::map<std::string, std::set<std::string>>;
    Files _files, _all;
    std::map<std::string, Value> _json;                    ///< by path
    std::map<std::string, std::set<std::string>> _regions; ///< of atlases, by path
    std::set<std::string> _faults, _themes;                ///< and the folders of themes
    Constants _constants;                                  ///< of all headers
};

}
