/*
 * Runs a bonus of three picking stages whose results are fixed by the argument list before the
 * first pick. The first number becomes the wild reels; the count of the others is the result of
 * stage one, their values are handed out in stage two, and stage three shows the wild number. Each
 * stage lives in _stage from climb() to leave(), while the tree moves behind it. At the end the
 * sum of the spins and a callback that fills reels with wilds go on to the free spins.
 */
#include "Qel.h"
#include "base/Random.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "kit/controls/Button.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Particles.h"
#include "scene/Text.h"
#include "simulation/BonusDraw.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

namespace dunmire {

/// The player climbs a Christmas tree: a gift tells how many baubles may be taken, each bauble holds free
/// spins, and a bell tells how many reels are wild in them.
class ChristmasGame2 : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void test(std::function<void()>) override { picks().playAlone(shown); }

private:
    using Things = std::vector<Ref<DisplayObject>>;
    static constexpr int REELS = 5;

    /// The digit at the end of a button's name, or 0.
    static int numberOf(const DisplayObject& button) {
        // Only one character is read: a name that ends in 3 gives 3, while an empty name or one
        // that ends in a letter gives 0.
        const char last = button.name().empty() ? '0' : button.name().back();
        return last >= '0' && last <= '9' ? last - '0' : 0;
    }
    // Takes direct children of the stage only. A button needs a final digit from 1 to 9, because
    // pickOne() uses it to find the result part that belongs to the button.
    Things buttons() const {
        Things found;
        for (const auto& child : _stage->children()) {
            if (dynamic_cast<kit::Button*>(child.get()) && numberOf(*child) > 0) found.push_back(child);
        }
        return found;
    }
    /// The list without the value that was won, for what was not picked.
    static Value others(const Value& all, int won) {
        Value left = all.clone();
        for (size_t i = 0; i < left.size(); ++i) {
            // Only the first match goes, so duplicates of the won value stay. Without a match the
            // last entry goes, which keeps the length the same in both cases: {3, 5, 8} becomes
            // {3, 8} if 5 was won and {3, 5} if 4 was won.
            if (left[int(i)].integer() != won && i + 1 < left.size()) continue;
            left.removeAt(i);
            break;
        }
        return left;
    }

    void setFreeSpins(int count) {
        _freeSpins = count;
        write("freespin/text", std::to_string(count));
    }

    void raiseMist() {
        auto mist = Qel::uiManager()->createInstance<ParticleSystem>("ui_slot", "mist_particle");
        if (!mist) return;
        // Touches have to pass through the mist to the things that can be picked.
        mist->setTouchable(false);
        root()->add(mist);
        keep(mist);
        mist->start();
        shown.animate(*mist);
    }

    // The first stage sets the tree at its height at once and fades in. Later stages let the tree
    // glide for 3 seconds before they appear, and play() waits for all of this before it accepts a
    // pick.
    Script climb(int stage, double height) {
        _stage = this->stage(fmt::format("ui_bonus{}", stage));
        _stage->setAlpha(0);
        if (stage == 1) {
            part("bonustree").setY(float(height));
            co_await tween(_stage, {{"alpha", 1}}, {.seconds = 1});
        } else {
            co_await tween(&part("bonustree"), {{"y", height}}, {.seconds = 3, .ease = ease::out});
            co_await tween(_stage, {{"alpha", 1}}, {.seconds = 0.7});
        }
    }
    Script leave() {
        co_await seconds(2);
        co_await tween(_stage, {{"alpha", 0}}, {.seconds = 1});
        // The member is emptied before the stage is disposed, so _stage never refers to a disposed
        // one.
        std::exchange(_stage, {})->dispose();
    }

    /// The list's first number is the number of wild reels, the others are free spins.
    void open(const Value& args) override {
        ScriptedGame::open(args);
        _freeSpins = 0;
        // This has to happen before play(), which takes every number still in the list for free
        // spins. With {2, 5, 10, 8}, _wilds is 2 and three numbers are left, so three baubles may
        // be taken.
        _wilds = hasArgs() ? int(nextArg()) : 0;
    }

    Script play() override {
        if (!hasArgs()) co_return; // no free spins
        setFreeSpins(0);
        part("freespin").setVisible(false);
        raiseMist();

        co_await climb(1, -980);
        co_await pickOne("click_gift", _payouts["pickCount"], int(args().size()),
                         [](Sprite& result, int count) {
                             if (auto* text = result.child<TextField>("picksText"))
                                 text->setText(std::to_string(count));
                         });
        co_await climb(2, -540);
        co_await pickBaubles();
        co_await climb(3, -30);
        co_await pickOne("click_bell", _payouts["wildReels"], _wilds, [](Sprite& result, int count) {
            if (DisplayObject* item = result.child(fmt::format("item{}", count))) item->setVisible(true);
        });
        sound("wild_result");
        Ref<Sprite> board = stage("ui_board");
        if (auto* text = board->child<TextField>("winText")) text->setText(std::to_string(_freeSpins));
        // Matches onComplete(), which fills the reels from the right: two wild reels are the
        // fourth and the fifth.
        if (auto* text = board->child<TextField>("reelText"))
            text->setText(_wilds == 1 ? "5" : _wilds == 2 ? "4,5" : _wilds == 3 ? "3,4,5" : "");
        co_await picks().among({Ref(board->child("startButton"))});
    }

    /// The player picks one thing. It shows what the server has sent, the others show the other values of the
    /// list.
    Script pickOne(std::string click, Value all, int won, std::function<void(Sprite&, int)> show) {
        const Things things = buttons();
        Ref<DisplayObject> picked = co_await picks().among(things);
        sound(click);
        const Value left = others(all, won);
        int next = 0;
        auto reveal = [this, show](const DisplayObject& thing, int value, float alpha) {
            auto* result = _stage->child<Sprite>(fmt::format("result{}", numberOf(thing)));
            if (!result) return;
            show(*result, value);
            result->setVisible(true);
            result->setAlpha(alpha);
        };
        // Without a pick nothing is shown in full, and the loop below treats all the things as not
        // picked.
        if (picked) reveal(*picked, won, 1);
        co_await seconds(1);
        for (const auto& thing : things) {
            // Values are given out in the order of the list. Once they run out, the remaining
            // things show nothing.
            if (thing != picked && next < int(left.size())) reveal(*thing, int(left[next++].integer()), 0.5f);
        }
        co_await leave();
    }

    Script pickBaubles() {
        part("freespin").setVisible(true);
        part("freespin").setAlpha(0);
        fade("freespin", 1, 1);
        Things left = buttons();
        auto* count = _stage->child<TextField>("pickText");
        if (count) count->setText(std::to_string(args().size()));
        while (hasArgs()) {
            Ref<DisplayObject> picked = co_await picks().among(left);
            if (!picked) break;
            // A taken bauble cannot be picked again, and it gets no random number at the end.
            std::erase(left, picked);
            sound("click_ball");
            // The pick only decides which bauble shows the number; the number itself is the next
            // one in the list.
            const int value = int(nextArg());
            if (count) count->setText(std::to_string(args().size()));
            setFreeSpins(_freeSpins + value);
            label(*picked, value);
        }
        while (hasArgs()) setFreeSpins(_freeSpins + int(nextArg())); // more numbers than baubles
        co_await seconds(1);
        for (const auto& bauble : left) {
            // The payout is a list of lists: first one of the lists is drawn, then one number from
            // it. These numbers are only for show and do not change _freeSpins.
            const Value lists = _payouts["freespins"];
            const Value list = lists[int(Qel::random().index(lists.size()))];
            // Has to come before label(), which copies the bauble's alpha to the text.
            bauble->setAlpha(0.5f);
            label(*bauble, int(list[int(Qel::random().index(list.size()))].integer()));
        }
        co_await leave();
    }
    void label(DisplayObject& bauble, int value) {
        Ref<TextField> text = Qel::uiManager()->createInstance<TextField>("ui_bonus", "scoreText");
        text->setText(std::to_string(value));
        // The bounds are taken in the stage's coordinates because the text becomes a child of the
        // stage. A bauble at x = 100 that is 60 wide puts a text 20 wide at 120.
        const Rect place = bauble.bounds(_stage.get());
        text->setPosition(place.x + (place.width - text->width()) / 2,
                          place.y + (place.height - text->height()) / 2);
        text->setTouchable(false);
        text->setAlpha(bauble.alpha());
        _stage->add(text);
    }

    /// If an error has ended the show, counts the free spins of the whole list.
    void settle(bool isWhole) override {
        // After a whole show the fields already hold the totals. Otherwise both are worked out
        // from the result, whose list still begins with the wild number: {2, 5, 10, 8} sums to 25,
        // and 25 - 2 leaves 23 free spins.
        if (isWhole) return;
        const Value all = result() ? result()->bonus() : Value();
        _wilds = int(all[0].integer());
        _freeSpins = int(ArrayUtil::sum(all)) - _wilds;
    }
    void onComplete() override {
        goOnWithFreeSpins({.count = _freeSpins, .prepare = [wilds = _wilds](SlotGame& machine) {
                               std::vector<Value> strips(REELS);
                               const Value wild =
                                   Value::list(std::vector<Value>(10, machine.setting().payTable().wildId()));
                               // Fills from the last reel to the left: two wilds set strips[4] and
                               // strips[3], and the other entries stay empty. The limit keeps the
                               // index from going below 0.
                               for (int i = 0; i < std::min(wilds, REELS); ++i)
                                   strips[size_t(REELS - 1 - i)] = wild;
                               machine.reelsContext()->setReelSymbol(Value::list(strips));
                           }});
    }

    Ref<Sprite> _stage;
    int _freeSpins = 0, _wilds = 0;
};

template Ref<Object> makeTheme<ChristmasGame2>(const Value&);

}
