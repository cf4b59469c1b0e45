#pragma once
#include "GameManager.h"
#include "datas/SpinResult.h"
#include "orvo/autoplay/ITest.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/slots/online/games/Picks.h"

#include <string>

namespace dunmire {

class FeatureGameStartingPopUp;
class PopUpCommand;
class ServiceEvent;
class SlotGame;

/// The frame around a machine's bonus game: scenery and music, the start button, the result and its popup, the
/// report to the server, and the return to the machine. A theme adds the game itself:
///
///     void PumpkinGame::onOpened() {
///         BonusGame::onOpened();
///         shown.run(play());
///     }
///     Script PumpkinGame::play() {
///         while (hasArgs()) {
///             Ref<DisplayObject> pumpkin = co_await picks().among(*root(), "pumpkin");
///             setScore(score() + int(nextArg()));
///             co_await tween(pumpkin, {{"alpha", 0}}, {.seconds = 1});
///         }
///         onComplete();
///     }
///     void PumpkinGame::test(std::function<void()>) { picks().playAlone(shown); }
///
/// One object serves all bonus games of a visit: it opens for each, and is disposed when the player leaves the
/// machine.
class BonusGame : public ScenesContext, public ITest {
public:
    /// `name` and `index` are the machine's; the names of its sounds begin with `name`. `payouts` are its
    /// settings of the bonus game.
    BonusGame(std::string name, Value payouts, int index = 0);

    /// `args` is the SpinResult that has won the bonus game.
    void open(const Value& args = {}) override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    /// Called when the player has pressed the start button; never if the layout has none.
    virtual void startBonusGame();
    /// Does the player's next action. This base version ends the game with the present score.
    void test(std::function<void()> onComplete = {}) override;

    ScenesContext* backgroundContext() const { return getContext<ScenesContext>(ContextName::BACKGROUND); }

protected:
    // --- the server's list of numbers; nextArg() removes the first
    const Value& args() const { return _args; }
    bool hasArgs() const { return !_args.empty(); }
    double nextArg(); ///< 0 if the list is empty

    int score() const { return _score; } ///< in bets
    /// Also writes the score into the layout's "scoreText", if there is one.
    virtual void setScore(int value);
    virtual std::string written(int score) const { return std::to_string(score); }
    Picks& picks() const { return *_picks; }

    // --- the end: call onComplete(), or show a result of the theme's own and call dispatchBonusCompleteEvent()
    /// Pays score times bet, shows the result, and returns to the machine.
    virtual void onComplete();
    virtual void createDefaultBonusPopup();
    /// Returns to the machine, which shows `win` and credits the result's win. If `idle` is false, the machine
    /// stays busy, and the theme goes on at the next "slot_roll_complete".
    void dispatchBonusCompleteEvent(double win, bool idle = true);
    /// Free spins that a bonus game wins in place of coins.
    struct FreeSpins {
        int count = 0;
        bool isScatter = true;
        double win = 0;                              ///< coins, shown until the free spins begin
        std::function<void(SlotGame&)> prepare = {}; ///< for instance sets other reel strips
        /// Fills in the popup that announces the free spins.
        std::function<void(FeatureGameStartingPopUp&)> dress = {};
    };
    void goOnWithFreeSpins(FreeSpins spins);

    /// Shows a popup, and ends when the popup has closed.
    Script announce(Ref<PopUpCommand> window);
    virtual std::string sound_bg() const;
    DisplayObject* startButton() const;
    /// A transparent area behind the game that takes the touches beside it; null unless the game fills the
    /// screen.
    DisplayObject* cover() const { return _cover.get(); }
    SpinResult* result() const { return _result.get(); }
    static SlotGame* machine(); ///< null while the player leaves the machine

    const std::string _name;
    const Value _payouts;
    const int _index;

private:
    void startButton_onTouch(TouchEvent& touch);
    void exitBonus(ServiceEvent& event);

    Ref<DisplayObject> _cover;
    Ref<SpinResult> _result; ///< null while the game is closed
    bool _isCounted = false; ///< the score has been counted, and changes no more
    bool _isOver = false;    ///< BONUS_COMPLETE has been dispatched
    Value _args;
    int _score = 0;
    Ref<Picks> _picks = make<Picks>();
    Scope _handOver; ///< listens until the free spins begin
};

/// The bonus game of machines without a theme of their own: adds up the server's list, and pays the sum.
class DefaultBonusGame : public BonusGame {
public:
    using BonusGame::BonusGame;
    void onOpened() override;
    void startBonusGame() override;
    void test(std::function<void()> onComplete = {}) override;

private:
    Script addUp();
    bool _isStarted = false;
};

}
