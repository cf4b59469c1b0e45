#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "definition/SNSId.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

void HoldSpinGame::onCreated() {
    ScriptedGame::onCreated();
    _board = Qel::uiManager()->createInstance<Sprite>("ui_slot", "bonus_reels");
    for (const auto& child : _board->children()) {
        auto* reel = dynamic_cast<Reel*>(child.get());
        if (!reel) continue;
        reel->setReelSymbols(ArrayUtil::shuffle(strip(), Qel::random()));
        reel->on("change", this, &HoldSpinGame::reel_onChange);
        reel->on("complete", this, &HoldSpinGame::reel_onComplete);
        _reels.push_back(reel);
    }
    root()->insert(boardPlace() < 0 ? root()->childCount() : size_t(boardPlace()), _board);
}

void HoldSpinGame::onOpened() {
    _turning = 0;
    _coming.clear();
    _held.assign(_reels.size(), false);
    _values.clear();
    for (const Value& value : args().items()) _values.push_back(value.number());
    if (result() && result()->isTest()) rehearse(_values);
    setTotal(0);
    clearBoard();
    ScriptedGame::onOpened();
}

void HoldSpinGame::clearBoard() {
    for (int cell = 0; cell < reelCount(); ++cell) {
        std::vector<int> symbols = reel(cell).getSymbolFromReels();
        for (int& symbol : symbols) symbol = blank();
        reel(cell).setSymbolToReels(symbols);
        if (Sprite* symbol = shownSymbol(cell)) dress({cell, *symbol, symbols[1], nullptr});
    }
}

void HoldSpinGame::onClosed() {
    ScriptedGame::onClosed();
    _beam = nullptr;
}

void HoldSpinGame::onDisposed() {
    _reels.clear();
    if (_board) _board->dispose();
    ScriptedGame::onDisposed();
}

void HoldSpinGame::onComplete() {
    double sum = 0;
    for (double value : _values) sum += std::max(value, 0.0);
    setScore(int(sum));
    ScriptedGame::onComplete();
}

// --- the board

int HoldSpinGame::cellOf(const Event& event) const {
    return int(std::ranges::find(_reels, event.target()) - _reels.begin());
}

Sprite* HoldSpinGame::shownSymbol(int cell) const {
    return dynamic_cast<Sprite*>(reel(cell).getSymbolInstance(2));
}

HoldSpinGame::Halt HoldSpinGame::halt(int turning, int) const { return {.after = 1 + 0.3 * turning}; }

Script HoldSpinGame::respin(HoldSpinPlan::Spin spin) {
    _coming = std::move(spin.coins);
    std::vector<int> symbols;
    for (int cell = 0; cell < reelCount(); ++cell) symbols.push_back(blank());
    for (const Coin& coin : _coming) symbols[size_t(coin.cell)] = symbolOf(coin);
    for (int cell : spin.extras) symbols[size_t(cell)] = extra();
    for (int cell = 0; cell < reelCount(); ++cell) {
        if (isHeld(cell)) continue;
        const Halt stop = halt(_turning++, cell);
        auto order = [this, cell, symbol = symbols[size_t(cell)], how = stop.how] {
            reel(cell).stop(std::array{symbol}, how);
        };
        reel(cell).play();
        if (stop.after > 0)
            shown.after(stop.after, order);
        else
            order();
    }
    while (_turning > 0) co_await nextFrame();
    for (const Coin& coin : _coming) _held[size_t(coin.cell)] = true;
}

void HoldSpinGame::reel_onChange(Event& event) {
    const int cell = cellOf(event);
    const Value& step = event.data();
    Ref<Sprite> symbol(dynamic_cast<Sprite*>(step["symbol"].handle<DisplayObject>()));
    if (!symbol || cell >= reelCount()) return;
    // the one symbol that it was told to stop on
    const bool isLanding = step.get<int>("stopOffset") == -1 && step.get<int>("stopIndex") == 0;
    auto coin = std::ranges::find(_coming, cell, &Coin::cell);
    dress({.index = cell,
           .symbol = *symbol,
           .id = step.get<int>("symbolId"),
           .coin = isLanding && coin != _coming.end() ? &*coin : nullptr});
}

void HoldSpinGame::reel_onComplete(Event& event) {
    const int cell = cellOf(event);
    if (cell >= reelCount()) return;
    reel_onRested(cell, reel(cell).getSymbolFromReels()[1]);
    --_turning;
}

double HoldSpinGame::decoy() const {
    const Value scores = _payouts["score"];
    return scores[int(NumberUtil::getRandIndexByWeight(_payouts["scoreProb"], Qel::random()))].number();
}

void HoldSpinGame::reel_onRested(int, int) { Qel::soundManager().play(SoundName::STOP); }

// --- the end

double HoldSpinGame::amount(double value) const { return result() ? value * double(result()->bet()) : 0; }

TextField* HoldSpinGame::totalText() const { return root()->child<TextField>("winText"); }

void HoldSpinGame::setTotal(double coins) {
    _total = coins;
    if (TextField* text = totalText()) text->setText(NumberUtil::toCurrency(std::round(coins), sign()));
}

Script HoldSpinGame::announceStart(int count) {
    co_await announce(make<FeatureGameStartingPopUp>("ui_bonus_starting", count, SNSId::BONUS));
}

Script HoldSpinGame::award(Prize prize) {
    setScore(score() + int(prize.value));
    shown.tween(total(), amount(score()), [this](double coins) { setTotal(coins); }, prize.count);
    co_await seconds(0.5);
    auto window = make<FeatureGameAutoClosePopUp>(prize.window, 5, amount(prize.value));
    window->setOnOpen([prize, window = window.get()] {
        Qel::soundManager().play(prize.sound);
        if (auto* title = window->find<DisplayObject>(prize.title)) title->setVisible(true);
    });
    co_await announce(window);
}

Script HoldSpinGame::collect(std::vector<Coin> coins,
                             std::function<void(SymbolAddScoreEffect&, double)> onCoin) {
    SymbolAddScoreEffect::Setup setup{.initScore = total(), .scoreText = Ref(totalText())};
    for (const Coin& coin : coins) {
        setScore(score() + int(coin.value));
        setup.scoreDataList.push_back(make<SymbolPointAndScoreData>(middleOf(coin.cell), amount(coin.value)));
    }
    Ref<Sprite> picture(dynamic_cast<Sprite*>(put("lightningEffect").get()));
    if (const TextField* text = totalText()) {
        const Rect place = text->bounds(root());
        setup.totalPoint = {place.x + place.width / 2, place.y + place.height / 2};
    }
    setup.effectObject = picture;
    auto isOver = std::make_shared<bool>(false);
    setup.onComplete = [isOver] { *isOver = true; };
    _beam = make<SymbolAddScoreEffect>(std::move(setup));
    if (onCoin) {
        shown.on(*_beam, SymbolAddScoreEffect::PLAY_EFFECT, [this, onCoin](Event& event) {
            onCoin(*_beam, event.data().handle<SymbolPointAndScoreData>()->score);
        });
    }
    _beam->play();
    while (!*isOver) co_await nextFrame();
    _total = amount(score());
    picture->dispose();
}

Point HoldSpinGame::middleOf(int cell) const {
    const DisplayObject* window = reel(cell).mask();
    const Point middle = window ? Point{window->width() / 2, window->height() / 2} : Point{};
    return root()->globalToLocal(reel(cell).localToGlobal(middle));
}

}
