#pragma once
#include "base/Value.h"

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace dunmire::server {

/// Records of any kind by their key, each a JSON text in one SQLite file. What a transaction has finished
/// survives the end of this process, however sudden.
class Database {
public:
    explicit Database(const std::filesystem::path& file); ///< throws when it cannot be opened
    ~Database();
    Database(const Database&) = delete;

    Value get(std::string_view kind, std::string_view key); ///< none when there is none
    void put(std::string_view kind, std::string_view key, const Value& record);
    void remove(std::string_view kind, std::string_view key);
    /// {key: record}, in the order of the keys.
    Value all(std::string_view kind);

    /// All that the function writes, or nothing when it throws. One can lie in another.
    void transaction(const std::function<void()>& function);

private:
    class Use;
    sqlite3_stmt* prepare(const char* sql);
    void run(const char* sql);

    sqlite3* _database = nullptr;
    sqlite3_stmt *_get = nullptr, *_put = nullptr, *_remove = nullptr, *_all = nullptr;
};

}
