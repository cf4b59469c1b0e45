/*
 * Runs a coin-picking bonus round. On opening it writes the four jackpot amounts, hides the coins'
 * faces and the meters, and starts play(). play() works out the winner from the value in args()
 * and walks through the list from revealed(); for each entry it waits for a pick, shows the symbol
 * with turn() and fills one place of a meter with count(). showWin() then sets the score and the
 * win before it opens the share window, whose completion leads to onComplete().
 */
#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "definition/SNSId.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

/// Fifteen coins lie face down, and the first jackpot that is found three times is won. The symbols come from a
/// list that is made in advance, so the server's jackpot wins whichever coins the player turns.
class OldCastleGame : public BonusGame {
    using BonusGame::BonusGame;
    // The index is shared with the "scores" and "symbolCountPron" payouts, and the names are parts
    // of child names such as "miniText", "prize_mini" and "symbol_mini", so neither order nor
    // spelling can change alone.
    static constexpr const char* JACKPOT_NAME[] = {"mini", "minor", "major", "grand"};

    void test(std::function<void()> onComplete) override {
        picks().playAlone(shown);
        // The prize group stays hidden until showWin(), so the repeated check does nothing while
        // coins are still being turned.
        shown.every(1, [this] {
            DisplayObject* collect = group("prize")->child("collectButton");
            if (group("prize")->visible() && collect && collect->visible())
                collect->dispatch(SceneEvent::TRIGGERED);
        });
        // Called at once; it does not wait for the round to finish.
        if (onComplete) onComplete();
    }

    double jackpot(int index) const { return _payouts["scores"][index].number(); }
    Sprite* group(const char* name) const { return root()->child<Sprite>(name); }

    void onOpened() override {
        BonusGame::onOpened();
        const double bet = double(result()->bet());
        Sprite* prize = group("prize");
        prize->setVisible(false);
        for (int i = 0; i < 4; ++i) {
            const std::string name = JACKPOT_NAME[i];
            if (auto* text = root()->child<TextField>(name + "Text"))
                text->setText(NumberUtil::toCurrency(bet * jackpot(i)));
            // All four prizes are hidden here because showWin() reveals just the winner's parts.
            for (const std::string& part : {"prize_" + name, name + "Text"}) {
                if (DisplayObject* object = prize->child(part)) object->setVisible(false);
            }
            // count() looks for the first hidden coin, so each meter has to start with all its
            // coins hidden.
            for (const auto& coin : group("coins_top")->child<Sprite>(name)->children())
                coin->setVisible(false);
        }
        for (const auto& coin : group("coins")->children()) {
            for (const auto& part : static_cast<Sprite&>(*coin).children())
                part->setVisible(part->name() == "button");
        }
        shown.run(play());
    }

    void onClosed() override {
        // The list is emptied before its effects are disposed of, so a second close finds nothing
        // left to dispose of.
        BonusGame::onClosed();
        for (const auto& effect : std::exchange(_effects, {})) effect->dispose();
    }

    /// The symbols in the order in which they are found. The last one is the winner's third.
    std::vector<int> revealed(int winner) const {
        std::vector<int> list;
        for (int i = 0; i < 4; ++i) {
            const Value weights = _payouts["symbolCountPron"][i];
            // The drawn index is itself the number of coins. With three weights, a losing jackpot
            // gets 0, 1 or 2 coins, while the winner gets 2 here and its third from the push_back
            // below.
            const size_t count =
                i == winner ? weights.size() - 1 : NumberUtil::getRandIndexByWeight(weights, Qel::random());
            list.insert(list.end(), count, i);
        }
        // The shuffle has to come before the winner's last coin is added, or that coin could turn
        // up early and leave picks after the win.
        list = ArrayUtil::shuffle(std::move(list), Qel::random());
        list.push_back(winner);
        return list;
    }

    Script play() {
        const double value = args()[0].number();
        int winner = 0; // a value that is no jackpot counts as the largest one below it
        // The last jackpot that is not above the value wins, which needs the scores in ascending
        // order. With scores 10, 20, 50 and 100, a value of 60 gives index 2; a value below 10
        // leaves index 0.
        for (int i = 0; i < 4; ++i) {
            if (jackpot(i) <= value) winner = i;
        }
        std::vector<Ref<DisplayObject>> coins;
        for (const auto& coin : group("coins")->children())
            coins.push_back(Ref(static_cast<Sprite&>(*coin).child("button")));
        for (int index : revealed(winner)) {
            Ref<DisplayObject> button = co_await picks().among(coins);
            // An opened coin must leave the choice, otherwise it could be picked again and use up
            // another entry of the list.
            std::erase(coins, button);
            Qel::soundManager().play("old_castle_bonus_touch");
            button->setVisible(false);
            turn(*button->parent(), JACKPOT_NAME[index]);
            count(*group("coins_top")->child<Sprite>(JACKPOT_NAME[index]));
        }
        // This covers the last meter coin, whose fade in count() ends after 0.7 + 0.3 = 1 second.
        co_await seconds(1);
        showWin(winner, value);
    }

    void turn(Sprite& coin, const std::string& name) {
        auto effect = Qel::uiManager()->createInstance<Clip>("ui_slot", "bonus_symbol_effect");
        effect->setTouchable(false);
        effect->setScale(effect->scale() * 1.2f);
        // Index 0 puts the effect behind the coin's other children, so the symbol stays in front
        // of it.
        coin.insert(0, effect);
        _effects.push_back(effect);
        shown.tween(0, 12, [effect](double frame) { effect->setCurrentFrame(int(frame)); }, {.seconds = 0.6});
        if (DisplayObject* symbol = coin.child("symbol_" + name)) {
            // The width is taken from scaleY because scaleX is about to become 0; this relies on
            // the symbol having equal scales. It unfolds from 0.3 to 0.6 seconds and so ends
            // together with the effect.
            const float width = symbol->scaleY();
            symbol->setVisible(true);
            symbol->setScaleX(0);
            shown.tween(symbol, {{"scaleX", width}}, {.seconds = 0.3, .delay = 0.3});
        }
        Qel::soundManager().play("old_castle_bonus_open");
    }

    void count(Sprite& meter) {
        for (const auto& coin : meter.children()) {
            if (coin->visible()) continue;
            // The coin becomes visible at once, though transparent, so that another pick during
            // the delay moves on to the next coin. If the meter is full, nothing happens.
            coin->setVisible(true);
            coin->setAlpha(0);
            shown.tween(coin.get(), {{"alpha", 1}}, {.seconds = 0.3, .delay = 0.7});
            return;
        }
    }

    void showWin(int winner, double value) {
        // Indexes 2 and 3, major and grand, get the big sound.
        Qel::soundManager().play(winner > 1 ? "old_castle_bonus_prize_big" : "old_castle_bonus_prize_small");
        setScore(int(value));
        // The win has to be set before the next line reads it back for the text.
        result()->setWin(value * double(result()->bet()));
        const std::string name = JACKPOT_NAME[winner], coins = NumberUtil::toCurrency(result()->win());
        Sprite* prize = group("prize");
        prize->setVisible(true);
        startActions(prize);
        if (auto* text = prize->child<TextField>(name + "Text")) text->setText(coins);
        for (const std::string& part : {std::string("frame_score"), "prize_" + name, name + "Text"}) {
            DisplayObject* object = prize->child(part);
            if (!object) continue;
            object->setVisible(true);
            object->setAlpha(0);
            shown.tween(object, {{"alpha", 1}}, {.seconds = 0.5});
        }
        // The callback holds a reference to the game, which keeps it alive until the share window
        // completes.
        Qel::externalAPI().createSnsShare({.snsId = SNSId::BONUS,
                                           .winString = coins,
                                           .shareButton = prize->child("shareButton"),
                                           .collectButton = prize->child("collectButton"),
                                           .onComplete = [self = Ref(this)] { self->onComplete(); }});
    }

    void onComplete() override {
        // Without a result there is no win to report, and no event is sent.
        if (result()) dispatchBonusCompleteEvent(result()->win());
    }

    std::vector<Ref<DisplayObject>> _effects;
};

// The class is defined in this source file, so makeTheme is instantiated for it here.
template Ref<Object> makeTheme<OldCastleGame>(const Value&);

}
