#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/online/games/WheelPlan.h"

namespace dunmire {

/// A popup with a ring of lights. One light runs around it until it stops at the outcome.
class SeaMonsterScatterPopup : public PopUpCommand {
public:
    static constexpr int LIGHTS = 12;
    SeaMonsterScatterPopup(int from, int to) : PopUpCommand("ui_scatter"), _light(from), _last(to) {
        useMask = true;
    }

protected:
    void onOpen() override {
        PopUpCommand::onOpen();
        shown.run(play());
    }

private:
    DisplayObject& light() { return part(fmt::format("scatter_light{}", _light)); }

    Script play() {
        for (int i = 1; i <= LIGHTS; ++i) part(fmt::format("scatter_light{}", i)).setAlpha(i == _light);
        DisplayObject& button = part("startButton");
        if (button.parent()) co_await event(button, SceneEvent::TRIGGERED);
        Qel::soundManager().play("bonus_start");
        button.setTouchable(false);
        co_await tween(Ref(&button), {{"alpha", 0}}, {.seconds = 0.5});
        for (double time : WheelPlan::toOutcome((_last - _light + LIGHTS) % LIGHTS, Qel::random())) {
            shown.tween(&light(), {{"alpha", 0}}, {.seconds = 0.15});
            _light = _light % LIGHTS + 1;
            Qel::soundManager().play("sea_monster_freespin_wheel");
            co_await tween(Ref(&light()), {{"alpha", 1}}, {.seconds = time});
        }
        co_await seconds(2);
        complete();
    }

    int _light;
    const int _last;
};

/// Scatters turn a wheel that says which reels are wild during the free spins.
class SeaMonsterEffect : public ThemeEffect {
    void onCreated() override {
        ThemeEffect::onCreated();
        _light = int(Qel::random().range(1, SeaMonsterScatterPopup::LIGHTS));
    }
    /// If the player comes back to free spins of an earlier visit, shows their wild reels, as soon as the reels
    /// have their places.
    void open(const Value& args) override {
        ThemeEffect::open(args);
        const int outcome = int(args["data"].get<double>("scatterBonus"));
        if (outcome > 0) alive.after(0.5, [this, outcome] { showWildReels(outcome); });
    }
    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN,
                 [](Event&) { Qel::soundManager().play("sea_monster_enter_freespin"); });
        shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            for (const auto& wild : added()) vanish(wild.get());
            alive.after(1, [this] { removeAll(); });
        });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const int outcome = result->getScatterBingo() ? int(result->args2().number()) : 0;
        const Value order = Qel::helperSetting().scatterBonus()["wheelOrder"];
        int light = 0;
        for (int i = 0; i < int(order.size()) && !light; ++i) {
            if (order[i].number() == outcome) light = i + 1;
        }
        // the wheel has no light for this outcome, so it doesn't turn
        if (!light) co_return co_await playAll(result);
        co_await playEffect(result, BingoData::TYPE_SCATTER);
        auto wheel = make<SeaMonsterScatterPopup>(std::exchange(_light, light), light);
        Done turned;
        wheel->setOnComplete(turned);
        Qel::popupManager().push(wheel);
        co_await turned;
        showWildReels(outcome);
        co_await seconds(2);
    }

    void showWildReels(int outcome) {
        const Value reels = Qel::helperSetting().scatterBonus()["wild"][outcome - 1];
        for (int reel = 0; reel < int(reels.size()); ++reel) {
            if (reels[reel].number() == 0) continue;
            if (Ref<DisplayObject> wild = hold(reel, "wildReel")) appear(wild.get());
        }
    }

    int _light = 1; ///< light at which the wheel has stopped, from 1
};

template Ref<Object> makeTheme<SeaMonsterEffect>(const Value&);

}
