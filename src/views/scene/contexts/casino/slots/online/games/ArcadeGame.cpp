/*
 * Runs a fight against foes as a chain of coroutines. play() resets the state, waits for prepare()
 * and the start button, and sends touches on the stage to touch() while fight() runs. sendFoes()
 * works beside fight() and gives each foe one number from the list. strike() takes a foe out of
 * _foes, and approach() calls lose() for one that still stands on arrival; fight() polls isOver()
 * every frame for either outcome.
 */
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/engine/Runtime.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "scene/Stage.h"

namespace dunmire {

void ArcadeGame::startBonusGame() {
    PickGame::startBonusGame();
    // play() checks this flag every frame while it waits at the start button.
    _isStarted = true;
}

void ArcadeGame::test(std::function<void()> onComplete) {
    shown.after(1, [this] { startBonusGame(); });
    shown.every(1, [this] {
        if (_isFighting) playNext();
    });
    // The callback comes at once, not when the test game has ended.
    if (onComplete) onComplete();
}

void ArcadeGame::onClosed() {
    _foes.clear();
    // If the game is closed in the middle of a fight, this brings the system's pointer back.
    aimWith({});
    PickGame::onClosed();
}

Script ArcadeGame::play() {
    // The flags are reset before prepare(), so a start that comes during the preparation still
    // counts.
    _isStarted = _isFighting = _isLast = _isLost = false;
    _foes.clear();
    co_await prepare();
    while (startButton() && !_isStarted) co_await nextFrame();
    // listen on the stage, because a wide or tall window shows scenery beyond the layout
    shown.on(Engine::current().stage(), SceneEvent::TOUCH, [this](Event& event) {
        const auto& its = static_cast<TouchEvent&>(event);
        const bool isHere = isInScene(its.object());
        if (_sight && _sight->visible() != isHere) {
            // over a button or popup, the system's pointer takes the place of the sight
            _sight->setVisible(isHere);
            Runtime::current().engine.setPointerVisible(!isHere);
        }
        if (!isHere) return;
        const Point at = its.in(*root());
        if (_sight) _sight->setPosition(at);
        // The listener stays on after the fight; this flag keeps later touches from hitting
        // anything.
        if (_isFighting) touch(its.phase(), at);
    });
    _isFighting = true;
    co_await fight();
    _isFighting = false;
    aimWith({});
    co_await end(!_isLost);
}

/// True if the touch hit the scene, not a button or popup above it.
bool ArcadeGame::isInScene(const DisplayObject* touched) const {
    const Context* scenery = backgroundContext();
    return touched == &Engine::current().stage() || touched == cover() || root()->contains(touched) ||
           (scenery && scenery->root() && scenery->root()->contains(touched));
}

/// Numbers of foes that were not hit are not won. Only if an error has ended the game (isWhole is false), the
/// player gets the whole list.
void ArcadeGame::settle(bool isWhole) {
    while (isWhole && hasArgs()) nextArg();
    PickGame::settle(isWhole);
}

Script ArcadeGame::fight() {
    shown.run(sendFoes());
    while (!isOver()) co_await nextFrame();
}

/// Sends at least one foe, even if the server's list is empty.
Script ArcadeGame::sendFoes() {
    do {
        const int value = hasArgs() ? int(nextArg()) : 0;
        _foes.push_back({enter(), value});
        // Set as soon as the last foe has entered, before the pause, so that the fight can end the
        // moment that foe is hit. The default pause {0.5, 1} lasts 0.5 to 1.5 seconds.
        _isLast = !hasArgs();
        const Pause until = pause();
        co_await seconds(until.least + until.more * Qel::random().next());
    } while (!_isLast && !_isLost);
}

ArcadeGame::Foe* ArcadeGame::foeAt(Point at) {
    // The earliest foes come first in the list, and putZombie() puts newer figures behind them, so
    // the first match is the foremost one.
    for (Foe& foe : _foes) {
        if (foe.figure->touchable() && covers(foe, at)) return &foe;
    }
    return nullptr;
}

bool ArcadeGame::covers(const Foe& foe, Point at) const {
    // The point goes from root()'s space through the global one into the figure's own, where its
    // bounds are measured.
    return foe.figure->ownBounds().contains(foe.figure->globalToLocal(root()->localToGlobal(at)));
}

bool ArcadeGame::isStanding(const Sprite& figure) const {
    return std::ranges::any_of(_foes, [&](const Foe& foe) { return foe.figure.get() == &figure; });
}

// The foe is taken by value, because callers may pass a reference into _foes, which the erasing
// would invalidate.
void ArcadeGame::strike(Foe foe) {
    std::erase_if(_foes, [&](const Foe& other) { return other.figure == foe.figure; });
    shown.run(fall(foe));
}

Ref<Sprite3D> ArcadeGame::putZombie() {
    constexpr size_t LOOKS = 4;
    auto* layer = find<Sprite>("zombieLayer");
    Ref<Sprite3D> zombie = put<Sprite3D>(fmt::format("zombie{}", 1 + Qel::random().index(LOOKS)), layer);
    if (layer) layer->setIndex(zombie.get(), 0);
    return zombie;
}

Script ArcadeGame::approach(Ref<Sprite3D> figure, Place to) {
    constexpr double TIME = 20;
    Qel::uiManager()->startActionBuilder(*figure, {UIBaseManager::CLIP});
    figure->setAlpha(0);
    // foeAt() and playNext() skip untouchable figures, so a foe can't be hit during the second in
    // which it fades in.
    figure->setTouchable(false);
    shown.tween(figure.get(), {{"alpha", 1}},
                {.seconds = 1, .onComplete = [figure] { figure->setTouchable(true); }});
    co_await tween(figure, {{"x", to.x}, {"y", to.y}, {"z", to.z}}, {.seconds = TIME});
    // A foe that was hit on the way is no longer in _foes, and its arrival costs nothing.
    if (isStanding(*figure)) lose();
}

void ArcadeGame::aimWith(Ref<DisplayObject> sight) {
    if (_sight) _sight->dispose();
    _sight = std::move(sight);
    if (_sight) {
        _sight->alignPivot();
        _sight->setPosition(root()->globalToLocal(Engine::current().stage().lastTouch()));
        // Otherwise the sight, which lies under the pointer, would take the touches meant for the
        // scene.
        _sight->setTouchable(false);
    }
    Runtime::current().engine.setPointerVisible(!_sight);
}

void ArcadeGame::playMusic(bool isOn) const {
    if (isOn)
        Qel::soundManager().play(sound_bg());
    else
        Qel::soundManager().stop(sound_bg());
}

Script ArcadeGame::alarm(int times) {
    Ref<FullscreenQuad> red = make<FullscreenQuad>(0xFF2800);
    red->setTouchable(false);
    red->setBlendMode(BlendMode::multiply);
    red->setAlpha(0);
    root()->add(red);
    keep(red);
    // One flash is a run there and one back: 3 flashes are 6 runs of 0.2 seconds, 1.2 seconds in
    // all.
    co_await tween(red, {{"alpha", 0.6}}, {.seconds = 0.2, .repeat = 2 * times, .reverse = true});
    red->dispose();
}

void ArcadeGame::playNext() {
    for (const Foe& foe : _foes) {
        // Returns right after the touch, since a hit changes _foes and the loop could not go on.
        if (foe.figure->touchable()) return touch(Phase::began, middle(*foe.figure));
    }
}

}
