/*
 * Carries a bonus game from the spin result to its payment. open() copies the list of numbers from
 * the result, nextArg() uses them up, and setScore() shows the sum. onComplete() multiplies the
 * score by the bet and opens a popup, and when that is done, dispatchBonusCompleteEvent() reports
 * the score to the server and the win to the bus. goOnWithFreeSpins() ends the game through the
 * same event and starts the free spins at the next ROLL_COMPLETE. DefaultBonusGame adds up the
 * whole list without any choice by the player.
 */
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/MachineNames.h"
#include "definition/SNSId.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

namespace {

/// The table with the bonus game's layout, on machines that have one; the others use a row of "ui_bonus".
constexpr const char* OWN_LAYOUT = "ui_v2_bonus";

Ref<ScenesContext> scenery() {
    // A table of its own comes first, then a row of "ui_slot", then one of "ui_bonus". If none
    // exists, the result is null and the constructor adds no background.
    if (Qel::hasData("ui_bonus_background")) return make<ScenesContext>("ui_bonus_background");
    for (const char* table : {"ui_slot", "ui_bonus"}) {
        if (Qel::hasDataRow(table, "bonus_background")) return make<ScenesContext>(table, "bonus_background");
    }
    return {};
}

}

BonusGame::BonusGame(std::string name, Value payouts, int index)
    : ScenesContext(Qel::hasData(OWN_LAYOUT) ? OWN_LAYOUT : "ui_bonus",
                    Qel::hasData(OWN_LAYOUT) ? "" : "bonusgame"),
      _name(std::move(name)), _payouts(std::move(payouts)), _index(index), _handOver(Qel::scheduler()) {
    if (auto background = scenery()) addContext(ContextName::BACKGROUND, background);
}

SlotGame* BonusGame::machine() {
    auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
    // A machine that is disposed or has no layout counts as missing, so callers need to test for
    // null alone.
    return machine && !machine->isDisposed() && machine->root() ? machine : nullptr;
}

std::string BonusGame::sound_bg() const {
    std::string own = _name + names::FEAST;
    // The machine's own sound is used if it exists; otherwise the name ends in "_feature_game".
    return Qel::soundManager().hasSound(own) ? own : _name + "_feature_game";
}

DisplayObject* BonusGame::startButton() const { return root() ? root()->child("startButton") : nullptr; }

void BonusGame::open(const Value& args) {
    ScenesContext::open(args);
    _result = args.handle<SpinResult>();
    // nextArg() removes numbers from the list, so the game works on a clone and the result keeps
    // its own list whole.
    _args = _result ? _result->bonus().clone() : Value();
    // A missing result or a bonus in another form becomes an empty list, which hasArgs() and the
    // loops can deal with.
    if (!_args.isList()) _args = Value::list();
    _isOver = _isCounted = false;
    _score = 0;
    Qel::soundManager().play(sound_bg());
    // it appears when it can answer, and some games turn into sight for two seconds
    if (DisplayObject* button = startButton()) button->setVisible(false);
}

void BonusGame::onOpened() {
    ScenesContext::onOpened();
    SlotSetting* setting = Qel::gameManager().slotSetting();
    if (Sprite* layer = root() ? root()->parent() : nullptr;
        layer && setting && setting->payTable().bonus_effect() == 1) {
        // The cover is made once and used again at the next opening, as close() just takes it out
        // of its parent.
        if (!_cover) _cover = make<FullscreenQuad>();
        _cover->setAlpha(0);
        // Inserted at the index of root(), the cover lies directly behind the layout.
        layer->insert(size_t(layer->indexOf(root())), _cover);
    }
    if (DisplayObject* button = startButton()) {
        button->setVisible(true);
        button->on(SceneEvent::TOUCH, this, &BonusGame::startButton_onTouch);
    }
    Qel::eventBus().dispatch(SlotEvent::ENTER_BONUS_GAME, _args);
}

void BonusGame::startButton_onTouch(TouchEvent& touch) {
    if (touch.phase() != TouchEvent::Phase::ended) return;
    // The listener goes at the first release, so a second tap within the 0.3 seconds doesn't start
    // the game again.
    startButton()->off(SceneEvent::TOUCH, this, &BonusGame::startButton_onTouch);
    shown.after(0.3, [this] { startBonusGame(); });
}

void BonusGame::startBonusGame() {
    if (DisplayObject* button = startButton()) button->setVisible(false);
}

void BonusGame::close(const Value& args) {
    ScenesContext::close(args);
    Qel::soundManager().stop(sound_bg());
    if (_cover) _cover->removeFromParent();
    _args = {};
    // Without a result onComplete() and dispatchBonusCompleteEvent() return at once, so late calls
    // after closing pay nothing.
    _result = nullptr;
}

void BonusGame::test(std::function<void()> onComplete) {
    // The test skips the play and completes with the present score.
    this->onComplete();
    if (onComplete) onComplete();
}

double BonusGame::nextArg() {
    // The list must not be empty; callers ask hasArgs() first.
    double next = _args[0].number();
    _args.removeAt(0);
    return next;
}

void BonusGame::setScore(int value) {
    if (_isCounted) return; // a number may still be on its way, and the game has counted it already
    _score = value;
    if (auto* text = root() ? root()->child<TextField>("scoreText") : nullptr) text->setText(written(value));
}

// --- the end

void BonusGame::onComplete() {
    if (!_result) return;
    // A score of 12 at a bet of 500 wins 6000. Both factors are converted first, so the product
    // can't overflow an int.
    double win = double(_score) * double(_result->bet());
    _isCounted = true;
    _result->setWin(win);
    if (!Qel::hasData("ui_bonus_clearing")) return createDefaultBonusPopup();
    auto popup = make<FeatureGameClearingPopUp>("ui_bonus_clearing", SNSId::BONUS);
    popup->addWinCoin(win);
    // The callback holds a reference to the game, which keeps it alive until the popup is done.
    popup->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
    Qel::popupManager().push(popup);
}

void BonusGame::createDefaultBonusPopup() {
    // onComplete() has already stored the win in the result.
    double win = _result->win();
    auto popup = make<BonusPopUp>("ui_pop_common", "bonus_pop_ui");
    popup->setData({.score = _score,
                    .bet = double(_result->bet()),
                    .win = win,
                    .index = _index,
                    .slotId = Qel::gameManager().slotId()});
    popup->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
    Qel::popupManager().push(popup);
}

void BonusGame::dispatchBonusCompleteEvent(double win, bool idle) {
    // Complete only once, or the bonus is paid twice. After a leave the server offers it again.
    if (!_result || std::exchange(_isOver, true)) return;
    // Test results are not reported to the server, but the machine still gets BONUS_COMPLETE
    // below.
    if (!_result->isTest()) {
        auto& service = Qel::conn().exitBonusGameService();
        // The listener is added before sending, so that the answer finds it; exitBonus() removes
        // it again. The server gets the score, not the win.
        service.on(SlotEvent::EXIT_BONUS_GAME, this, &BonusGame::exitBonus);
        service.send(_score);
    }
    Qel::eventBus().dispatch(SlotEvent::BONUS_COMPLETE,
                             Value::object({{"win", win}, {"idle", idle}, {"spinResult", _result}}));
}

Script BonusGame::announce(Ref<PopUpCommand> window) {
    // The flag is shared with the callback, because the window may outlive this coroutine. Waiting
    // also ends if the popup manager no longer has the window, even when its callback never came.
    auto isOver = std::make_shared<bool>(false);
    window->setOnComplete([isOver] { *isOver = true; });
    const int number = Qel::popupManager().push(window);
    while (!*isOver && Qel::popupManager().getPopup(number)) co_await nextFrame();
}

void BonusGame::goOnWithFreeSpins(FreeSpins spins) {
    // Without spins to play, or after the game was closed, this is an ordinary end.
    if (!_result || spins.count <= 0) return dispatchBonusCompleteEvent(spins.win);
    // Keep the bet of the result: if the last free spin has won this game, the machine is back at the player's
    // own bet at ROLL_COMPLETE.
    const auto bet = double(_result->bet());
    dispatchBonusCompleteEvent(spins.win, false);
    // Drops the listeners of an earlier hand-over, so that no more than one is waiting.
    _handOver.end();
    _handOver.on(Qel::eventBus(), SlotEvent::ROLL_COMPLETE, [this, spins, bet](Event&) {
        auto its = spins;
        // The first ROLL_COMPLETE ends the waiting, so the spins start once. If the machine is
        // gone by then, they aren't started here.
        _handOver.end();
        SlotGame* game = machine();
        if (!game) return;
        FeatureGameStartingPopUp* window = game->startLucky({.count = its.count,
                                                             .bet = bet,
                                                             .currentBet = game->bet(),
                                                             .currentLine = game->line(),
                                                             .isScatter = its.isScatter});
        if (its.prepare) its.prepare(*game); // after startLucky(), which sets its own strips
        if (window && its.dress) its.dress(*window);
    });
    // When the machine goes before the roll is complete, the hand-over is dropped.
    _handOver.on(Qel::eventBus(), SlotEvent::DISPOSE, [this](Event&) { _handOver.end(); });
}

void BonusGame::exitBonus(ServiceEvent& event) {
    // dispatchBonusCompleteEvent() adds this listener anew for each report, so it has to go after
    // the answer.
    Qel::conn().exitBonusGameService().off(SlotEvent::EXIT_BONUS_GAME, this, &BonusGame::exitBonus);
    if (const Value& quest = event.data()["quest"]; !quest.isNone()) Qel::userData().updateQuest(quest);
}

// --- DefaultBonusGame

void DefaultBonusGame::onOpened() {
    // Reset before the base method, which makes the button usable and dispatches ENTER_BONUS_GAME;
    // a start from there on must count.
    _isStarted = false;
    BonusGame::onOpened();
    // Layouts without a start button begin by themselves after a second.
    if (!startButton()) shown.after(1, [this] { startBonusGame(); });
}

void DefaultBonusGame::startBonusGame() {
    // The button, the timer and test() can all lead here, but the list may be added up just once.
    if (std::exchange(_isStarted, true)) return;
    BonusGame::startBonusGame();
    shown.run(addUp());
}

Script DefaultBonusGame::addUp() {
    // the sum is shown within 4 seconds, however long the list is
    const double pause = std::min(0.6, 4.0 / double(args().size() + 1));
    // With 3 numbers 4.0 / 4 gives 1 second, which is cut to 0.6; with 19 numbers each gets 4.0 /
    // 20 = 0.2 seconds, 3.8 in all.
    double sum = 0;
    while (hasArgs()) {
        sum += nextArg();
        setScore(int(sum));
        Qel::soundManager().play(SoundName::COIN);
        co_await seconds(pause);
    }
    // An empty list leads straight here with a score of 0.
    onComplete();
}

void DefaultBonusGame::test(std::function<void()> onComplete) {
    startBonusGame();
    if (onComplete) onComplete();
}

}
