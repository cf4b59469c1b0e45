/*
 * Drives the meter from the server's answers and leads from a full meter into the bonus game. A
 * spin's result is stored first; when the reels stand, collect() sends pictures to the meter,
 * notes whether it is full and lets setMeter() animate it. Three paths then lead to
 * startOpening(): the end of that animation, the end of the round, or the end of the free spins,
 * depending on what the round has won. _isBonusGame lets just one of them through until the bonus
 * game is complete. Apart from this, two coroutines animate the knight and his fire while the
 * machine is shown.
 */
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/display/BoneSprite.h"
#include "orvo/scene/ui/UIManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Particles.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire {

/// A meter replaces the bonus symbols. Every spin fills it a little; if it is full, the bonus game begins after
/// the round and its free spins. The server keeps the meter and sends its state with every answer.
class HorsemanEffect : public DefaultEffect {
public:
    /// Listens from the constructor on, because this effect must get these events before the machine does, and
    /// also while the machine is closed for its bonus game.
    HorsemanEffect() {
        EventDispatcher& bus = Qel::eventBus();
        alive.on(bus, SlotEvent::OPEN_SLOT, [this](Event& event) { machine_onOpened(event.data()["data"]); });
        alive.on(bus, SlotEvent::OPEN_BONUS_GAME, [](Event&) { closeMachine(); });
        // The meter is emptied on entering the game, without waiting for the server's next state.
        alive.on(bus, SlotEvent::ENTER_BONUS_GAME, [this](Event&) { empty(); });
        alive.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { _isFreeSpin = true; });
        // Ends what collect() and startOpening() began: the flag allows another opening, and the
        // pause set for the full meter is lifted.
        alive.on(bus, SlotEvent::BONUS_COMPLETE, [this](Event&) {
            _isBonusGame = false;
            if (SlotGame* machine = slotGame()) machine->setPause(false);
        });
    }

    void onOpened() override {
        DefaultEffect::onOpened();
        // The sparks are started and stopped at once, so that they are ready but stay dark until
        // setMeter() sees progress.
        if (auto* sparks = part<ParticleAction>("progressBarEffect")) {
            sparks->start();
            sparks->particleStop(true);
        }
        if (auto* bar = part<ProgressBar>("progress")) {
            shown.on(*bar, SceneEvent::CHANGE, [this](Event& event) { moveSparks(event.data().number()); });
        }
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN_RESULT,
                 [this](Event& event) { _result = Ref(event.data().handle<SpinResult>()); });
        shown.on(bus, SlotEvent::ALL_SLOT_REEL_COMPLETE, [this](Event&) { collect(); });
        shown.on(bus, SlotEvent::ROLL_COMPLETE, [this](Event&) { round_onComplete(); });
        // Free spins hold back a full meter, since the other two paths refuse while _isFreeSpin is
        // set. This is where the opening is made up for.
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            _isFreeSpin = false;
            if (_isFull) startOpening();
        });
        shown.run(ride());
    }

    void onClosed() override {
        DefaultEffect::onClosed();
        if (auto* sparks = part<ParticleAction>("progressBarEffect")) sparks->close();
    }

private:
    // --- the meter

    template <typename T>
    T* part(const char* name) const {
        SlotGame* machine = slotGame();
        Sprite* meter = machine && machine->root() ? machine->root()->child<Sprite>("quest") : nullptr;
        return meter ? meter->child<T>(name) : nullptr;
    }

    // The text shows whole numbers while the bar moves smoothly: 7.6 of 20 reads 7/20 and fills
    // 0.38. A total of zero leaves the bar empty instead of dividing by it.
    void showProgress(double value) {
        _progress = std::trunc(value);
        if (auto* bar = part<ProgressBar>("progress")) bar->setValue(_total > 0 ? value / _total : 0);
        if (auto* text = part<TextField>("progressText"))
            text->setText(fmt::format("{:.0f}/{}", _progress, _total));
    }
    void showPrize(double value) {
        _prize = std::trunc(value);
        if (auto* text = part<TextField>("prizeText"))
            text->setText(NumberUtil::toShortString(_prize, {.divisor = 3, .fixed = 1, .useRound = false}));
    }
    void moveSparks(double value) {
        auto* sparks = part<ParticleAction>("progressBarEffect");
        // The value is the filled share of the bar, so the sparks sit at the end of the filling.
        // The bar needs no check, because its own change event is what leads here.
        if (sparks && sparks->particle())
            sparks->particle()->setEmitterX(float(part<ProgressBar>("progress")->maxWidth() * value));
    }

    void setMeter(const Value& quest) {
        _total = quest.get<int>("complete");
        const double current = quest.get<double>("current");
        // An older animation must stop first, or both would write the progress and each could run
        // its callback at the end.
        shown.cancel(_moving);
        shown.tween(_prize, quest.get<double>("bet"), [this](double value) { showPrize(value); },
                    {.seconds = 1});
        if (auto* sparks = part<ParticleAction>("progressBarEffect");
            _progress != current && sparks && sparks->particle())
            sparks->particle()->start(1);
        // At the end of this animation the bonus game opens for a full meter if the round has won
        // nothing. With wins, round_onComplete() decides instead. Before the first result of a
        // session there is no _result, so a meter that is already full starts nothing by itself.
        _moving = shown.tween(_progress, current, [this](double value) { showProgress(value); },
                              {.seconds = 1, .onComplete = [this] {
                                   if (_isFull && _result && _result->bingos().empty() && !_isFreeSpin)
                                       startOpening();
                               }});
    }

    void empty() {
        _isFull = false;
        // A running animation would otherwise write its old progress over the zero.
        shown.cancel(_moving);
        showProgress(0);
        showPrize(0);
    }

    // The meter is set from the reply even if the machine is closed again right after, so its
    // state is known when the player returns.
    void machine_onOpened(const Value& reply) {
        if (const Value& quest = reply["quest"]; quest.isObject()) {
            setMeter(quest);
            _isFull = isFull(quest);
        }
        // the player has left a bonus game earlier, which now goes on
        if (!reply["bonus"].empty()) closeMachine();
    }
    static bool isFull(const Value& quest) {
        // Reaching the goal is enough and passing it counts too, so 50 of 50 and 52 of 50 are both
        // full.
        return quest.get<double>("current") >= quest.get<double>("complete");
    }

    // --- a round

    /// Every symbol that fills the meter sends a picture to it.
    void collect() {
        SlotGame* machine = slotGame();
        const Value quest = _result ? _result->quest() : Value();
        if (!machine || !quest.isObject()) return;
        const auto icons = _result->reels();
        const DisplayObject* goal = part<DisplayObject>("progress");
        bool hasItems = false;
        // Without a goal the loop does not run, so no picture flies and no sound is played, but
        // the meter's state is still updated below.
        for (size_t cell = 0; cell < icons.size() && goal; ++cell) {
            if (icons[cell] != quest.get<int>("item")) continue;
            if (DisplayObject* symbol = machine->reelsContext()->getReelSymbol(int(cell))) fly(*symbol, *goal);
            hasItems = true;
        }
        if (hasItems) Qel::soundManager().play("horseman_collect");
        // The flag is set now, before the bar shows it, because the round may complete during the
        // animation. The pause lasts until BONUS_COMPLETE.
        _isFull = isFull(quest);
        if (_isFull) machine->setPause(true);
        // The delay equals the flight time in fly(), so the bar begins to move when the pictures
        // arrive.
        shown.after(1, [this, quest] { setMeter(quest); });
    }

    void fly(const DisplayObject& symbol, const DisplayObject& goal) {
        Sprite& sky = Qel::uiManager()->topLayer();
        Ref<DisplayObject> item = Qel::uiManager()->createInstance("ui_slot", "item");
        // Both rectangles are measured in the top layer's coordinates, because the symbol and the
        // meter have other parents than the picture.
        const Rect from = symbol.bounds(&sky), to = goal.bounds(&sky);
        item->alignPivot();
        item->setTouchable(false);
        item->setPosition(from.x + from.width / 2, from.y + from.height / 2);
        const double size = item->scaleX() * 0.42;
        sky.add(item);
        // tween on the scheduler, so that the picture arrives even if the machine closes meanwhile
        Scheduler& clock = Qel::scheduler();
        // Height and width use different easings, which bends the path, and the height overshoots
        // the goal a little before it settles. The callback holds a reference, so the picture
        // lives until it is disposed of.
        clock.tween(item.get(), {{"y", to.y + to.height / 2}}, {.seconds = 1, .ease = ease::outBack});
        clock.tween(item.get(), {{"x", to.x + to.width / 2}, {"scale", size}, {"alpha", 0.5}},
                    {.seconds = 1, .ease = ease::out, .onComplete = [item] { item->dispose(); }});
    }

    void round_onComplete() {
        SlotGame* machine = slotGame();
        if (!machine || !_isFull || _isFreeSpin || _isBonusGame || !_result) return;
        const auto& wins = _result->bingos();
        // free spins that the round has won come before the bonus game
        const bool isFollowed =
            !wins.empty() && (wins[0]->type == BingoData::TYPE_LUCKY || _result->getScatterBingo());
        // Wins without free spins open the game here. Without wins the end of the meter's
        // animation does it, and with free spins their completion. The machine is made busy in
        // each case, which also covers the wait for the animation.
        if (!wins.empty() && !isFollowed) startOpening();
        machine->setBusy(true);
    }

    void startOpening() {
        SlotGame* machine = slotGame();
        // The exchange stands last, so the flag is not taken when the machine or the result is
        // absent, which would block later openings.
        if (!machine || !_result || std::exchange(_isBonusGame, true)) return;
        machine->setBusy(true);
        alive.run(showOpening());
        // start the game by a timer, even if its opening fails
        alive.after(4.5, [this] {
            // The machine is looked up again, because it may have gone during the 4.5 seconds.
            SlotGame* its = slotGame();
            if (!its) return;
            // the round's experience has been credited already
            _result->exp = 0;
            its->enterBonusGame(_result);
        });
    }

    // Shows a shade for one second and then the opening for four. The timer in startOpening()
    // fires after 4.5, so the game is entered while the opening is still on the screen. _opening
    // names whichever of the two is showing, so that dispose() can remove it.
    Script showOpening() {
        Sprite& sky = Qel::uiManager()->topLayer();
        Ref<DisplayObject> shade = Qel::uiManager()->createInstance("ui_common", "mask");
        _opening = shade;
        shade->setName("horseman_mask");
        shade->setAlpha(0);
        sky.add(shade);
        alive.tween(shade.get(), {{"alpha", 0.5}}, {.seconds = 0.7});
        co_await seconds(1);
        shade->dispose();

        Qel::soundManager().play("horseman_enter_bonus_horseshoe");
        Qel::soundManager().play("horseman_enter_bonus_smoke");
        Ref<DisplayObject> show = Qel::uiManager()->createInstance("ui_opening");
        _opening = show;
        sky.add(show);
        Qel::uiManager()->startActionBuilder(*show);
        co_await seconds(4);
        Qel::uiManager()->disposeInstance(show);
        _opening = {};
    }

    static void closeMachine() {
        auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
        if (machine && machine->isOpened()) Qel::contextManager().close(ContextName::SLOT_GAME);
    }

    // The opening hangs on the top layer and not on the machine, so it would stay on the screen if
    // it were not removed here.
    void dispose(const Value& args) override {
        DefaultEffect::dispose(args);
        if (_opening) _opening->dispose();
        _opening = {};
    }

    // --- the knight

    Sprite* foreground() const {
        SlotGame* machine = slotGame();
        return machine && machine->foreground() ? machine->foreground()->root() : nullptr;
    }

    /// The knight plays his idle animation three times, then lifts his head.
    Script ride() {
        Ref<BoneSprite> knight(foreground() ? foreground()->child<BoneSprite>("knight") : nullptr);
        if (!knight) co_return;
        while (!knight->armature()) co_await nextFrame();
        // burn() reads the armature without a check, so it may start only after the wait above.
        shown.run(burn(knight));
        for (;;) {
            knight->stopAction();
            knight->playActionByName("newAnimation_standby", 0, 3);
            // The idle animation is played with three loops and reports each of them, so three
            // events must pass before the next one starts.
            for (int pass = 0; pass < 3; ++pass) co_await event(*knight->armature(), Skeleton::LOOP_COMPLETE);
            knight->stopAction();
            knight->playActionByName("newAnimation", 0, 1);
            co_await event(*knight->armature(), Skeleton::LOOP_COMPLETE);
        }
    }
    /// The fire follows the head in the knight's hand.
    Script burn(Ref<BoneSprite> knight) {
        // The foreground is asked for again on every frame, so the loop ends when the machine has
        // gone.
        for (; foreground(); co_await nextFrame()) {
            auto* fire = foreground()->child<ParticleSystem>("horseman_particle");
            if (!fire) co_return;
            const Point bone = knight->armature()->bonePosition("particle");
            // The bone's position is in the knight's own scale: with the knight at 200, a scale of
            // 0.5 and a bone at 40, the fire is at 220.
            fire->setEmitterX(knight->x() + bone.x * knight->scaleX());
            fire->setEmitterY(knight->y() + bone.y * knight->scaleY());
        }
    }

    Ref<SpinResult> _result;
    int _total = 0;
    // New animations start from these values, so an interrupted one goes on from where it was seen
    // last.
    double _progress = 0, _prize = 0; ///< values on the screen
    // _isFull follows the server's answer and is therefore ahead of the bar while it moves.
    bool _isFull = false, _isFreeSpin = false;
    bool _isBonusGame = false; ///< from the bonus game's opening until it has paid
    Scope::Id _moving = 0;
    Ref<DisplayObject> _opening;
};

template Ref<Object> makeTheme<HorsemanEffect>(const Value&);

}
