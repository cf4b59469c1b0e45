/*
 * Finds the JSON tables of a content pack by file name and parses them on demand. The constructor
 * only lists paths under each name without its extension, while get() reads a table's files at the
 * first request, merges their rows and keeps the result for later requests.
 */
#include "server/Tables.h"

#include "base/Json.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace dunmire::server {

namespace fs = std::filesystem;

Tables::Tables(const fs::path& pack) {
    // the pack has one folder for the tables, named after the client's version
    for (const auto& version : fs::directory_iterator(pack)) {
        const fs::path bundles = version.path() / "bundle";
        if (!fs::is_directory(bundles)) continue;
        for (const auto& file : fs::recursive_directory_iterator(bundles))
            if (file.path().extension() == ".json") _files[file.path().stem()].push_back(file.path());
    }
    // Directory iterators give no fixed order, and a later file's row replaces an earlier one with
    // the same key, so sorting keeps the merge the same at each start.
    for (auto& [name, files] : _files) std::ranges::sort(files);
    if (!_files.contains("slotlist_online"))
        throw std::runtime_error(
            fmt::format("{} contains no content pack; build it with ./play", pack.string()));
}

Value Tables::get(std::string_view name) {
    if (auto known = _read.find(name); known != _read.end()) return known->second;
    Value table;
    if (auto files = _files.find(name); files != _files.end()) {
        for (const auto& path : files->second) {
            std::ifstream in(path, std::ios::binary);
            auto part = parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
            if (!part) throw std::runtime_error(path.string() + ": " + part.error());
            if (table.isNone()) table = Value::object();
            for (const auto& [key, row] : part->entries()) table.set(key, row);
        }
    }
    // A name without files is kept as well, as none.
    return _read.emplace(name, table).first->second;
}

}
