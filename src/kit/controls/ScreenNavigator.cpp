/*
 * Keeps named screens, each in its own Sprite3D holder, and swaps the one in the tree, animated or
 * at once. push() and cover() put a leaving picture above the active screen, then start() has the
 * scheduler drive show() with a part from 0 to 1 until finish() reports the end. Like
 * setRootScreen(), they first call stop(), which brings a running transition to its end state, so
 * two never overlap.
 */
#include "kit/controls/ScreenNavigator.h"

#include "scene/Engine.h"
#include "scene/Sprite3D.h"

namespace dunmire::kit {

// --- transitions

Transition Transition::fadeIn(double seconds) {
    // fade out the old screen above the new one: a half transparent new screen would show its lower layers
    return {.show =
                [](Sprite3D* from, Sprite3D&, float, double part) {
                    if (from) from->setAlpha(float(1 - part));
                },
            .seconds = seconds};
}

Transition Transition::cubeLeft(double seconds) {
    // Places one side of a cube that turns about an axis at z = width / 2. With width 400 and a
    // quarter turn, the pivot is 200, x is 400 and z is 200. Angle 0 sets all four values to 0, so
    // a finished screen keeps no pivot.
    auto turn = [](Sprite3D& side, float width, double angle) {
        bool turned = angle != 0;
        float half = turned ? width / 2 : 0;
        side.setPivotX(half);
        side.setX(half + half * float(std::sin(angle)));
        side.setZ(half - half * float(std::cos(angle)));
        side.setRotationY(float(-angle));
    };
    return {.show =
                [turn](Sprite3D* from, Sprite3D& to, float width, double part) {
                    constexpr double quarter = 1.5707963267948966;
                    turn(to, width, quarter * (1 - part));
                    // At part 1 the old side gets angle 0 instead of a quarter turn, because its
                    // holder may be shown again later.
                    if (from) turn(*from, width, part < 1 ? -quarter * part : 0);
                    // one side covers the other: the old side in the first half, the new side in the second
                    // half
                    if (from && to.parent()) to.parent()->setIndex(&to, part < 0.5 ? 0 : 1);
                },
            .seconds = seconds,
            .ease = ease::inOut};
}

// --- the navigator

ScreenNavigator::ScreenNavigator() = default;
ScreenNavigator::~ScreenNavigator() {
    // The tween's callbacks hold a bare this, so they must not outlive the navigator.
    if (_running && Engine::exists()) Engine::current().scheduler().cancel(_running);
}

void ScreenNavigator::dispose() {
    if (disposed()) return;
    Ref<ScreenNavigator> kept(this);
    // stop() may call show(1), which looks up the active screen in _screens, so the map is emptied
    // only afterwards.
    stop();
    Control::dispose();
    for (auto& [name, holder] : std::exchange(_screens, {})) holder->dispose();
}

void ScreenNavigator::addScreen(std::string name, Ref<DisplayObject> screen) {
    removeScreen(name);
    auto holder = make<Sprite3D>();
    holder->add(std::move(screen));
    _screens[std::move(name)] = holder;
}

Ref<DisplayObject> ScreenNavigator::removeScreen(const std::string& name) {
    auto known = _screens.find(name);
    if (known == _screens.end()) return {};
    // Stopping comes before the name is cleared and the entry erased, since at() in show(1) would
    // throw without them.
    if (_active == name || known->second == _leaving) stop();
    if (_active == name) _active.clear();
    Ref<Sprite3D> holder = known->second;
    _screens.erase(known);
    holder->removeFromParent();
    return holder->removeAt(0);
}

DisplayObject* ScreenNavigator::screen(const std::string& name) const {
    auto known = _screens.find(name);
    return known == _screens.end() ? nullptr : known->second->child(size_t(0));
}

void ScreenNavigator::setRootScreen(const std::string& name) {
    auto known = _screens.find(name);
    if (known == _screens.end()) return;
    stop();
    if (_active == name) return;
    if (auto old = _screens.find(_active); old != _screens.end()) old->second->removeFromParent();
    _active = name;
    add(known->second);
}

void ScreenNavigator::push(const std::string& name, Transition transition) {
    auto known = _screens.find(name);
    if (known == _screens.end()) return;
    stop();
    // Pushing the active screen again leaves no old screen, so the transition then gets a null
    // from.
    if (auto old = _screens.find(_active); old != _screens.end() && _active != name) _leaving = old->second;
    _active = name;
    insert(0, known->second);
    start(std::move(transition));
}

void ScreenNavigator::cover(Ref<DisplayObject> picture, Transition transition) {
    if (!_screens.contains(_active)) return;
    stop();
    _leaving = make<Sprite3D>();
    _leaving->add(std::move(picture));
    add(_leaving);
    start(std::move(transition));
}

/// Starts the transition; the active screen is already in the tree, below the leaving one.
void ScreenNavigator::start(Transition transition) {
    _transition = std::move(transition);
    if (_leaving) _leaving->setTouchable(false);
    if (!Engine::exists()) return finish();
    // Sets the first frame now, so that the new screen doesn't appear in its final place before
    // the tween's first step.
    show(0);
    _running = Engine::current().scheduler().tween(0, 1, [this](double part) { show(part); },
                                                   {.seconds = _transition ? _transition.seconds : 0,
                                                    .ease = _transition.ease,
                                                    .onComplete = [this] { finish(); }});
}

void ScreenNavigator::show(double part) {
    if (!_transition.show) return;
    float width = hasWidth()         ? setWidth()
                  : Engine::exists() ? Engine::current().stage().stageWidth()
                                     : box().width;
    _transition.show(_leaving.get(), *_screens.at(_active), width, part);
}

/// Ends the transition at once: both screens get their normal look, and the old one is removed.
void ScreenNavigator::stop() {
    if (_running && Engine::exists()) Engine::current().scheduler().cancel(_running);
    if (_running) show(1);
    _running = 0;
    _transition = {};
    // The holder may belong to a stored screen, so touch and alpha are restored for its next use.
    if (Ref<Sprite3D> old = std::exchange(_leaving, {})) {
        old->removeFromParent();
        old->setTouchable(true);
        old->setAlpha(1);
    }
}

void ScreenNavigator::finish() {
    // The handler may drop the last reference to the navigator. As stop() has run by then, it may
    // also push the next screen at once.
    Ref<ScreenNavigator> kept(this);
    stop();
    dispatch(ControlEvent::TRANSITION_COMPLETE);
}

const Class& ScreenNavigator::staticType() {
    static const Class type("kit.controls.ScreenNavigator", &Control::staticType());
    return type;
}

}
