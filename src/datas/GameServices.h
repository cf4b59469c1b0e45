#pragma once
#include "base/Event.h"
#include "base/Random.h"
#include "base/Scheduler.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace dunmire {

class SlotCatalogue;
class SlotSetting;

/// What the game's data, rules and offline answers want of the program around them. The application gives
/// them its bus, its tables and its messages; the local server and the tests give them their own.
class GameServices {
public:
    GameServices();
    virtual ~GameServices();

    virtual EventDispatcher& eventBus() = 0;
    virtual Random& random() = 0;
    virtual Scheduler& scheduler() = 0;
    virtual double milliseconds() = 0; ///< since the program started

    /// A loaded data table, {row: {column: value}}; none when it is not loaded.
    virtual Value getData(std::string_view table) = 0;
    /// One of its rows, shared: what is written into it, every reader sees. Missing ones are logged.
    Value getDataRow(std::string_view table, std::string_view row);
    bool hasDataRow(std::string_view table, std::string_view row) { return getData(table).has(row); }
    /// A text of the table "string"; empty, with a warning, when there is none.
    std::string getString(int id);
    /// Puts the values in the places "{0}", "{1}" ...; a single list stands for its items.
    std::string getStringAndCombine(int id, const std::vector<Value>& values);

    /// All machines, made from the slot lists on first use.
    SlotCatalogue& slots() { return *_slots; }
    /// Where the files are that came with the program.
    virtual std::string packageUrl() { return {}; }
    /// Whether the program has the class that a table names.
    virtual bool hasClass(std::string_view) { return false; }

    /// The machine being played; null in the lobby.
    virtual SlotSetting* slotSetting() { return nullptr; }

    /// Calls back when the player has confirmed it.
    virtual void showMessage(const std::string& text, std::function<void()> onConfirmed = {}) = 0;
    /// One that ends the program when it is confirmed.
    virtual void showRefreshMessage(const std::string& text) = 0;
    virtual void showVipLevelUp(int /*before*/, int /*now*/) {}

private:
    std::unique_ptr<SlotCatalogue> _slots;
};

}
