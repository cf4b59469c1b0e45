/*
 * Keeps JSON records in one SQLite table and finds them by kind and key. The constructor prepares
 * four statements, which later calls share until the destructor. Each access goes through a Use,
 * which binds the texts, steps and finally resets the statement, so two Uses of one statement must
 * not overlap. A failed step throws, which makes transaction() undo its changes.
 */
#include "server/Database.h"

#include "base/Json.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <stdexcept>
#include <sys/stat.h>
#include <unistd.h>

namespace dunmire::server {

/// One execution of a prepared statement with its parameters.
class Database::Use {
public:
    Use(Database& database, sqlite3_stmt* statement, std::initializer_list<std::string_view> texts)
        : _database(database), _statement(statement) {
        // SQLite numbers parameters from 1. SQLITE_TRANSIENT makes it copy each text, so the views
        // need to be valid only during this constructor.
        int place = 0;
        for (std::string_view text : texts)
            sqlite3_bind_text(_statement, ++place, text.data(), int(text.size()), SQLITE_TRANSIENT);
    }
    // get() stops at its first row, so its statement is still active here. Without the reset,
    // binding the next parameters would fail.
    ~Use() {
        sqlite3_reset(_statement);
        sqlite3_clear_bindings(_statement);
    }
    Use(const Use&) = delete;

    bool next() {
        const int code = sqlite3_step(_statement);
        if (code != SQLITE_ROW && code != SQLITE_DONE)
            throw std::runtime_error(fmt::format("accounts: {}", sqlite3_errmsg(_database._database)));
        return code == SQLITE_ROW;
    }
    // The view ends with the next step or reset. The braces evaluate the text before its length,
    // the order that SQLite recommends.
    std::string_view text(int column) const {
        return {reinterpret_cast<const char*>(sqlite3_column_text(_statement, column)),
                size_t(sqlite3_column_bytes(_statement, column))};
    }

private:
    Database& _database;
    sqlite3_stmt* _statement;
};

// Throws on damaged text instead of returning none, because none from get() means that the record
// doesn't exist.
static Value record(std::string_view text) {
    auto value = parseJson(text);
    if (!value) throw std::runtime_error("accounts: a record is damaged: " + value.error());
    return *value;
}

Database::Database(const std::filesystem::path& file) {
    // accounts are private: with mode 0600 on this file, SQLite creates its additional files with the same mode
    const int created = file == ":memory:" ? -1 : open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (created >= 0) {
        // The mode given to open() counts only for a new file; this also restricts an existing
        // one.
        fchmod(created, 0600);
        close(created);
    }
    if (sqlite3_open(file.c_str(), &_database) != SQLITE_OK) {
        // The message belongs to the handle, so it is copied before the close. The destructor
        // doesn't run after a constructor throws.
        const std::string why = sqlite3_errmsg(_database);
        sqlite3_close(_database);
        throw std::runtime_error(fmt::format("{}: {}", file.string(), why));
    }
    // milliseconds to wait while another process locks the database
    sqlite3_busy_timeout(_database, 5000);
    // with a write-ahead log, committed transactions survive a crash of this process
    run("PRAGMA journal_mode = WAL");
    run("PRAGMA synchronous = NORMAL");
    run("CREATE TABLE IF NOT EXISTS records (kind TEXT, key TEXT, record TEXT, PRIMARY KEY (kind, key)) "
        "WITHOUT ROWID");
    _get = prepare("SELECT record FROM records WHERE kind = ? AND key = ?");
    _put = prepare("REPLACE INTO records VALUES (?, ?, ?)");
    _remove = prepare("DELETE FROM records WHERE kind = ? AND key = ?");
    _all = prepare("SELECT key, record FROM records WHERE kind = ? ORDER BY key");
}

Database::~Database() {
    // SQLite refuses to close a connection that still has prepared statements.
    for (sqlite3_stmt* statement : {_get, _put, _remove, _all}) sqlite3_finalize(statement);
    sqlite3_close(_database);
}

sqlite3_stmt* Database::prepare(const char* sql) {
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(_database, sql, -1, &statement, nullptr) != SQLITE_OK)
        throw std::runtime_error(fmt::format("accounts: {}", sqlite3_errmsg(_database)));
    return statement;
}

void Database::run(const char* sql) {
    if (sqlite3_exec(_database, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw std::runtime_error(fmt::format("accounts: {}", sqlite3_errmsg(_database)));
}

Value Database::get(std::string_view kind, std::string_view key) {
    Use use(*this, _get, {kind, key});
    return use.next() ? record(use.text(0)) : Value();
}

void Database::put(std::string_view kind, std::string_view key, const Value& record) {
    Use(*this, _put, {kind, key, toJson(record)}).next();
}

void Database::remove(std::string_view kind, std::string_view key) { Use(*this, _remove, {kind, key}).next(); }

Value Database::all(std::string_view kind) {
    Value records = Value::object();
    for (Use use(*this, _all, {kind}); use.next();) records.set(use.text(0), record(use.text(1)));
    return records;
}

void Database::transaction(const std::function<void()>& function) {
    // The outermost transaction starts as a write. If it started as a read, its first write would fail at once
    // if another process has written in the meantime, in spite of the busy timeout.
    const bool isInner = !sqlite3_get_autocommit(_database);
    run(isInner ? "SAVEPOINT step" : "BEGIN IMMEDIATE");
    try {
        function();
        run(isInner ? "RELEASE step" : "COMMIT");
    } catch (...) {
        // ROLLBACK TO undoes the inner changes but leaves the savepoint open, hence the RELEASE;
        // the outer transaction can go on if its function catches the exception. run() is avoided
        // here, since its own exception would replace the one being handled.
        sqlite3_exec(_database, isInner ? "ROLLBACK TO step; RELEASE step" : "ROLLBACK", nullptr, nullptr,
                     nullptr);
        throw;
    }
}

}
