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

/// What data, rules and offline answers need from their program: event bus, tables and messages. The game,
/// the local server and the tests each implement this interface.
class GameServices {
public:
    GameServices();
    virtual ~GameServices();

    virtual EventDispatcher& eventBus() = 0;
    virtual Random& random() = 0;
    virtual Scheduler& scheduler() = 0;
    virtual double milliseconds() = 0; ///< time since the program's start

    /// A loaded data table, {row: {column: value}}, or none if the table is not loaded.
    virtual Value getData(std::string_view table) = 0;
    /// A row of a data table. The row is shared: a change is seen by all readers. A missing row is logged.
    Value getDataRow(std::string_view table, std::string_view row);
    bool hasDataRow(std::string_view table, std::string_view row) { return getData(table).has(row); }
    /// A text of the table "string". For a missing text: empty, and a warning in the log.
    std::string getString(int id);
    /// A text whose placeholders "{0}", "{1}" ... are replaced by the values. If the only value is a list, its
    /// items are the values.
    std::string getStringAndCombine(int id, const std::vector<Value>& values);

    /// All machines, created from the slot lists on first use.
    SlotCatalogue& slots() { return *_slots; }
    /// Address of the files that are installed with the program.
    virtual std::string packageUrl() { return {}; }
    /// True if the program contains the class. Tables name classes of machines.
    virtual bool hasClass(std::string_view) { return false; }

    /// The open machine; null in the lobby.
    virtual SlotSetting* slotSetting() { return nullptr; }

    /// Shows a message, and calls back when the player has confirmed it.
    virtual void showMessage(const std::string& text, std::function<void()> onConfirmed = {}) = 0;
    /// Shows a message that ends the program when the player confirms it.
    virtual void showRefreshMessage(const std::string& text) = 0;
    virtual void showVipLevelUp(int /*before*/, int /*now*/) {}

private:
    std::unique_ptr<SlotCatalogue> _slots;
};

}
