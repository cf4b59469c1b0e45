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

/// Knows where the player is, and moves between the lobby and the machines. One move runs at a time, behind the
/// loading screen.
class GameManager : public EventDispatcher {
public:
    GameManager();
    ~GameManager() override;

    void startGame(); ///< begins a session in the lobby, or in the machine that the player was in
    void loadCasinoLobby();
    /// Opens a machine; id 0 opens the present machine again. Modes: 1 beginner, 2 normal, 3 expert, 4 quest,
    /// -1 the machine's present mode.
    void loadSlot(int slotId = 0, int mode = -1);
    /// Ends the present move, and begins no other until reset(). To be called before the session's screens are
    /// disposed of, because a move waits for some of them.
    void endSession();
    void reset();

    /// "start", "lobby", or the kind of the open machine: "online", "quest", "vip", "classic".
    const std::string& schedule() const { return _schedule; }
    /// The slot list that contains the open machine, or "lobby".
    std::string getSlotMode() const;
    /// True while a move between two screens is under way, and while the session ends.
    bool isMoving() const { return _isMoving || _isEnding; }
    /// Waits until the loading screen has closed. A window or a game that opens earlier would cover it.
    Script untilSeen() const;
    int slotId() const { return _slotId; }
    void setSlotId(int id) { _slotId = id; }
    SlotSetting* slotSetting() const { return _slotSetting.get(); } ///< null in the lobby
    /// Sets the machine without a move, for tools that open a machine's screen directly.
    void setSlotSetting(Ref<SlotSetting> machine);
    /// The halls and their machines as the server sent them.
    const Value& lobbyData() const { return _lobbyData; }
    void setLobbyData(Value halls) { _lobbyData = std::move(halls); }

    Board* board() const { return _board.get(); } ///< the announcement ticker; null before the first load

    static const std::vector<std::string> GAME_FONTS;

private:
    // A move consists of the steps "load", "enter" and "open". Each step is reported to analytics.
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
    bool _firstLoad = true, _isMoving = false, _isEnding = false;
    Ref<Board> _board;
    Scope _move; ///< listeners of the present step
};

/// Names of the screens in the ContextManager.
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
