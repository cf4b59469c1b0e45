#pragma once
#include "base/Event.h"
#include "base/Scheduler.h"
#include "datas/GameServices.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace dunmire::server {

/// The data tables of a built content pack: the same files as the client's. A table that lies in several
/// bundles has the rows of them all.
class Tables {
public:
    /// Throws when the folder holds no pack.
    explicit Tables(const std::filesystem::path& pack);
    Value get(std::string_view name); ///< none when the pack has no such table

private:
    std::map<std::string, std::vector<std::filesystem::path>, std::less<>> _files;
    std::map<std::string, Value, std::less<>> _read;
};

/// What the game's rules want of a program, here: tables and chance. Every player at a machine has one of his
/// own, since the parts of a machine tell one another on its bus what they do.
class Rules : public GameServices {
public:
    Rules(Tables& tables, Random& random) : _tables(tables), _random(random) {}

    EventDispatcher& eventBus() override { return _bus; }
    Random& random() override { return _random; }
    Scheduler& scheduler() override { return _scheduler; }
    double milliseconds() override { return 0; }
    Value getData(std::string_view table) override { return _tables.get(table); }
    bool hasClass(std::string_view) override { return true; }
    void showMessage(const std::string&, std::function<void()>) override {}
    void showRefreshMessage(const std::string&) override {}

private:
    Tables& _tables;
    Random& _random;
    EventDispatcher _bus;
    Scheduler _scheduler; ///< stands still
};

}
