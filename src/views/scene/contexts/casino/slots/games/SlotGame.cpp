// How the machine's screen is put together, how the player comes in, and how they leave.

#include "views/scene/contexts/casino/slots/games/SlotGame.h"

#include "GameManager.h"
#include "Qel.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "datas/LevelSetting.h"
#include "datas/PayTableData.h"
#include "datas/QuestData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "events/UserDataEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/BingoHandler.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/JackpotContext.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/online/games/TournamentContext.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/contexts/casino/slots/quest/QuestEffect.h"
#include "views/scene/contexts/casino/slots/quest/SlotQuestContext.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"
#include "views/scene/effects/WinEffect.h"

#include <numeric>

namespace dunmire {

namespace {

constexpr double SMALLEST_BET = 100;

/// A layer of scenery: a table of the machine's own, else a row of its table, else what all machines have.
struct Layer {
    const char *table, *row, *common;
};
constexpr Layer BACKGROUND{"ui_background", "background", "ui_background"},
    MIDDLEGROUND{"ui_middleground", "middleground", "middleground"},
    FOREGROUND{"ui_foreground", "foreground", "ui_foreground"};

Ref<Context> scenery(const Layer& layer) {
    if (Qel::hasData(layer.table)) return make<ScenesContext>(layer.table);
    if (Qel::hasDataRow("ui_slot", layer.row)) return make<ScenesContext>("ui_slot", layer.row);
    if (Qel::hasDataRow("ui_slot_common", layer.common))
        return make<ScenesContext>("ui_slot_common", layer.common);
    return {};
}

std::string numbered(const std::string& name, int number) { return name + std::to_string(number); }

}

SlotGame::SlotGame()
    : MachineScreen(Qel::hasData("ui_slotGame") ? "ui_slotGame" : "ui_slot",
                    Qel::hasData("ui_slotGame") ? "" : "slotGame"),
      _testBonus(Qel::scheduler()) {
    Value timing = Qel::getData("ui_slot")["reelSetting"];
    if (int base = toInt32(timing["baseDelay"])) _stops.baseDelay = base;
    if (int step = toInt32(timing["stopDelay"])) _stops.stopDelay = step;
    addScenery();
    addContext(ContextName::FRAMES, make<IconFramesContext>(_setting->lines()));
    addContext(ContextName::LINES, make<LinesContext>(_setting->rows(), _setting->cols(), _setting->lines()));
    addContext(ContextName::REELS, make<ReelsContext>());
    if (isOnline()) {
        addContext(ContextName::JACKPOT, make<JackpotContext>());
        addContext(ContextName::TOURNAMENT, make<TournamentContext>());
        if (auto& effect = Qel::slotManager().getEffectClass(_setting->id()))
            addContext(ContextName::CUSTOM_EFFECT, effect());
    } else if (!_setting->quest().empty()) {
        addContext(ContextName::SLOT_QUEST, make<SlotQuestContext>());
    }
    _bar = make<SlotGameController>(*_setting);
    addContext(ContextName::SLOT_GAME_CONTROLLER, _bar);
    addContext(ContextName::TOP_BANNER, make<TopBanner>());
    addContext(ContextName::EFFECT, make<EffectContext>(*_setting, *this));
}

SlotGame::~SlotGame() = default;

void SlotGame::addScenery() {
    // the background lies below everything, so it is a screen of its own
    if (auto background = scenery(BACKGROUND))
        Qel::contextManager().addContext(ContextName::BACKGROUND, background);
    if (auto middleground = scenery(MIDDLEGROUND)) addContext(ContextName::MIDDLEGROUND, middleground);
    if (auto foreground = scenery(FOREGROUND)) addContext(ContextName::FOREGROUND, foreground);
}

bool SlotGame::isOnline() const { return !_setting->isQuest(); }
bool SlotGame::hasQuest() const {
    return !isOnline() && !_setting->quest().empty() && Qel::userData().slotQuest();
}

// --- coming in

void SlotGame::onCreated() {
    if (!_setting->bonusClass().empty()) registerBonusCommands();
    Value strips = _setting->payTable().reel_symbols();
    if (!strips.isNone()) reelsContext()->setReelSymbol(strips);
    Value glow = Qel::getData("ui_slot")["winFilter"];
    if (TextField* text = winText(); text && !glow.isNone()) {
        text->setFilter(make<GlowFilter>(Color(toUint32(glow)), 5.f, 0.5f, 1.f));
    }
    if (hasQuest()) {
        _questEffect = make<QuestEffect>();
        Qel::userData().on(UserDataEvent::QUEST_COMPLETE, this, &SlotGame::userData_onQuestComplete);
    }
}

void SlotGame::open(const Value& args) {
    MachineScreen::open(args);
    Qel::contextManager().open(ContextName::BACKGROUND, args);
    // close() has ended the quest's animation, so it is made anew
    if (isCreated() && !_questEffect && hasQuest()) _questEffect = make<QuestEffect>();
}

void SlotGame::onOpened() {
    remove(Busy::entry);
    if (!_args.isNone()) {
        initialize(_args["data"]);
        Qel::conn().spinService().setDebugData(_bingoHandler.get(), double(maxBet()));
    } else {
        if (isInSession()) showSession();
        auto& jackpot = Qel::conn().queryJackpotService();
        jackpot.on(ServiceEvent::QUERY_JACKPOT_RESULT, this, &SlotGame::query_onJackpot);
        jackpot.send();
    }
    Qel::soundManager().play(music());
    playSceneSounds();
    if (isOnline() && _result) jackpotContext()->setJackpot(_result->jackpot(), _result->jackpot_id());
    Qel::eventBus().dispatch(SlotEvent::OPEN_SLOT, _args);
}

void SlotGame::query_onJackpot(Event& event) {
    Qel::conn().queryJackpotService().off(ServiceEvent::QUERY_JACKPOT_RESULT, this, &SlotGame::query_onJackpot);
    if (!isBusy()) _bar->setBetEnabed(true);
    Qel::eventBus().dispatch(SlotEvent::QUERY, event.data());
}

/// Sets the machine up from the server's reply on entering, and resumes a pending bonus game or free spins.
void SlotGame::initialize(const Value& reply) {
    _stops.columns = _setting->cols();
    _bar->setMinBet(int64_t(SMALLEST_BET));
    setMaxBet(LevelSetting(Qel::services(), Qel::userData().level).highestBet(*_setting));
    setBet(double(_bar->minBet()));
    preferSounds(true);
    _result = make<SpinResult>(reply.get<int64_t>("bet"), maxLines(), reply);
    _result->exp = 0;
    _bingoHandler = make<BingoHandler>(*_setting);

    if (!reply["bonus"].empty()) {
        if (double pending = reply.get<double>("bet"))
            setBet(pending);
        else
            _result = make<SpinResult>(int64_t(bet()), maxLines(), reply);
        _result->exp = 0;
        // the number of symbols decides what some bonus games pay; their places in the window don't matter
        std::vector<int> cells(size_t(std::max(reply.get<int>("bonusSymbols"), 3)));
        std::iota(cells.begin(), cells.end(), 1);
        Win bonus{.type = BingoData::TYPE_BONUS1, .winId = _setting->payTable().bonusId(), .winLine = cells};
        _result->setBingo({make<BingoData>(std::move(bonus))});
        // free spins that are left follow the bonus game
        for (const LuckyGrant& grant : pendingSpins(reply)) _luckySpin.grant(LuckyData(grant).block());
        _isWaiting = _luckySpin.running();
        if (_isWaiting) add(Busy::session);
        enterBonusGame(_result);
        // lights the buttons without showing the lines, because some bonus games turn the machine's own reels
        lineContext()->slot_onLineInit(line());
    } else {
        lineContext()->showAllLine();
        for (const LuckyGrant& grant : pendingSpins(reply)) _luckySpin.grant(LuckyData(grant).block());
        if (_luckySpin.running()) startSession();
        shown.after(2, [this, resumed = _luckySpin.running()] {
            if (resumed)
                lineContext()->hideAllLine();
            else
                lineContext()->slot_onLineInit(line());
        });
        if (hasQuest()) {
            _isQuestComplete = Qel::userData().slotQuest()->multiply() > 0;
            offerQuest(_isQuestComplete ? "complete" : "information");
        }
    }
    Qel::eventBus().dispatch(SlotEvent::INIT_SLOT, _result);
}

/// The lucky spins that were given to the player outside the machine. If there are none, the spins that are
/// left of an earlier visit.
std::vector<LuckyGrant> SlotGame::pendingSpins(const Value& reply) const {
    std::vector<LuckyGrant> grants;
    auto grant = [&](int count, double at, bool scatter) {
        // the first grant changes the machine's bet, and the later grants start from there
        const double before = grants.empty() ? bet() : grants.front().bet;
        if (count > 0)
            grants.push_back({.count = count,
                              .bet = at > 0 ? at : bet(),
                              .currentBet = before,
                              .currentLine = line(),
                              .isScatter = scatter});
    };
    const double pending = reply.get<double>("bet", bet());
    for (double at : Qel::userData().lucky) grant(1, at, false);
    if (grants.empty()) grant(reply.get<int>("lucky"), pending, false);
    if (grants.empty()) grant(reply.get<int>("scatter"), pending, true);
    return grants;
}

void SlotGame::playSceneSounds() {
    SoundManager& sounds = Qel::soundManager();
    std::string scene = _setting->name() + "_scene_sound";
    int count = 0;
    while (sounds.hasSound(numbered(scene, count + 1))) ++count;
    if (count > 0) {
        shown.every(10, [scene, count] {
            int which = 1 + int(Qel::random().index(size_t(count)));
            if (Qel::random().next() > 0.3) Qel::soundManager().play(numbered(scene, which));
        });
    }
    playBackgroundSounds();
}

// --- leaving

void SlotGame::close(const Value& args) {
    Context::close(args);
    if (_questEffect) _questEffect->removeEventListeners();
    _questEffect = nullptr;
    Qel::contextManager().close(ContextName::BACKGROUND);
    lineContext()->hideAllLine();
    Qel::contextManager().close(ContextName::PAYTABLE);
}

/// If the machine is disposed in the middle of a round, as by a restart, the result is credited as the server's
/// reply tells it. A bonus game is not paid here, because the server offers it again at the next visit.
void SlotGame::settle() {
    const bool isOwed = std::exchange(_isOwed, false), isEarned = std::exchange(_isEarned, false);
    if (isOwed || isEarned) credit(isOwed ? _result->win() : 0, isEarned ? double(_result->exp) : 0);
    if (!_asked) return;
    awaitSpin([exp = double(_asked->bet * _asked->line)](const Value& reply) {
        credit(reply.get<double>("win"), exp);
    });
}

void SlotGame::dispose(const Value& args) {
    _testBonus.end();
    // it may still wait for the loading screen to close, and would open on the next screen
    if (_luckyStarting) Qel::popupManager().remove(*_luckyStarting.get());
    if (_bonusWin) std::exchange(_bonusWin, nullptr)->dispose();
    forgetReels();
    Qel::conn().queryJackpotService().off(ServiceEvent::QUERY_JACKPOT_RESULT, this, &SlotGame::query_onJackpot);
    Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this, &SlotGame::spin_onResult);
    Qel::userData().off(UserDataEvent::QUEST_COMPLETE, this, &SlotGame::userData_onQuestComplete);
    MachineScreen::dispose(args);
}

// --- access for other classes

LinesContext* SlotGame::lineContext() { return getContext<LinesContext>(ContextName::LINES); }
IconFramesContext* SlotGame::frameContext() { return getContext<IconFramesContext>(ContextName::FRAMES); }
ReelsContext* SlotGame::reelsContext() { return getContext<ReelsContext>(ContextName::REELS); }
EffectContext* SlotGame::effectContext() { return getContext<EffectContext>(ContextName::EFFECT); }
JackpotContext* SlotGame::jackpotContext() const { return getContext<JackpotContext>(ContextName::JACKPOT); }
Context* SlotGame::background() const {
    return Qel::contextManager().getContext<Context>(ContextName::BACKGROUND);
}
Context* SlotGame::middleground() const { return getContext(ContextName::MIDDLEGROUND); }
Context* SlotGame::foreground() const { return getContext(ContextName::FOREGROUND); }

TextField* SlotGame::winText() const {
    TextField* own = root() ? root()->child<TextField>("winText") : nullptr;
    if (own || !foreground() || !foreground()->root()) return own;
    return foreground()->root()->child<TextField>("winText");
}

void SlotGame::setWin(double value) {
    _win = value;
    if (TextField* text = winText()) text->setText(NumberUtil::toCurrency(value));
}

void SlotGame::betMax() { setBet(double(maxBet())); }
double SlotGame::bet() const { return double(_bar->bet()); }
void SlotGame::setBet(double value) { _bar->setBet(int64_t(value)); }
int SlotGame::line() const { return _bar->line(); }
void SlotGame::setLine(int value) { _bar->setLine(value); }
int SlotGame::maxLines() const { return _bar->maxLines(); }
int64_t SlotGame::minBet() const { return _bar->minBet(); }
void SlotGame::setMinBet(int64_t value) { _bar->setMinBet(value); }
int64_t SlotGame::totalBet() const { return _bar->totalBet(); }
int64_t SlotGame::maxBet() const { return _bar->maxBet(); }
void SlotGame::setMaxBet(int64_t value) {
    const double before = bet();
    _bar->setMaxBet(value);
    if (_luckySpin.running()) setBet(before); // a new level must not change the bet of running free spins
}
bool SlotGame::isAutoSpin() const { return _bar->isAutoSpin(); }

/// Changes the bar only if it must, because a theme may have hidden its buttons.
void SlotGame::setAutoSpin(bool value) {
    if (value != isAutoSpin()) _bar->setAutoSpin(value);
}

bool SlotGame::isMaxBet() const { return _bar->bet() == _bar->maxBet() && _bar->line() == _bar->maxLines(); }

}
