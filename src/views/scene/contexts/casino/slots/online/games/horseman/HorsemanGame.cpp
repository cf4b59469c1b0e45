/*
 * Opens the list of heads for picking, adds up the numbers found under them, and pays their sum
 * times a prize. begin() fills the meter and offers the heads; reveal() shows a picked number and
 * starts count(), which raises the score in the background. showOthers() then fills the shelves of
 * the heads left over and lifts the group out of view. onComplete() reads the final score, so the
 * counts must have ended by then; the win is reported when the panel's share process completes, or
 * at once if there is no panel.
 */
#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "definition/SNSId.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

/// The player may pick one of five heads for each number of the server's list. The numbers multiply the meter's
/// prize.
class HorsemanGame : public PickGame {
public:
    HorsemanGame(std::string name, Value payouts, int index)
        : PickGame(std::move(name), std::move(payouts), index) {
        _transitions = kit::Transition::fadeIn(2);
    }

    void open(const Value& args) override {
        PickGame::open(args);
        auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
        if (machine && machine->isOpened()) Qel::contextManager().close(ContextName::SLOT_GAME);
    }

    // The callback is ignored. The heads are picked by themselves, and a check once a second
    // presses the close button. Until onComplete() sets the panel the check finds nothing, and it
    // waits further while the button is hidden or not touchable.
    void test(std::function<void()>) override {
        picks().playAlone(shown);
        shown.every(1, [this] {
            auto* close = _panel ? _panel->child<kit::Button>("closeButton") : nullptr;
            if (close && close->visible() && close->touchable()) close->trigger();
        });
    }

private:
    /// The meter's prize in coins. A test game has no meter, so it plays for the bet.
    double prize() const {
        const Value its = result()->quest()["bet"];
        return its.isNone() ? double(result()->bet()) : its.number();
    }
    static std::string coins(double value) { return NumberUtil::toCurrency(value, ""); }
    // Drops the six letters of "button" and keeps the rest, so "button3" leads to the sprite
    // "result3". The caller's object must therefore have a name that starts with "button".
    Ref<Sprite> shelf(const DisplayObject& button) const {
        return Ref(root()->child<Sprite>("result" + button.name().substr(6)));
    }
    bool hasSurprise() const override { return false; }

    Script begin() override {
        Ref<Sprite> group(root()->child<Sprite>("group"));
        Sprite* panel = root()->child<Sprite>("scoreContainer");
        panel->child<TextField>("scoreText")->setText(coins(prize()));
        panel->child<TextField>("multipleText")->setText("1");
        for (const auto& child : group->children()) {
            auto* button = dynamic_cast<kit::Button*>(child.get());
            if (!button) continue;
            button->setEnabled(true);
            button->setTouchable(true);
            shelf(*button)->setAlpha(0);
        }
        // showOthers() leaves the group at y -880, so it has to be put back before the heads
        // appear.
        group->setY(0);
        for (DisplayObject* part :
             {static_cast<DisplayObject*>(group.get()), static_cast<DisplayObject*>(panel)}) {
            part->setAlpha(0);
            shown.tween(part, {{"alpha", 1}}, {.seconds = 0.5});
        }
        shown.after(1.5, [this] { sound("start_head"); });
        // The fade above is not waited for, so the heads are offered while it still runs.
        offer(group, "button");
        co_return;
    }

    /// The player can pick the next head while this one still appears.
    Script reveal(Ref<DisplayObject> button, int value) override {
        sound("bonus_click");
        // A picked head stays in the group, so its touch is turned off to keep it from being
        // picked twice.
        button->setTouchable(false);
        show(*button, "revealed", value, hasArgs(), 1);
        // The count is started but not awaited; awaiting it would hold up the next pick by two and
        // a half seconds.
        shown.run(count(value));
        co_return;
    }

    // Puts the row's sprite on the head's shelf and fades the shelf in from nothing. The number is
    // written without decimals, so 3 becomes "X3". Picked heads and those left over both come
    // through here, with different rows and speeds.
    void show(const DisplayObject& button, const char* row, double value, bool hasSign, double seconds) {
        Ref<Sprite> place = shelf(button);
        Ref<Sprite> shownValue = put<Sprite>(row, place.get());
        shownValue->child<TextField>("text")->setText(fmt::format("X{:.0f}", value));
        shownValue->child("sign")->setVisible(hasSign);
        place->setAlpha(0);
        shown.tween(place.get(), {{"alpha", 1}}, {.seconds = seconds});
    }

    Script count(int value) {
        // The number takes a second to fade in, so the meter moves only once it can be read.
        co_await seconds(2);
        // The meter starts at "1" while the score starts at 0, so the first count begins at 1.
        // Picks of 3 and then 5 count from 1 to 3 and from 3 to 8.
        const int before = std::max(score(), 1);
        // The score is read and written after the wait with no pause in between, so counts that
        // overlap do not lose a number.
        setScore(score() + value);
        Ref<TextField> text(root()->child<Sprite>("scoreContainer")->child<TextField>("multipleText"));
        co_await tween(before, score(), [text](double now) { text->setText(fmt::format("{:.0f}", now)); },
                       {.seconds = 0.5});
    }

    Script showOthers() override {
        Ref<Sprite> group(field());
        std::vector<Ref<DisplayObject>> others = offered();
        // With two of the five heads left, three were picked.
        const int picked = 5 - int(others.size());
        for (const auto& child : group->children()) {
            if (auto* button = dynamic_cast<kit::Button*>(child.get())) button->setEnabled(false);
        }
        // Longer than the 2.5 seconds that count() takes, so the meter has settled after the last
        // pick.
        co_await seconds(3);
        for (const auto& other : others) {
            const auto list = Qel::conn().spinService().getBonusArgs(3);
            // The first number of the list is shown, and the sign only if the list is longer than
            // the number of picks: after two picks, a list of three shows it. With an empty list
            // the shelf stays bare.
            if (!list.empty()) show(*other, "decoy", list[0], int(list.size()) > picked, 0.5);
        }
        co_await seconds(2);
        for (const auto& child : group->children()) {
            // The name is checked first because shelf() cuts off six letters without looking at
            // them.
            if (child->name().starts_with("button"))
                shown.tween(shelf(*child).get(), {{"alpha", 0}}, {.seconds = 0.5});
        }
        co_await seconds(1);
        sound("end_head");
        co_await tween(group, {{"y", -880}}, {.seconds = 1, .ease = ease::inOutBack});
    }

    /// Shows a result panel of the game's own.
    void onComplete() override {
        if (!result()) return;
        // A score of 8 and a prize of 1000 coins give 8000. The result gets the win before the
        // completion event is sent.
        const double win = score() * prize();
        result()->setWin(win);
        for (const char* part : {"group", "scoreContainer"})
            shown.tween(root()->child(part), {{"alpha", 0}}, {.seconds = 0.5});
        sound("end_bonus_smoke");
        _panel =
            Ref<Sprite>(dynamic_cast<Sprite*>(Qel::uiManager()->createInstance("ui_horseman_score").get()));
        // The cast also gives null for an object that is not a sprite. Without a panel there is no
        // button to end the game, so the win is reported here.
        if (!_panel) return dispatchBonusCompleteEvent(win);
        _panel->setName("uiScore");
        root()->add(_panel);
        keep(_panel);
        _panel->child<TextField>("scoreText")->setText(fmt::format("X{}", score()));
        _panel->child<TextField>("prizeText")->setText(coins(prize()));
        _panel->child<TextField>("winText")->setText(coins(win));
        Qel::uiManager()->startActionBuilder(*_panel);
        startActions(_panel.get());
        // The one extra job is finished by the timer below. The completion callback holds a
        // reference to the game, which keeps it alive until the win has been reported.
        Ref<IProcess> share = Qel::externalAPI().createSnsShare(
            {.snsId = SNSId::BONUS,
             .winString = NumberUtil::toCurrency(win),
             .shareButton = _panel->child("shareButton"),
             .collectButton = _panel->child("closeButton"),
             .onComplete = [self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); },
             .extraJobs = 1});
        // show the buttons a second after the panel
        shown.after(1, [share] { share->finishPrepareJob(); });
    }

    void onClosed() override {
        _panel = {};
        PickGame::onClosed();
    }

    Ref<Sprite> _panel;
};

// The class is defined in this source file alone, so its factory has to be instantiated here for
// other files to link to it.
template Ref<Object> makeTheme<HorsemanGame>(const Value&);

}
