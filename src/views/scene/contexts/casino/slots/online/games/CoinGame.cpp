/*
 * Keeps the numbers of a coin bonus in _values, shows their running sum in coins, and settles the
 * score from the list at the end. onOpened() fills the list and resets the total before the base
 * class goes on. During the show, award() and collect() raise the score in bets and bring the
 * total to amount(score()). onComplete() then replaces that score by the sum of the list, so a
 * coin that was shown twice or not at all doesn't change the pay.
 */
#include "views/scene/contexts/casino/slots/online/games/CoinGame.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

void CoinGame::onOpened() {
    _values.clear();
    for (const Value& value : args().items()) _values.push_back(value.number());
    if (result() && result()->isTest()) rehearse(_values);
    setTotal(0);
    ScriptedGame::onOpened();
}

void CoinGame::onClosed() {
    ScriptedGame::onClosed();
    _beam = nullptr;
}

void CoinGame::onComplete() {
    double sum = 0;
    // Negative numbers count as 0, and int() cuts off a fraction: {5, -1, 2.5} adds up to 7.5 and
    // gives a score of 7.
    for (double value : _values) sum += std::max(value, 0.0);
    setScore(int(sum));
    ScriptedGame::onComplete();
}

double CoinGame::decoy() const {
    const Value scores = _payouts["score"];
    // The index drawn with the weights of "scoreProb" picks the entry of "score", so the two lists
    // must run in parallel.
    return scores[int(NumberUtil::getRandIndexByWeight(_payouts["scoreProb"], Qel::random()))].number();
}

double CoinGame::amount(double value) const { return result() ? value * double(result()->bet()) : 0; }

TextField* CoinGame::totalText() const { return find<TextField>("winText"); }

void CoinGame::setTotal(double coins) {
    _total = coins;
    if (TextField* text = totalText()) text->setText(NumberUtil::toCurrency(std::round(coins), sign()));
}

Script CoinGame::award(Prize prize) {
    setScore(score() + int(prize.value));
    shown.tween(total(), amount(score()), [this](double coins) { setTotal(coins); }, prize.count);
    co_await seconds(0.5);
    auto window = make<FeatureGameAutoClosePopUp>(prize.window, 5, amount(prize.value));
    // The popup keeps this function, so it captures a plain pointer; a Ref would make the popup
    // own itself.
    window->setOnOpen([prize, window = window.get()] {
        Qel::soundManager().play(prize.sound);
        if (auto* title = window->find<DisplayObject>(prize.title)) title->setVisible(true);
    });
    co_await announce(window);
}

Script CoinGame::collect(std::vector<Lying> coins, std::function<void(SymbolAddScoreEffect&, double)> onCoin) {
    SymbolAddScoreEffect::Setup setup{.initScore = total(), .scoreText = Ref(totalText())};
    for (const Lying& coin : coins) {
        setScore(score() + int(coin.value));
        setup.scoreDataList.push_back(make<SymbolPointAndScoreData>(coin.middle, amount(coin.value)));
    }
    Ref<Sprite> picture = stage("ui_slot", "lightningEffect");
    if (const TextField* text = totalText()) {
        const Rect place = text->bounds(root());
        setup.totalPoint = {place.x + place.width / 2, place.y + place.height / 2};
    }
    setup.effectObject = picture;
    // The flag lives on the heap, because the effect's callback can outlive the frame of this
    // script.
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

}
