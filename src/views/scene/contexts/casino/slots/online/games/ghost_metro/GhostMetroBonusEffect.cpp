/*
 * Follows a spin from its result to the bonus game and lights the reels on the way.
 * bus_onSpinResult counts in _chain how many columns from the left hold their part of the picture.
 * bus_onReelStopped compares the stopping reel with that count, and onShowWin uses it to choose
 * between the usual show and announce. The lights are children of the root and are found again by
 * name through light(). showTrain keeps a train in the foreground and one in the background and
 * swaps both when the bonus game starts.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/contexts/casino/slots/online/games/ghost_metro/shimmer.h"
#include "views/scene/display/actions/QueueAction.h"

namespace dunmire {

/// The bonus symbols are pieces of one picture. Reels light up as long as the picture comes together from the
/// left; when it is whole, this effect announces the bonus game. Trains pass behind and in front of the reels.
class GhostMetroBonusEffect : public DefaultEffect {
public:
    GhostMetroBonusEffect() : DefaultEffect("ui_slot", "effect") {}

    void onOpened() override {
        DefaultEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        bus.on(SlotEvent::SPIN_RESULT, this, &GhostMetroBonusEffect::bus_onSpinResult);
        bus.on(SlotEvent::STOP_REEL_COMPLETE, this, &GhostMetroBonusEffect::bus_onReelStopped);
        bus.on(SlotEvent::ENTER_BONUS_GAME, this, &GhostMetroBonusEffect::bus_onBonusGame);
        showTrain(false);
    }

    void dispose(const Value& args) override {
        DefaultEffect::dispose(args);
        EventDispatcher& bus = Qel::eventBus();
        // These handlers are not bound to a scope, so each one added in onOpened has to be taken
        // off here, or the bus would go on calling a disposed effect.
        bus.off(SlotEvent::SPIN_RESULT, this, &GhostMetroBonusEffect::bus_onSpinResult);
        bus.off(SlotEvent::STOP_REEL_COMPLETE, this, &GhostMetroBonusEffect::bus_onReelStopped);
        bus.off(SlotEvent::ENTER_BONUS_GAME, this, &GhostMetroBonusEffect::bus_onBonusGame);
        removeLights();
    }

private:
    static constexpr int COLUMNS = 5, ROWS = 3;

    /// If the whole picture has won the bonus game, the game is announced. A bonus game without the whole
    /// picture is shown like any other win.
    Script onShowWin(Ref<SpinResult> result) override {
        if (result->bonus().isNone() || _chain < COLUMNS)
            co_await playAll(result);
        else
            co_await announce(*result);
    }

    void bus_onSpinResult(Event& event) {
        // Reset first, so that an absent or too short result counts as no picture at all.
        _chain = 0;
        auto* result = event.data().handle<SpinResult>();
        const auto icons = result ? result->reels() : std::vector<int>();
        if (icons.size() < COLUMNS * ROWS) return;
        auto inPlace = [&](int column) {
            for (int row = 0; row < ROWS; ++row) {
                // The icons are stored row by row, while the pieces are numbered 1 to 15 down the
                // columns. Column 1, the second from the left, has its cells at 1, 6 and 11 and
                // needs the pieces 4, 5 and 6.
                if (icons[size_t(row * COLUMNS + column)] != ROWS * column + row + 1) return false;
            }
            return true;
        };
        while (_chain < COLUMNS && inPlace(_chain)) ++_chain;
    }

    // --- lights over the reels

    Ref<QueueAction> light(int reel) const {
        return Ref(root() ? root()->child<QueueAction>(fmt::format("bonusReel{}", reel)) : nullptr);
    }

    void bus_onReelStopped(Event& event) {
        // Reels count from 1, unlike the columns above. With a _chain of 2, reels 1 and 2 light
        // up, and reel 3 puts all the lights out. Reels 4 and 5 then find nothing left to change.
        const int reel = event.data().integer();
        if (_chain == 0 || !root()) return;
        if (reel > _chain) {
            removeLights();
            return showTrain(false);
        }
        // Keeps the name unique among the children, since light() finds a reel's light by its
        // name.
        if (auto old = light(reel)) old->dispose();
        Ref<QueueAction> lit(
            Qel::uiManager()->createInstance<QueueAction>("ui_bonus", fmt::format("bonusReel{}", reel)));
        lit->setName(fmt::format("bonusReel{}", reel));
        lit->start();
        root()->add(lit);
        if (reel == 1) return;
        // restart the lit reels' animations, so that they blink together
        for (int i = 1; i <= reel; ++i) {
            auto other = light(i);
            if (other && other->child("image1") && other->child("image1")->alpha() < 1) other->restart();
        }
    }

    void removeLights() {
        for (int reel = 1; reel <= COLUMNS; ++reel) {
            if (auto lit = light(reel)) {
                lit->close();
                lit->dispose();
            }
        }
    }

    Script announce(SpinResult& result) {
        // the picture itself pays as well, on every line
        slotGame()->setWin(slotGame()->freeSpinWin() + result.win());
        co_await seconds(2);
        Qel::soundManager().play("ghost_metro_bonus_bingo");
        for (int reel = 1; reel <= COLUMNS; ++reel) {
            // Looked up again after the pause, because a light may have been removed in the
            // meantime.
            auto lit = light(reel);
            if (!lit) continue;
            // The child named text is not touched here; it stays for another second and is hidden
            // further down.
            for (const char* part : {"line", "image1"})
                if (DisplayObject* object = lit->child(part)) object->setAlpha(0);
            lit->stop();
        }
        Ref<BaseAction> title = start("bonus_word");
        shimmer(*title, alive);
        // Runs alongside the title: blow removes the smoke as soon as it is complete, while the
        // title stays for 1 + 3 = 4 seconds.
        shown.run(blow(start("smoke_group")));
        co_await seconds(1);
        for (int reel = 1; reel <= COLUMNS; ++reel) {
            auto lit = light(reel);
            if (DisplayObject* text = lit ? lit->child("text") : nullptr) text->setVisible(false);
        }
        co_await seconds(3);
        title->close();
        title->dispose();
    }

    // The caller has to close and dispose the action: announce does so for the title, and blow for
    // the smoke.
    Ref<BaseAction> start(const char* row) {
        auto action = Qel::uiManager()->createInstance<BaseAction>("ui_bonus", row);
        action->start();
        root()->add(action);
        return action;
    }
    Script blow(Ref<BaseAction> smoke) {
        co_await event(*smoke, SceneEvent::COMPLETE);
        smoke->close();
        smoke->dispose();
    }

    // --- trains

    void bus_onBonusGame(Event&) {
        showTrain(true);
        // announce stops the lights but leaves them in place, so they are cleared here, two
        // seconds into the bonus game.
        alive.after(2, [this] { removeLights(); });
    }

    void showTrain(bool isFast) {
        SlotGame* machine = slotGame();
        // Returns early if the wanted trains are already running, so repeated calls do not restart
        // them. _isNormalTrain starts out false although no train exists yet, which lets the first
        // showTrain(false) from onOpened through.
        if (!machine || _isNormalTrain == !isFast) return;
        _isNormalTrain = !isFast;
        change(_foreground, isFast ? "chanceForeground" : "normalForeground", machine->foreground());
        change(_background, isFast ? "chanceBackground" : "normalBackground", machine->background());
    }
    static void change(Ref<BaseAction>& train, const char* row, const Context* scenery) {
        if (train) {
            train->close();
            train->dispose();
        }
        // Emptied before the check below, so that the member does not keep a disposed train when
        // there is no scenery for a new one.
        train = {};
        if (!scenery || !scenery->root()) return;
        train = Qel::uiManager()->createInstance<BaseAction>("ui_slot", row);
        train->start();
        // Index 0 puts the train behind everything else in this scenery.
        scenery->root()->insert(0, train);
    }

    int _chain = 0; ///< pieces of the picture in place, from the left
    bool _isNormalTrain = false;
    Ref<BaseAction> _background, _foreground;
};

template Ref<Object> makeTheme<GhostMetroBonusEffect>(const Value&);

}
