/*
 * Shows the wins of a slot theme in which full lines pay a prize, and changes its scenery for
 * lucky spins. onShowWin takes one of two paths: without a full line playAll shows the result,
 * otherwise one popup for each full line goes to celebrate. The popup derives its sound, its
 * layout group and the place for its picture from one mapping of the winning symbol's id.
 */
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "definition/MachineNames.h"
#include "events/SlotEvent.h"
#include "orvo/scene/Assets.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

#include <algorithm>

namespace dunmire {

/// A popup for a prize, with the symbol that has won it.
class PyramidPrizePopup : public PrizePopUp {
public:
    PyramidPrizePopup(int symbolId, double win)
        : PrizePopUp({.table = "ui_bonus",
                      .win = win,
                      .sound = std::string("pyramid_grave_") + prize(symbolId),
                      .group = prize(symbolId),
                      .snsId = SNSId::BIG_WIN}),
          _symbolId(symbolId) {}

protected:
    void onCreate() override {
        auto* group = find<Sprite>(prize(_symbolId));
        // Without this group or its symbol place in the layout, the popup simply has no picture.
        auto* place = group ? group->child<Sprite>("symbol") : nullptr;
        if (!place) return;
        auto picture = make<Image>(Assets::getTexture(names::symbolPicture(_symbolId)));
        picture->setScale(0.6f);
        place->add(picture);
    }

private:
    // Ids up to 4 are minor, 5 and 6 major, higher ones mega, so id 6 plays pyramid_grave_major.
    // It must stay static, because the constructor calls it before _symbolId is set.
    static const char* prize(int symbolId) { return symbolId < 5 ? "minor" : symbolId < 7 ? "major" : "mega"; }
    int _symbolId;
};

/// A line of five equal symbols opens a grave with a prize.
class PyramidGraveEffect : public ThemeEffect {
    std::vector<Prize> prizes() const override {
        const Value values = Qel::helperSetting().bonusPayout();
        std::vector<Prize> prizes;
        // Payouts count from 0 but text fields from 1: values[0] goes to prizeText1.
        for (size_t i = 0; i < values.size(); ++i)
            prizes.push_back({fmt::format("prizeText{}", i + 1), values[i].number()});
        return prizes;
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            if (DisplayObject* tomb = inScenery("background_freespin")) tomb->setVisible(true);
            if (DisplayObject* desert = inScenery("slot_background"))
                shown.tween(desert, {{"alpha", 0}}, {.seconds = 1});
            for (const char* line : {"leftLine", "rightLine"}) appear(onScreen(line));
        });
        shown.on(Qel::eventBus(), SlotEvent::END_LUCKY_SPIN, [this](Event&) {
            appear(inScenery("slot_background"));
            // The tomb stays for another second while the desert comes back in front of the scene,
            // so that the change has no gap.
            shown.after(1, [this] {
                if (DisplayObject* tomb = inScenery("background_freespin")) tomb->setVisible(false);
            });
            for (const char* line : {"leftLine", "rightLine"}) vanish(onScreen(line));
        });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const SpinResult::Wins wins = fullLines(*result);
        if (wins.empty()) co_return co_await playAll(result);
        std::vector<Ref<PopUpCommand>> windows;
        for (const auto& win : wins)
            windows.push_back(make<PyramidPrizePopup>(win->winId, double(win->payout * result->bet())));
        co_await celebrate(result, std::move(windows));
    }
};

template Ref<Object> makeTheme<PyramidGraveEffect>(const Value&);

}
