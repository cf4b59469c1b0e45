#pragma once
#include "base/Value.h"

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace dunmire::server {

/// Records by kind and key. Each record is a JSON text in an SQLite file. Committed transactions survive a
/// crash of the process.
class Database {
public:
    explicit Database(const std::filesystem::path& file); ///< throws if the file can't be opened
    ~Database();
    Database(const Database&) = delete;

    Value get(std::string_view kind, std::string_view key); ///< none if there is no such record
    void put(std::string_view kind, std::string_view key, const Value& record);
    void remove(std::string_view kind, std::string_view key);
    /// All records of a kind as {key: record}, in the order of the keys.
    Value all(std::string_view kind);

    /// Commits all changes of the function, or none if it throws. Transactions can be nested.
    void transaction(const std::function<void()>& function);

private:
    class Use;
    sqlite3_stmt* prepare(const char* sql);
    void run(const char* sql);

    sqlite3* _database = nullptr;
    sqlite3_stmt *_get = nullptr, *_put = nullptr, *_remove = nullptr, *_all = nullptr;
};

}
