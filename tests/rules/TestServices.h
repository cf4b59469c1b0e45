/*
 * Gives the rules and data classes a bus, random numbers, a clock and tables that belong to the
 * test. A test fills the public fields, runs the code under test and then reads what it left
 * behind, such as the texts of its messages. Time comes from the clock that the test advances.
 */
#pragma once
#include "base/Json.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"

namespace dunmire {

// GoogleTest finds this through the namespace of Value, so a failed comparison prints JSON.
inline void PrintTo(const Value& value, std::ostream* out) { *out << toJson(value); }

/// GameServices whose data the test can set and read.
class TestServices : public GameServices {
public:
    /// Tables as JSON: {table: {row: {column: value}}}.
    explicit TestServices(std::string_view json = "{}") { add(json); }
    void add(std::string_view json) {
        auto more = parseJson(json);
        // Damaged JSON stops the test here, before it can run without its tables.
        if (!more) throw std::runtime_error(more.error());
        for (const auto& [name, table] : more->entries()) tables.set(name, table);
    }

    EventDispatcher& eventBus() override { return bus; }
    Random& random() override { return chance; }
    Scheduler& scheduler() override { return clock; }
    double milliseconds() override { return clock.now() * 1000; }
    Value getData(std::string_view table) override { return tables[table]; }
    std::string packageUrl() override { return "file:/package"; }
    bool hasClass(std::string_view name) override { return name == "views.Known"; }
    SlotSetting* slotSetting() override { return machine.get(); }
    void showMessage(const std::string& text, std::function<void()> onConfirmed) override {
        messages.push_back(text);
        // A second message replaces this callback, while the texts of both stay in the list.
        confirm = std::move(onConfirmed);
    }
    void showRefreshMessage(const std::string& text) override { refreshMessages.push_back(text); }
    void showVipLevelUp(int before, int now) override {
        messages.push_back(fmt::format("VIP {} -> {}", before, now));
    }

    EventDispatcher bus;
    Random chance{1};
    Scheduler clock;
    Value tables;
    Ref<SlotSetting> machine;
    std::vector<std::string> messages, refreshMessages;
    std::function<void()> confirm; ///< confirms the last message
};

}
