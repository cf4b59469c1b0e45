#pragma once
#include "datas/LuckyData.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Text.h"
#include "tests/support/GameFixture.h"
#include "tests/support/SlotServer.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

/// Layouts of a machine that consist of plain boxes, and the tables that its sessions and levels need: {table:
/// {row: ...}}.
inline Value machineTables() {
    auto box = [](const char* name, const char* kind = "scene.display.Quad") {
        Value one = Value::object({{"_class", kind}, {"name", name}});
        one.set(std::string_view(kind) == "scene.display.Quad" ? "_width" : "width", 100);
        one.set(std::string_view(kind) == "scene.display.Quad" ? "_height" : "height", 40);
        return one;
    };
    auto group = [](std::vector<Value> children) {
        return Value::object({{"_child", Value::list(std::move(children))}});
    };
    constexpr const char *BUTTON = "kit.controls.Button", *TEXT = "scene.text.TextField";
    Value tables = Value::object();
    auto set = [&](const char* name, Value table) { tables.set(name, std::move(table)); };

    std::vector<Value> reels;
    for (int column = 0; column < 5; ++column) {
        std::vector<Value> cells;
        for (int row = 0; row < 5; ++row) {
            Value cell = box(fmt::format("symbol{}", row + 1).c_str());
            cell.set("y", row * 105 - 100);
            cells.push_back(cell);
        }
        Value reel = group(cells);
        reel.set("_class", "views.scene.display.slot.Reel");
        reel.set("_reelIndex", column);
        reel.set("name", fmt::format("reel{}", column + 1));
        reel.set("x", 5 + 105 * column);
        reels.push_back(reel);
    }
    set("ui", Value::object({{"top_ui", group({})}, {"bottom_ui", group({})}}));
    set("ui_common", Value::object({{"emptyContainer", group({})}}));
    set("ui_slot", Value::object({{"slotGame", group({box("winText", TEXT)})}}));
    set("ui_slot_common",
        Value::object({{"reels", group(reels)},
                       {"reels_effect", group({})},
                       {"lines_default", group({})},
                       {"frames_default", group({})},
                       {"payTable", group({})},
                       {"line_data", Value::object({{"symbol_size", 100}, {"spacing", 5}})}}));
    set("new_ui_mobile_slot2",
        group({box("buttonbg"), box("lineText", TEXT), box("betText", TEXT), box("totalBetText", TEXT),
               box("freespinText", TEXT), box("spinButton", BUTTON), box("stopButton", BUTTON),
               box("maxbetButton", BUTTON), box("addButton", BUTTON), box("reduceButton", BUTTON),
               box("paytableButton", BUTTON), box("luckyButton", BUTTON), box("freespinButton", BUTTON)}));
    set("ui_forceStopButton", group({box("area")}));
    set("ui_freespin_starting", group({box("startButton", BUTTON), box("countText", TEXT)}));
    Value clearing = group(
        {box("okButton", BUTTON), box("shareButton", BUTTON), box("coinText", TEXT), box("countText", TEXT)});
    Value popups = Value::object({{"ui_freespin_clearing", clearing},
                                  {"ui_lucky_clearing", clearing},
                                  {"bonus_pop_ui", group({box("collectButton", BUTTON),
                                                          box("shareButton", BUTTON), box("winText", TEXT)})}});
    for (int i = 1; i <= 5; ++i) {
        popups.set(fmt::format("win_effect{}", i), group({box("winText", TEXT), box("shareButton", BUTTON),
                                                          box("winWord"), box("bigwinWord")}));
        popups.set(fmt::format("bloody{}", i), box("bloody"));
    }
    set("ui_pop_common", popups);
    set("ui_pop", Value::object({{"bonus_effect_pop_ui", group({box("labelImage")})},
                                 {"lucky_effect_pop_ui", group({box("labelImage")})}}));
    set("ui_bonus", Value::object({{"bonusgame", group({box("scoreText", TEXT)})}}));
    set("level", *parseJson(R"({"0": {"exp": 0, "maxbet": 1000, "questbet": 300}, "1": {"exp": 1e12}})"));
    set("symbolConfig", *parseJson(R"({"105": {"height": [1,1,1,1,1,1,1,1,1,1,1,1],
        "appear": [[5,5,5,1],[5,5,5,1],[5,5,5,1],[5,5,5,1],[5,5,5,1]], "overlap": [[],[],[],[],[]]}})"));
    return tables;
}

/// A player at a machine without a window: the real screen on layouts of plain boxes. The server answers as the
/// test has set.
///
/// The machine's symbols are the letters of TestMachine; a window is written as "AAA.. ..... .....". It has
/// four lines and bets from 100 to 1000; three L or S win two lucky or three free spins, three N the bonus
/// game.
class MachineTest : public Game {
protected:
    /// Columns for the machine's rows, see TestMachine.
    std::string slotRow = "{}", payTableRow = "{}";

    Casino casino;
    SlotServer server{casino};
    std::vector<std::string> events; ///< events of the bus and of the machine, as "name data"
    SlotGame* game = nullptr;

    void SetUp() override {
        platform.http = wayTo(casino, std::move(platform.http));
        Game::SetUp();
        app.runtime.random = Random(7);
        Value tables = machineTables();
        for (const auto& [name, table] : tables.entries()) ORVO::resourceManager().setData(name, table);
        Qel::userData().coin = server.coins = 1e6;
    }

    /// Opens the machine with the server's answer to entering it.
    void enter(const Value& reply = {}, int id = 105) {
        putMachine(id);
        Qel::slotManager().registerSlots();
        auto setting = make<SlotSetting>(Qel::services(), id);
        Qel::gameManager().setSlotSetting(setting);
        Qel::conn().spinService().setSlotSetting(setting);
        server.handler = make<BingoHandler>(*setting);
        Qel::contextManager().addContext("slot_game", Qel::slotManager().getSlotClass(id)());
        game = Qel::contextManager().getContext<SlotGame>("slot_game");
        bool opened = false;
        auto waiting = game->listen("open_completed", [&](Event&) { opened = true; });
        Qel::contextManager().open(
            "slot_game", Value::object({{"mode", 1}, {"data", reply.isNone() ? server.enter() : reply}}));
        ASSERT_TRUE(waitFor([&] { return opened; }));
        game->unlisten(waiting);
        engine.advance(0.1);
    }

    /// Leaves the machine as GameManager does: all commands have been answered before.
    void leave() {
        for (const char* name : {"paytable", "bonusGame", "background", "slot_game"})
            Qel::contextManager().dispose(name);
        game = nullptr;
        waitFor([] { return !Qel::contextManager().hasContext("slot_game"); });
        engine.advance(0.2);
    }

    /// Advances the clock until the condition is true. False if the time ends before.
    bool waitFor(const std::function<bool()>& condition, double seconds = 60) {
        for (double passed = 0; passed < seconds; passed += 1 / 60.0) {
            if (condition()) return true;
            engine.advance(1 / 60.0);
        }
        return condition();
    }
    bool rests() {
        return waitFor([&] { return !game->isBusy(); });
    }

    /// Sets the server's answers to the next spins.
    void answer(std::vector<SlotServer::Reply> replies) {
        server.script.insert(server.script.end(), replies.begin(), replies.end());
    }

    /// Records these events of the bus from now on.
    void listen(std::initializer_list<const char*> names) {
        for (const char* name : names) {
            Qel::eventBus().listen(name, [this](Event& event) { note(event); });
        }
    }
    void note(const Event& event) {
        const Value& data = event.data();
        std::string text = data.isNone() || data.isHandle() ? "" : " " + toJson(data);
        if (data.has("delay")) { // the data is an order to a reel
            text = fmt::format(" {}:{}", data["index"].integer(), data["delay"].integer());
            if (data.has("slowFactor")) text += fmt::format(" x{}", data["slowFactor"].number());
        }
        events.push_back(event.type() + text);
    }
    /// Returns the recorded events since the last call, without the prefix that all names have.
    std::string take() {
        std::string text;
        for (std::string line : std::exchange(events, {})) {
            if (line.starts_with("slot_")) line.erase(0, 5);
            text += (text.empty() ? "" : "; ") + line;
        }
        return text;
    }

    template <typename T>
    T* popup() {
        return dynamic_cast<T*>(Qel::popupManager().current());
    }
    /// Presses a button of a popup as soon as a popup shows it.
    void press(const char* name) {
        auto button = [&]() -> DisplayObject* {
            PopUpCommand* shown = Qel::popupManager().current();
            auto* found = shown ? shown->find<DisplayObject>(name) : nullptr;
            return found && found->visible() && found->stage() ? found : nullptr;
        };
        ASSERT_TRUE(waitFor(button)) << name;
        engine.advance(0.1);
        button()->dispatch(SceneEvent::TRIGGERED);
    }
    static void touch(DisplayObject& object, TouchEvent::Phase phase) {
        TouchEvent event({.phase = phase, .global = object.localToGlobal({1, 1})});
        object.dispatch(event);
    }

    void putMachine(int id) {
        Value row = *parseJson(R"({"name": "test", "betMultiplier": 1, "payouts": [[10, 12, 14], [20, 22, 24],
            [30, 32, 34], [40, 42, 44], [50, 52, 54], [0, 0, 0], [2, 3, 4], [3, 4, 5]]})"),
              table = *parseJson(R"({"scatter_mode_base": 3})");
        TestMachine::put(row, slotRow);
        TestMachine::put(table, payTableRow);
        TestMachine machine(toJson(row), toJson(table), id);
        for (const auto& [name, rows] : machine.services.tables.entries())
            ORVO::resourceManager().setData(name, rows);
    }
};

}
