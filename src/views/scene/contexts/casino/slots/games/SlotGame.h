#pragma once
#include "datas/LuckyData.h"
#include "simulation/FreeSpinSession.h"
#include "views/scene/contexts/casino/slots/games/MachineScreen.h"
#include "views/scene/contexts/casino/slots/games/StopPlan.h"

#include <functional>
#include <optional>
#include <vector>

namespace dunmire {

class BingoChance;
class FeatureGameClearingPopUp;
class FeatureGameStartingPopUp;
class JackpotContext;
class QuestEffect;
class ServiceEvent;
class SlotGameController;
class SpinResult;
class TextField;
class WinEffect;

/// Reasons why no spin may start. Each is added and removed on its own.
enum class Busy : uint8_t {
    entry,   ///< the screen has not opened yet
    round,   ///< from the spin until it is paid
    session, ///< lucky or free spins, until their result was seen
    bonus,   ///< a bonus game, until it is paid
    prompt,  ///< the quest screen is open
    theme,   ///< a theme keeps the machine busy, during a round or after it
};

/// The screen of a single machine, which all themes share.
///
/// A round goes through these steps, each a function, in this order:
///
///     spin            pay, ask the server, start the reels
///     spin_onResult   the answer is evaluated into wins
///     stopAllReel     reels stop one by one; a near win holds the last ones back
///     reels_onRested  what the machine shows: nothing, or its wins
///     bingo_effect_onComplete   the wins were shown: what follows from them?
///     oneRound_onComplete       coins and experience; then the next free or automatic spin, or rest
///
/// Free spins and bonus games branch off in between and come back to the last step. The screen may be closed
/// while a bonus game runs, and must still learn its end: what the round waits for belongs to `alive`.
///
/// Events are dispatched in a fixed order (SlotEvent), on which themes, missions and the jackpot rely.
class SlotGame : public MachineScreen {
public:
    SlotGame();
    ~SlotGame() override;

    void onCreated() override;
    void open(const Value& args = {}) override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

    // --- ISlotGame
    LinesContext* lineContext() override;
    IconFramesContext* frameContext() override;
    ReelsContext* reelsContext() override;
    EffectContext* effectContext() override;
    std::string music() const override; ///< free spins can have music of their own
    void spin() override;
    void stopForce() override;
    void betMax() override;
    double win() const override { return _win; }
    void setWin(double value) override;
    double bet() const override;
    void setBet(double value) override;
    int line() const override;
    void setLine(int value) override;
    int maxLines() const override;
    int64_t maxBet() const override;
    void setMaxBet(int64_t value) override;
    int slotCount() const override { return 1; }
    void setSlotCount(int) override {}
    bool isBusy() const override { return _busy != 0; }
    bool isFreeSpin() const override;
    bool isScatter() const override { return _isScatter; }
    bool isAutoSpin() const override;
    void setAutoSpin(bool value) override;
    /// setPause(false) runs the follow-up of the round, even if the machine was not paused.
    void setPause(bool value) override;

    // --- for the control bar, the root view and the themes
    SlotGameController& slotGameController() const { return *_bar; }
    JackpotContext* jackpotContext() const; ///< null on quest machines
    Context* background() const;
    Context* middleground() const;
    Context* foreground() const;
    bool isOnline() const;
    bool hasQuest() const; ///< true if the player has a quest on this machine
    bool isMaxBet() const;
    bool isLuckySpin() const { return isFreeSpin(); }
    SpinResult* result() const { return _result.get(); }
    int64_t totalBet() const;
    int64_t minBet() const;
    void setMinBet(int64_t value);
    /// For themes: keeps the machine busy, or frees it after a round that was paid with `idle` false.
    void setBusy(bool value);
    /// If false, the theme must call stopAllReel() when an answer has come.
    bool autoStop = true;
    /// If true, the win on the screen is that of all free spins so far, not that of the present spin.
    bool addsUpFreeSpins = false;
    double freeSpinWin() const; ///< what the running free spins have won before the present one

    void spin_onResult(ServiceEvent& event);
    void stopAllReel();
    void bingo_effect_onComplete();
    /// Pays the round. If `idle` is false, the machine stays busy, because the caller goes on with free spins
    /// or the like.
    void oneRound_onComplete(bool idle = true, Ref<SpinResult> result = {});
    /// Grants lucky or free spins. Returns the popup that announces them, which a theme may change, or null.
    FeatureGameStartingPopUp* startLucky(const LuckyGrant& grant);
    void enterBonusGame(Ref<SpinResult> result, double delay = 0.01);

private:
    void add(Busy reason) { _busy |= 1u << unsigned(reason); }
    void remove(Busy reason) { _busy &= ~(1u << unsigned(reason)); }
    bool has(Busy reason) const { return _busy >> unsigned(reason) & 1; }

    // SlotGame.cpp: coming and going
    void addScenery();
    TextField* winText() const;
    void initialize(const Value& reply);
    std::vector<LuckyGrant> pendingSpins(const Value& reply) const;
    void playSceneSounds();
    void query_onJackpot(Event& event);
    void settle() override;

    // SlotGameRound.cpp: one spin
    void startRound();
    void sendSpin();
    Ref<BingoChance> nearWin() const;
    void orderStops(const std::vector<ReelStop>& stops, const char* event);
    void reel_onLanded(Event& event);
    void reels_onRested();
    void holdBack();
    void showNearWin(const BingoChance& chance);
    void endSuspense();
    void forgetReels();
    void normalRound_onComplete();
    bool offerQuest(const char* type);
    Script showQuestAfterPopups(const char* type);
    void showQuestPrompt(const char* type);
    void userData_onQuestComplete();
    void contexts_onDisposed(Event& event);

    // SlotGameFeatures.cpp: free spins and bonus games
    bool isInSession() const { return _luckySpin.running() && !_isWaiting; }
    FeatureGameStartingPopUp* startSession();
    void enterLuckySpin();
    void showSession();
    void luckySpin();
    FeatureGameClearingPopUp& luckyClearing();
    void luckyRound_onComplete();
    void finishSession(const LuckyData& ended);
    void luckyClearing_onComplete(double totalWin);
    void scatterWin();
    void luckyWin();
    Script openBonusGameIn(double delay);
    void openBonusGame();
    void bonus_onFailed();
    void bonus_onComplete(Event& event);
    void bonusRound_onComplete(const Value& completed);
    void whenReopened(std::function<void()> call);
    void contexts_onOpened(Event& event);

    // SlotGameCommands.cpp: for developers
    void registerBonusCommands();
    void playTestBonus();
    void driveTestBonus();

    Ref<SlotGameController> _bar;
    Ref<SpinResult> _result;
    StopPlan _stops;
    enum class Stopping : uint8_t {
        none,     ///< no reel has an order to stop
        first,    ///< only the reels before a near win have an order to stop
        heldBack, ///< the held-back reels stop one by one; the near win may come true
        rest      ///< no near win is left to wait for
    } _stopping = Stopping::none;
    unsigned _busy = 1u << unsigned(Busy::entry);
    double _win = 0;

    struct Stake {
        int64_t bet;
        int line;
    };
    std::optional<Stake> _asked;   ///< stake of the spin that the server has not answered yet
    bool _isStopping = true;       ///< false from the answer until the reels rest or must stop at once
    bool _isForceStopping = false; ///< the player wants to see this result at once
    int _stopIndex = 0;            ///< the first reel that has no order to stop yet
    Ref<BingoChance> _suspense;    ///< a near win that holds reels back
    bool _isOwed = false;          ///< the server has paid the result, the player's coins don't show it yet
    bool _isEarned = false; ///< the result's experience is not credited yet; a bonus game doesn't change that

    FreeSpinSession _luckySpin; ///< lucky and free spins that are still to be played
    /// If true, _luckySpin begins after the bonus game that the player left at the last visit.
    bool _isWaiting = false;
    bool _isScatter = false, _isScatterLook = false;
    WeakRef<FeatureGameStartingPopUp> _luckyStarting; ///< announces the free or lucky spins
    Ref<FeatureGameClearingPopUp> _luckyClearing;     ///< the popup that adds up the session's wins
    std::vector<std::function<void()>> _onReopened;   ///< calls that wait until the screen is open again

    bool _isQuestComplete = false;  ///< a completed quest has not been shown yet
    bool _isCompletePrompt = false; ///< the open quest window shows the completed quest
    Ref<QuestEffect> _questEffect;
    Ref<WinEffect> _bonusWin;
    Scope _testBonus; ///< plays the bonus game by itself, for the command "testbonus"
};

}
