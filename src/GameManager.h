#pragma once
#include "base/Event.h"
#include "base/Scope.h"

#include <functional>
#include <string>
#include <vector>

namespace dunmire {

class Board;
class BundleLoaderContext;
class Context;
class Service;
class SlotSetting;

/// Where the player is, and the moves between the lobby and the machines. One move at a time, behind the
/// loading screen.
class GameManager : public EventDispatcher {
public:
    GameManager();
    ~GameManager() override;

    void startGame(); ///< begins a session, in the lobby or in the machine that the player was in
    void loadCasinoLobby();
    /// Without an id, the same machine again. Mode 1 beginner, 2 normal, 3 expert, 4 quest, -1 as the machine
    /// has it.
    void loadSlot(int slotId = 0, int mode = -1);
    void reset();

    /// "start", "lobby", or the kind of machine: "online", "quest", "vip", "classic".
    const std::string& schedule() const { return _schedule; }
    /// The slot list that holds the machine, or "lobby".
    std::string getSlotMode() const;
    bool isMoving() const { return _isMoving; } ///< from one screen to another, which is not there yet
    int slotId() const { return _slotId; }
    void setSlotId(int id) { _slotId = id; }
    SlotSetting* slotSetting() const { return _slotSetting.get(); } ///< null in the lobby
    /// Without the way there: for whoever opens a machine's screen alone.
    void setSlotSetting(Ref<SlotSetting> machine);
    const Value& lobbyData() const { return _lobbyData; } ///< what the server said the halls hold
    void setLobbyData(Value halls) { _lobbyData = std::move(halls); }

    Board* board() const { return _board.get(); } ///< the announcement ticker; null before the first load

    static const std::vector<std::string> GAME_FONTS;

private:
    // A move: what stands behind "load", "enter" and "open" in its steps, of which analytics hears.
    void begin(const char* step, const std::string& background);
    void load(const char* step, std::function<void()> onLoaded);
    void releaseOld(std::function<void()> onReleased);
    void firstLoad();
    void enter(const char* step, Service& service, const char* event,
               std::function<void(const Value&)> onEntered);
    void enterLobby();
    void openLobby();
    void openSlot(const Value& reply);
    void open(const char* step, const char* name, Ref<Context> screen, const Value& args = {});
    void finish();
    void fail(const char* step);
    void appendSlotResources();
    BundleLoaderContext& loadingBar();

    std::string _schedule = "start";
    int _slotId = 0, _mode = -1;
    Ref<SlotSetting> _slotSetting;
    Value _lobbyData;
    bool _firstLoad = true, _isMoving = false;
    Ref<Board> _board;
    Scope _move; ///< what the present step waits for
};

/// The names under which screens are registered.
namespace ContextName {
inline constexpr const char *LOADING_BAR = "loadingBar", *TOP_BANNER = "top_banner",
                            *BOTTOM_BANNER = "bottom_banner", *MAIL_BOX = "mailBox",
                            *JACKPOT_COLLECTIONS = "collections", *CREDIT = "credit", *LOBBY = "lobby",
                            *SLOT_GAME = "slot_game", *LINES = "lines", *FRAMES = "frames", *REELS = "reels",
                            *REELS_EFFECT = "reels_effect", *EFFECT = "effect",
                            *CUSTOM_EFFECT = "custom_effect", *BONUS_GAME = "bonusGame", *JACKPOT = "jackpot",
                            *BACKGROUND = "background", *MIDDLEGROUND = "middleground",
                            *FOREGROUND = "foreground", *GIFT = "gift", *RANK = "rank",
                            *TOURNAMENT = "tournament", *ROTARY_TABLE_BONUS = "rotaryTableBonus",
                            *PAYTABLE = "paytable", *LOGIN = "login", *ACCOUNT = "account",
                            *VIP_INFORMATION = "vip_infromation",
                            *SLOT_GAME_CONTROLLER = "slot_game_controller", *SLOT_QUEST = "slot_quest",
                            *QUEST = "quest", *FREE_SPIN = "free_spin", *QUEST_CONTEXT = "quest_context",
                            *WEEKLY_QEUST = "weekly_qeust", *DAILY_QEUST = "daily_qeust",
                            *DAILY_QUEST_COMPLETED_TIP = "daily_quest_completed_tip";
}

}
