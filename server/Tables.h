#pragma once
#include "base/Event.h"
#include "base/Scheduler.h"
#include "datas/GameServices.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace dunmire::server {

/// The data tables of a content pack, from the files that the client also reads. If several bundles contain
/// parts of a table, the parts are merged.
class Tables {
public:
    /// Throws if the folder contains no pack.
    explicit Tables(const std::filesystem::path& pack);
    Value get(std::string_view name); ///< none if the pack has no such table

private:
    std::map<std::string, std::vector<std::filesystem::path>, std::less<>> _files;
    std::map<std::string, Value, std::less<>> _read;
};

/// GameServices for the server: tables and random numbers. Each player at a machine has an object of his
/// own, because the objects of a machine exchange events on its bus.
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
    Scheduler _scheduler; ///< never advances, because the server plays no tweens
};

}
