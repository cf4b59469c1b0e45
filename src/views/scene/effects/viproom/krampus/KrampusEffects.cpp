/*
 * Plays the jackpot and free spin shows of one VIP theme with the named parts of their layouts,
 * skipping parts that a layout lacks. Each play() puts the parts into their starting state and
 * then runs a show() script, which moves them on a fixed timetable. The jackpot counts its win in
 * a scope of its own, so a touch can end the count while the scenery moves on. The free spin show
 * ends by handing its counter to the room's panel, and does so even if it is closed early.
 */
#include "views/scene/effects/viproom/krampus/KrampusEffects.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Filter.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/FreeSpinContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire::viproom {

namespace {

void playSound(const std::string& name) { Qel::soundManager().play(name); }
const SlotSetting& machine() { return Qel::helperSetting(); }

// A part that is missing, or that is no BaseAction, is ignored.
void startPart(Sprite& in, const char* name) {
    if (auto* action = in.child<BaseAction>(name)) action->start();
}
void closePart(Sprite& in, const char* name) {
    if (auto* action = in.child<BaseAction>(name)) action->close();
}
void setPartAlpha(Sprite& in, const char* name, float alpha) {
    if (DisplayObject* part = in.child(name)) part->setAlpha(alpha);
}

}

// --- the jackpot

KrampusJackpotEffect::KrampusJackpotEffect() : _playing(Qel::scheduler()), _counting(Qel::scheduler()) {}

void KrampusJackpotEffect::setWin(double value) {
    _win = value;
    if (auto* text = child<TextField>("winText")) text->setText(NumberUtil::toCurrency(value));
}

void KrampusJackpotEffect::play(const Value& args, std::function<void()> onComplete) {
    BaseEffect::play(args, std::move(onComplete));
    _playing.after(1.5, [] { playSound(machine().sound_jackpot()); });
    startPart(*this, "snowstorm");
    for (const char* hidden : {"effectMask", "jackpotReelEffect", "board2", "winText"})
        setPartAlpha(*this, hidden, 0);
    // These parts start at nothing because show() lets them grow to full size. The tree is
    // flattened only in height, so it rises from the ground.
    for (const char* small : {"bg", "logo", "board"}) {
        if (DisplayObject* part = child(small)) part->setScale(0);
    }
    if (DisplayObject* tree = child("tree")) tree->setScaleY(0);
    _playing.run(show());
}

Script KrampusJackpotEffect::show() {
    // The delays after this block count from the end of the reel's clip, or from the start if the
    // layout has no such clip.
    Ref<Clip> reel(child<Clip>("jackpotReelEffect"));
    if (reel) {
        // The clip must not loop, since the script waits for its COMPLETE. It is held still until
        // it has faded in.
        reel->setLoop(false);
        reel->stop();
        _playing.tween(reel.get(), {{"alpha", 1}}, {.seconds = 2});
        co_await seconds(2);
        // The shaking runs beside the clip and isn't awaited. It takes 50 steps of 0.05 seconds,
        // so 2.5 seconds.
        _playing.run(shake(reel));
        _playing.animate(*reel);
        reel->play();
        co_await event(*reel, SceneEvent::COMPLETE);
    }
    if (DisplayObject* mask = child("effectMask"))
        _playing.tween(mask, {{"alpha", 0.7}}, {.seconds = 1, .delay = 1});
    _playing.after(2, [] { playSound(machine().sound_jackpot_effect()); });
    grow("bg", 2.1);
    grow("board", 2.3);
    grow("logo", 2.3);
    grow("tree", 2.6, true);
    // "board" starts at 2.3 and needs 0.3 seconds, so "board2" appears at 2.6, just when it has
    // its full size. The tween of 0.01 seconds works as a switch.
    if (DisplayObject* board = child("board2"))
        _playing.tween(board, {{"alpha", 1}}, {.seconds = 0.01, .delay = 2.6});
    _playing.after(2.2, [this] { startPart(*this, "jackpotParticleAction"); });
    _playing.after(3, [this] {
        if (auto* particles = child<ParticleAction>("jackpotParticleAction")) particles->particleStop();
    });
    setWin(0);
    // The amount appears at 2.5 seconds, while the tree only grows from 2.6 to 2.9. The count
    // therefore starts before the scenery rests.
    co_await seconds(2.5);
    if (DisplayObject* text = child("winText")) _playing.tween(text, {{"alpha", 1}}, {.seconds = 0.1});
    _counting.run(count());
}

Script KrampusJackpotEffect::count() {
    const double win = _args.get<double>("win");
    playSound(SoundName::MONEY_ADD);
    // The sound ends with the scope, whether the count runs out, the player touches the screen or
    // the effect is closed.
    _counting.defer([] { Qel::soundManager().stop(SoundName::MONEY_ADD); });
    // The touch counts when the finger is lifted. It shows the full win at once and ends the
    // effect as the finished count would.
    _counting.on(Engine::current().stage(), SceneEvent::TOUCH, [this, win](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() != TouchEvent::Phase::ended) return;
        setWin(win);
        complete();
    });
    co_await tween(0, win, [this](double now) { setWin(now); }, {.seconds = 10, .ease = ease::in});
    complete();
}

Script KrampusJackpotEffect::shake(Ref<Clip> reel) {
    const Point place{reel->x(), reel->y()};
    for (int i = 0; i < 50; ++i) {
        // With a random number between 0 and 1 each offset lies within 10 of the original place,
        // so 0.75 gives +5. Offsets start from that place and not from the last one, so the reel
        // can't drift away.
        const double x = place.x + 20 * Qel::random().next() - 10, y = place.y + 20 * Qel::random().next() - 10;
        co_await tween(reel, {{"x", x}, {"y", y}}, {.seconds = 0.05});
    }
    reel->setPosition(place);
}

void KrampusJackpotEffect::grow(const char* name, double delay, bool isTree) {
    DisplayObject* part = child(name);
    if (!part) return;
    // outBack overshoots the full size a little before it settles.
    const Timing timing{.seconds = 0.3, .ease = ease::outBack, .delay = delay};
    if (isTree)
        _playing.tween(part, {{"scaleY", 1}}, timing);
    else
        _playing.tween(part, {{"scaleX", 1}, {"scaleY", 1}}, timing);
}

/// Ends only the counting, because the board may still be moving when the player touches the screen.
void KrampusJackpotEffect::complete() {
    // This also removes the touch listener and the money sound before the callback runs.
    _counting.end();
    BaseEffect::complete();
}

// Ends both scopes without calling back. The two actions were started on their own and not by a
// scope, so they are closed by name.
void KrampusJackpotEffect::close() {
    _counting.end();
    _playing.end();
    for (const char* action : {"snowstorm", "jackpotParticleAction"}) closePart(*this, action);
}

// --- free spins

KrampusScatterEffect::KrampusScatterEffect() : _playing(Qel::scheduler()) {}

void KrampusScatterEffect::setSpinCount(int value) {
    // The number is kept even without a text, because show() starts its count from it.
    _spinCount = value;
    if (auto* text = _counter ? _counter->child<TextField>("spinText") : nullptr)
        text->setText(std::to_string(value));
}

void KrampusScatterEffect::play(const Value& args, std::function<void()> onComplete) {
    BaseEffect::play(args, std::move(onComplete));
    // The counter must be known before setSpinCount(), which writes into its text.
    _counter = Ref<Sprite>(child<Sprite>("freeSpin"));
    const VipSlotGame* room = VipSlotGame::current();
    // The show starts at the number that the panel has now, and show() counts on to the new one.
    setSpinCount(room ? room->freeSpinPanel().spinCount() : 0);
    startPart(*this, "scatterParticleAction");
    if (_counter) {
        _counter->setFilter(make<GlowFilter>(0x50FFFF, 2.f));
        _counter->setScale(0);
        // The loop runs over a copy, so it stays valid if an action changes the children when it
        // starts.
        for (const auto& part : std::vector(_counter->children().begin(), _counter->children().end())) {
            if (auto* action = dynamic_cast<BaseAction*>(part.get())) action->start();
        }
    }
    if (DisplayObject* title = child("yougot")) title->setScale(0);
    if (auto* light = child<Sprite>("light")) {
        if (DisplayObject* first = light->child("light_1")) {
            auto tint = make<ColorMatrixFilter>();
            tint->tint(0x00F9F9);
            first->setFilter(tint);
            first->setAlpha(0);
        }
        if (DisplayObject* second = light->child("light_2")) second->setScale(0);
    }
    _playing.run(show());
}

// The lights come at 1 and 2 seconds, the title and the counter grow at 2.3, and the number counts
// from 3 to 3.5. The rest fades at 5, and the counter flies to the panel at 5.5. With a room and a
// counter the show completes after 8 seconds.
Script KrampusScatterEffect::show() {
    constexpr double GROWING = 0.3, MOVING = 0.3, FADING = 0.5;
    const std::string name = machine().name();
    auto* light = child<Sprite>("light");
    co_await seconds(0.5);
    playSound(name + "_freespin_effect_1");
    co_await seconds(0.5);
    if (light) {
        startPart(*light, "light_1");
        if (DisplayObject* first = light->child("light_1"))
            _playing.tween(first, {{"alpha", 1}}, {.seconds = 1});
    }
    co_await seconds(1);
    if (light) startPart(*light, "light_2");
    co_await seconds(0.3);
    auto grow = [this](DisplayObject* part, double scale) {
        if (part)
            _playing.tween(part, {{"scaleX", scale}, {"scaleY", scale}},
                           {.seconds = GROWING, .ease = ease::outBack});
    };
    grow(light ? light->child("light_2") : nullptr, 1);
    grow(child("yougot"), 1);
    // The counter grows beyond its normal size here, and takes the panel's scale only on its
    // flight.
    grow(_counter.get(), 1.5);
    co_await seconds(0.7);
    // int() cuts off the fraction, so a step of 7.9 still shows 7.
    _playing.tween(_spinCount, _args.get<int>("freeSpinCount"), [this](double now) { setSpinCount(int(now)); },
                   {.seconds = 0.5});
    co_await seconds(2);
    playSound(machine().sound_freespin_bg());
    for (const char* part : {"yougot", "light", "scatterParticleAction"}) {
        if (DisplayObject* fading = child(part)) _playing.tween(fading, {{"alpha", 0}}, {.seconds = FADING});
    }
    co_await seconds(0.5);
    playSound(name + "_freespin_effect_2");
    if (const VipSlotGame* room = VipSlotGame::current(); room && _counter) {
        const FreeSpinContext::Place to = room->freeSpinPanel().counterPlace();
        co_await tween(_counter, {{"x", to.x}, {"y", to.y}, {"scaleX", to.scale}, {"scaleY", to.scale}},
                       {.seconds = MOVING});
        // The counter bounces once on arrival. At a panel scale of 0.8 it swells to 0.84 and
        // returns to 0.8.
        for (double swell : {1.05, 1.0}) {
            co_await tween(_counter, {{"scaleX", to.scale * swell}, {"scaleY", to.scale * swell}},
                           {.seconds = 0.05});
            if (swell > 1) co_await seconds(0.05);
        }
    } else {
        co_await seconds(MOVING);
    }
    co_await seconds(2.05);
    complete();
}

void KrampusScatterEffect::handOver() {
    // Emptying the member first means that the counter is handed over once at most. Without a
    // usable room it is simply released.
    Ref<Sprite> counter = std::exchange(_counter, {});
    if (!counter) return;
    if (VipSlotGame* room = VipSlotGame::current(); room && !room->isDisposed())
        room->freeSpinPanel().setFreeSpin(counter);
}

void KrampusScatterEffect::complete() {
    // The counter goes first, so close() finds none and leaves its number as the show has counted
    // it.
    handOver();
    close();
    BaseEffect::complete();
}

void KrampusScatterEffect::close() {
    _playing.end();
    // A counter that is still here means that the show was cut short, perhaps in the middle of the
    // count. It gets its final number at once, before handOver() empties the member that
    // setSpinCount() needs.
    if (_counter) {
        const VipSlotGame* room = VipSlotGame::current();
        setSpinCount(room ? room->freeSpinCount() : _args.get<int>("freeSpinCount"));
        handOver();
    }
    closePart(*this, "scatterParticleAction");
    auto* light = child<Sprite>("light");
    if (!light) return;
    for (const char* part : {"light_1", "light_2"}) closePart(*light, part);
    // Takes off the tint that play() has put on this light.
    if (DisplayObject* first = light->child("light_1")) first->setFilter({});
}

}
