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

/// The frame around a machine's bonus game: scenery and music, the start button, the result and its window,
/// the word to the server, and the way back to the machine. A theme plays what lies between:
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
/// One object serves all bonuses of a visit: it is opened anew for each, and disposed when the machine is left.
class BonusGame : public ScenesContext, public ITest {
public:
    /// The machine's name, with which the names of its sounds begin; its own settings of the bonus; its index.
    BonusGame(std::string name, Value payouts, int index = 0);

    /// With the SpinResult that has won it.
    void open(const Value& args = {}) override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    /// The player has pressed the start button. Layouts without one never come here.
    virtual void startBonusGame();
    /// Does the player's next action. The base ends the game with the score that it has.
    void test(std::function<void()> onComplete = {}) override;

    ScenesContext* backgroundContext() const { return getContext<ScenesContext>(ContextName::BACKGROUND); }

protected:
    // --- the server's list, used up from its front
    const Value& args() const { return _args; }
    bool hasArgs() const { return !_args.empty(); }
    double nextArg(); ///< 0 when nothing is left

    int score() const { return _score; } ///< in bets
    /// Shows it too, where the layout has a "scoreText".
    virtual void setScore(int value);
    virtual std::string written(int score) const { return std::to_string(score); }
    Picks& picks() const { return *_picks; }

    // --- the end: onComplete(), or a theme's own result and then the event
    /// Pays score times bet, shows the result, and goes back to the machine.
    virtual void onComplete();
    virtual void createDefaultBonusPopup();
    /// Back to the machine, which shows the win and credits that of the result. Not idle: it stays busy, and
    /// the theme goes on with something at the next "slot_roll_complete".
    void dispatchBonusCompleteEvent(double win, bool idle = true);
    /// Ends the game with free spins in place of coins.
    struct FreeSpins {
        int count = 0;
        bool isScatter = true;
        double win = 0;                              ///< shown until they begin
        std::function<void(SlotGame&)> prepare = {}; ///< as with other reel strips
        /// Dresses the window that announces them.
        std::function<void(FeatureGameStartingPopUp&)> dress = {};
    };
    void goOnWithFreeSpins(FreeSpins spins);

    /// Shows a window, and goes on when it has been closed.
    Script announce(Ref<PopUpCommand> window);
    virtual std::string sound_bg() const;
    DisplayObject* startButton() const;
    /// Takes the touches that miss the scene, if the game has the whole screen.
    DisplayObject* cover() const { return _cover.get(); }
    SpinResult* result() const { return _result.get(); }
    static SlotGame* machine(); ///< null while it is being left

    const std::string _name;
    const Value _payouts;
    const int _index;

private:
    void startButton_onTouch(TouchEvent& touch);
    void exitBonus(ServiceEvent& event);

    Ref<DisplayObject> _cover;
    Ref<SpinResult> _result; ///< null while it is closed
    bool _isOver = false;    ///< the machine has been told
    Value _args;
    int _score = 0;
    Ref<Picks> _picks = make<Picks>();
    Scope _handOver; ///< until the free spins begin
};

/// For machines without a theme of their own: adds up the server's list, and pays it.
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
