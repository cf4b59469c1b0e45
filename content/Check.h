#pragma once
#include "base/Value.h"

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
    /// What a theme's code asks for by names that stand in it: layouts, pictures and the machine's sounds. In a
    /// name that the code puts together, any text may stand for the rest. Rows that the code looks up first may
    /// be missing.
    void code(const std::string& machine, const std::filesystem::path& folder);
    /// Rows that the code asks for with the machine's name in theirs: "machines" in needs.json, by hall.
    void machine(const std::string& name, const Value& tables);
    /// What the code reads by name, see needs.json, has to lie in one of the screens looked at so far.
    void needs(const Value& needs);
    /// Throws when there was a fault.
    void finish() const;

private:
    const Value& json(const std::string& path);
    const std::set<std::string>& regions(const std::string& path);
    void layout(const std::string& place, const Value& setting);
    void texture(const std::string& place, const std::string& name);
    void row(const std::string& place, const std::string& name);
    bool hasRow(const std::string& table, const std::string& pattern);
    void names(const Value& setting, std::set<std::string>& found);
    void fault(const std::string& place, const std::string& what);

    std::string _folder;
    std::map<std::string, std::string> _files;             ///< of the bundles, by the name of the resource
    std::map<std::string, std::string> _all;               ///< of all screens
    std::map<std::string, Value> _json;                    ///< by path
    std::map<std::string, std::set<std::string>> _regions; ///< of atlases, by path
    std::set<std::string> _faults;
};

}
