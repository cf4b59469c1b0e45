/*
 * Dresses the slot machine with jackpot amounts, a moving background and lucky spin sounds, and
 * shows a jackpot popup before the usual win display. onOpened() sets up the machine's view and
 * the sound listeners, and onShowWin() decides from the result whether the popup comes first. The
 * popup picks its figure, sound, font and colour from one table by the level it is given.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Scope.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/display/SkeletonSprite.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

/// A popup in which the giant holds up the win for five seconds.
class JackAndTheBeanstalkJackpotPopup : public FeatureGameAutoClosePopUp {
public:
    // A level outside the table is moved to the nearest end: -1 gives minor and 3 gives grand.
    JackAndTheBeanstalkJackpotPopup(int jpIndex, double win)
        : FeatureGameAutoClosePopUp("ui_jackpot", 5, win), _level(LEVELS[std::clamp(jpIndex, 0, 2)]),
          _win(win) {
        useMask = false;
    }

protected:
    void onOpen() override {
        FeatureGameAutoClosePopUp::onOpen();
        Qel::soundManager().play(_level.sound);
        if (auto figure = Qel::uiManager()->createInstance<SkeletonSprite>("ui_slot", std::string(_level.name) +
                                                                                          "_jackpot")) {
            // The figure goes just above the lowest child, or to the bottom if the root is still
            // empty.
            root()->insert(std::min<size_t>(1, root()->childCount()), figure);
            figure->playDefaultAnimation(false);
        }
        if (auto* text = find<TextField>("jackpotText")) text->setText(NumberUtil::toCurrency(_win, ""));
        // Either text may be absent from the layout. The ones found take the level's font and
        // colour and fade in after 0.3 seconds.
        for (const char* name : {"jackpotText", "closeTimeText"}) {
            auto* text = find<TextField>(name);
            if (!text) continue;
            TextFormat format = text->format();
            format.font = _level.font;
            format.color = _level.color;
            text->setFormat(format);
            text->setAlpha(0);
            shown.tween(text, {{"alpha", 1}}, {.seconds = 0.3, .delay = 0.3});
        }
    }

private:
    struct Level {
        const char *name, *font;
        Color color;
        const char* sound;
    };
    static constexpr Level LEVELS[] = {
        {"minor", "beans_font2", 0x90E9CD, "jack_and_the_beanstalk_jackpot_prize"},
        {"major", "beans_font", 0xFFFFFF, "jack_and_the_beanstalk_jackpot_prize"},
        {"grand", "beans_font3", 0xFFFFFF, "jack_and_the_beanstalk_grand_prize"}};
    // Refers into the static table, which outlives the popup.
    const Level& _level;
    double _win;
};

/// Five, seven or nine golden eggs anywhere on the reels win a jackpot.
class JackAndTheBeanstalkEffect : public ThemeEffect {
    // Takes every second entry of the row, in step with the egg counts 5, 7 and 9 that onOpened()
    // writes.
    std::vector<Prize> prizes() const override {
        const Value pays = Qel::helperSetting().payouts()[8];
        return {
            {"minorText", pays[0].number()}, {"majorText", pays[2].number()}, {"grandText", pays[4].number()}};
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        write("minorCountText", "5");
        write("majorCountText", "7");
        write("grandCountText", "9");
        // The background is created once; opening the effect again finds it set and adds no second
        // one. It goes to index 0, below the machine's other parts.
        if (SlotGame* machine = slotGame(); machine && !_beanstalk) {
            _beanstalk = Qel::uiManager()->createInstance<SkeletonSprite>("ui_slot", "background_effect");
            if (_beanstalk) {
                machine->root()->insert(0, _beanstalk);
                _beanstalk->playDefaultAnimation();
            }
        }
        // The lambda copies the sound's name, as the loop variable is gone by the time an event
        // arrives.
        for (auto [event, sound] :
             {std::pair(SlotEvent::LUCKY_SPIN_START_UI_OPEN, "jack_and_the_beanstalk_scatter_popup"),
              {SlotEvent::ENTER_LUCKY_SPIN, "jack_and_the_beanstalk_scatter_bg"},
              {SlotEvent::END_LUCKY_SPIN, "jack_and_the_beanstalk_bg"}})
            shown.on(Qel::eventBus(), event, [sound = sound](Event&) { Qel::soundManager().play(sound); });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const SpinResult::Wins wins = result->findBingosByType(BingoData::TYPE_TABLE);
        // The popup is for a table win only when the result has no win of the jackpot type.
        if (!wins.empty() && result->findBingosByType(BingoData::TYPE_JP).empty()) {
            co_await celebrate(
                result, {make<JackAndTheBeanstalkJackpotPopup>((wins[0]->count() - 5) / 2,
                                                               double(wins[0]->payout * result->bet()))});
        }
        // Runs with or without a popup, and after a popup only once it has finished.
        co_await playAll(result);
    }

    Ref<SkeletonSprite> _beanstalk;
};

template Ref<Object> makeTheme<JackAndTheBeanstalkEffect>(const Value&);

}
