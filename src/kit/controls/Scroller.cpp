/*
 * Scrolls content that is larger than its window, by finger, wheel or call. Two independent Axis
 * objects hold position and motion: a touch is followed through the stage, becomes a drag beyond
 * SLOP, and on release hands its speed to the axes. The scheduler then calls advanceTime() until
 * both rest. draw() alone measures the content, sets maximum and page through fit() and places the
 * content, so code that needs those limits calls measure() first.
 */
#include "kit/controls/Scroller.h"

#include "kit/core/properties.h"
#include "scene/Engine.h"
#include "scene/Painter.h"
#include "scene/Shapes.h"

namespace dunmire::kit {

namespace {

constexpr float SLOP = 10;        ///< distance that a finger may move and still tap
constexpr float CATCH_SPEED = 60; ///< a touch stops content that moves faster, and presses nothing
constexpr float MAXIMUM_SPEED = 6000;
constexpr float RUBBER = 0.4f;   ///< movement beyond an edge, as a share of the finger's movement
constexpr float STIFFNESS = 16;  ///< stiffness of the springs that pull back to edges and pages
constexpr double SETTLING = 0.5; ///< seconds until released content comes to rest
constexpr double MEMORY = 0.1;   ///< seconds of a finger's movement from which its speed is computed
constexpr float WHEEL_LINE = 60;

/// A container that clips its content; its bounds are only those of the visible part.
class Window : public Sprite {
public:
    Window() { setMask(_opening); }
    void resize(float width, float height) { _opening->resize(width, height); }
    Rect ownBounds() const override { return _opening->ownBounds(); }
    // Leaves out the children, so content that reaches beyond the opening doesn't enlarge the
    // bounds of the scroller.
    Rect boundsThrough(const Matrix& matrix) const override { return matrix.apply(ownBounds()); }

private:
    Ref<Quad> _opening = make<Quad>(0, 0);
};

/// The scrolled content, often with many rows of which few are visible.
class Rows : public Sprite {
public:
    void paint(Painter& painter) override {
        for (size_t i = 0; i < childCount(); ++i) {
            // the row is kept alive, because painting it may draw the control and change the list
            Ref<DisplayObject> row(child(i));
            painter.childInSight(*row);
        }
    }
};

}

/// State of the finger that touches the scroller.
struct Scroller::Finger {
    struct Sample {
        // Seconds since the touch began, summed up from the frame times in advanceTime().
        double time;
        Point at;
    };
    int pointer;
    Point start, at;
    WeakRef<Stage> stage;
    WeakRef<DisplayObject> object;
    bool dragging = false;
    double time = 0;
    std::vector<Sample> samples = {};

    // Speed of the content, which is opposite to that of the finger: a finger that moved from x
    // 300 to 250 since a sample 1/12 s old gives 50 / (1/12 + 1/60) = 500 units per second. The
    // added frame stands for the time since the last sample and keeps the divisor above zero;
    // without samples it is the whole duration.
    Point speed() const {
        auto oldest = std::find_if(samples.begin(), samples.end(),
                                   [&](const Sample& sample) { return sample.time > time - MEMORY; });
        // a quick flick can end within one frame, without any sample
        Sample since = oldest == samples.end() ? Sample{time, samples.empty() ? start : at} : *oldest;
        Point speed = (since.at - at) * (1 / float(time - since.time + 1.0 / 60));
        return {std::clamp(speed.x, -MAXIMUM_SPEED, MAXIMUM_SPEED),
                std::clamp(speed.y, -MAXIMUM_SPEED, MAXIMUM_SPEED)};
    }
};

// --- one direction

void Scroller::Axis::start(Motion motion, float to, float speed, double seconds) {
    // All motions are computed from these start values and the elapsed time, not step by step, so
    // the result hardly depends on the frame rate.
    this->motion = motion;
    this->to = to;
    this->speed = speed;
    this->seconds = seconds;
    from = position;
    elapsed = 0;
}

// The derivative of the formulas in advance(), with the tween taken as a cubic ease out. It lets a
// spring take over the speed of a glide without a jolt, and onTouch() tell whether the content is
// moving fast.
float Scroller::Axis::speedNow() const {
    float left = seconds > 0 ? float(1 - elapsed / seconds) : 0;
    switch (motion) {
    case Motion::rest: return 0;
    case Motion::glide: return speed * left;
    case Motion::tween: return 3 * (to - from) * left * left / float(seconds);
    case Motion::spring: {
        float a = from - to, b = speed + STIFFNESS * a, t = float(elapsed);
        return (b - STIFFNESS * (a + b * t)) * std::exp(-STIFFNESS * t);
    }
    }
    return 0;
}

void Scroller::Axis::advance(double by, bool elastic) {
    if (motion == Motion::rest) return;
    elapsed += by;
    // The spring only approaches its goal: released at rest 100 units away, it is still 0.3 units
    // short after 0.5 seconds. Setting the goal here makes the end exact.
    if (elapsed >= seconds) {
        position = to;
        motion = Motion::rest;
        return;
    }
    float part = float(elapsed / seconds), t = float(elapsed);
    switch (motion) {
    case Motion::rest: break;
    case Motion::glide: // slows down evenly, as if by friction
        // At 1000 units per second over 0.5 seconds the content glides 250 units; after half the
        // time it has covered 187.5 of them and still moves at 500.
        position = from + speed * t * (1 - part / 2);
        if (!outside()) break;
        if (elastic) {
            // The spring starts from the position beyond the edge with the speed that is left, so
            // the content first overshoots further and then returns. speedNow() is evaluated
            // before start() replaces the glide's values.
            start(Motion::spring, edge(), speedNow(), SETTLING);
        } else {
            position = edge();
            motion = Motion::rest;
        }
        break;
    case Motion::spring: { // critically damped: returns as fast as possible without swinging
        // a is the distance from the goal at the start, and b is chosen so that the speed at t = 0
        // is exactly speed.
        float a = from - to, b = speed + STIFFNESS * a;
        position = to + (a + b * t) * std::exp(-STIFFNESS * t);
        // A spring also leads to pages, and a fast throw could carry it past the end of the
        // content.
        if (!elastic) position = edge();
        break;
    }
    case Motion::tween: position = from + (to - from) * float(ease::out(part)); break;
    }
}

void Scroller::Axis::grab(bool elastic) {
    motion = Motion::rest;
    // Reverses the RUBBER reduction of drag(), so that content caught beyond an edge doesn't jump.
    // With maximum 500 and position 520, grabbed becomes 500 + 20 / 0.4 = 550, and drag(0) turns
    // that into 520 again.
    grabbed = elastic ? edge() + (position - edge()) / RUBBER : edge();
}

// The distance is the whole way since grab(), not the last step, so a finger that returns to its
// start brings the content back exactly.
void Scroller::Axis::drag(float distance, bool elastic) {
    position = grabbed + distance;
    position = edge() + (elastic ? (position - edge()) * RUBBER : 0);
}

void Scroller::Axis::release(float speed, bool snap) {
    // Beyond an edge the content moved at only RUBBER times the finger's speed, so the spring
    // starts with that share.
    if (outside()) return start(Motion::spring, edge(), speed * RUBBER, SETTLING);
    if (snap && page > 0) {
        // a flick turns one page, however far the finger moved
        float target = position + (std::abs(speed) > 200 ? std::copysign(page / 2, speed) : 0);
        return start(Motion::spring, pagePosition(int(std::lround(target / page))), speed, SETTLING);
    }
    // The goal is where the glide's formula ends, speed times half the duration away, rounded to a
    // whole unit. Slower content stays where it was let go.
    if (std::abs(speed) > CATCH_SPEED)
        start(Motion::glide, std::round(position + speed * float(SETTLING) / 2), speed, SETTLING);
}

void Scroller::Axis::fit(float content, float window, bool resting) {
    page = window;
    maximum = policy == "off" ? 0 : std::max(0.f, content - window);
    // A difference below half a unit counts as rounding, and doesn't make the content scrollable.
    if (maximum < 0.5f) maximum = 0;
    // An axis that is dragged or moving may be outside the range for a while; its release or
    // spring brings it back.
    if (resting) position = edge();
}

// A remainder counts as a page of its own: pages of 300 and maximum 650 give 4. The 0.01 forgives
// rounding, so maximum 601 still gives 3. Before the first fit() page is 0 and the count is 1.
int Scroller::Axis::pageCount() const { return page > 0 ? int(std::ceil(maximum / page - 0.01f)) + 1 : 1; }

int Scroller::Axis::pageIndex() const {
    if (page <= 0) return 0;
    // The last page can be shorter than the others: at position 650 of 650 with pages of 300,
    // rounding would give index 2 instead of 3.
    if (position >= maximum) return pageCount() - 1;
    return std::clamp(int(std::lround(position / page)), 0, pageCount() - 1);
}

// --- the control

Scroller::Scroller() : _window(make<Window>()), _content(make<Rows>()) {
    _window->add(_content);
    add(_window);
    on(SceneEvent::TOUCH, this, &Scroller::onTouch);
    on(SceneEvent::WHEEL, this, &Scroller::onWheel);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &Scroller::cancelTouch);
}

Scroller::~Scroller() {
    if (Engine::exists()) Engine::current().scheduler().remove(this);
}

void Scroller::dispose() {
    if (Engine::exists()) Engine::current().scheduler().remove(this);
    // Dropping the finger directly, not through letGo(), avoids run(), which would add the
    // scroller to the scheduler again.
    _finger = nullptr;
    Control::dispose();
}

float Scroller::maxHorizontalScrollPosition() const {
    measure();
    return _x.maximum;
}
float Scroller::maxVerticalScrollPosition() const {
    measure();
    return _y.maximum;
}
float Scroller::pageWidth() const {
    measure();
    return _x.page;
}
float Scroller::pageHeight() const {
    measure();
    return _y.page;
}
int Scroller::horizontalPageIndex() const {
    measure();
    return _x.pageIndex();
}
int Scroller::verticalPageIndex() const {
    measure();
    return _y.pageIndex();
}
int Scroller::horizontalPageCount() const {
    measure();
    return _x.pageCount();
}
int Scroller::verticalPageCount() const {
    measure();
    return _y.pageCount();
}

// The other axis gets its current position as its goal, so setting one direction also stops a
// motion in the other.
void Scroller::setHorizontalScrollPosition(float value) { scrollToPosition(value, _y.position); }
void Scroller::setVerticalScrollPosition(float value) { scrollToPosition(_x.position, value); }

void Scroller::scrollToPosition(float x, float y, double seconds) {
    measure();
    x = std::clamp(x, 0.f, _x.maximum);
    y = std::clamp(y, 0.f, _y.maximum);
    // The tween starts even if the goal is already reached, because scrollComplete has to follow.
    if (seconds > 0 && Engine::exists()) {
        _x.start(Axis::Motion::tween, x, 0, seconds);
        _y.start(Axis::Motion::tween, y, 0, seconds);
        return run();
    }
    // If a movement was running, its scrollComplete is still owed and comes with the next
    // advanceTime().
    _x.motion = _y.motion = Axis::Motion::rest;
    if (x == _x.position && y == _y.position) return;
    _x.position = x;
    _y.position = y;
    moved();
}

void Scroller::scrollToPage(int horizontal, int vertical, double seconds) {
    measure();
    scrollToPosition(_x.pagePosition(horizontal), _y.pagePosition(vertical), seconds);
}

bool Scroller::isScrolling() const { return _owesComplete || (_finger && _finger->dragging); }

void Scroller::moved() {
    changed();
    dispatch(SceneEvent::SCROLL);
}

void Scroller::run() {
    _owesComplete = true;
    if (Engine::exists()) Engine::current().scheduler().add(this);
}

void Scroller::advanceTime(double seconds) {
    Ref<Scroller> kept(this);
    // While a finger is down, motions pause and only its way is recorded. If the touch ends as a
    // tap, a slow motion continues where it paused.
    if (_finger) {
        _finger->time += seconds;
        _finger->samples.push_back({_finger->time, _finger->at});
        if (_finger->samples.size() > 32) _finger->samples.erase(_finger->samples.begin());
        return;
    }
    float x = _x.position, y = _y.position;
    _x.advance(seconds, _elastic);
    _y.advance(seconds, _elastic);
    if (x != _x.position || y != _y.position) moved();
    // A scroll handler may have disposed the scroller or started another motion, so the state is
    // checked again after moved().
    if (disposed() || _finger || _x.motion != Axis::Motion::rest || _y.motion != Axis::Motion::rest) return;
    // Leaving the scheduler and clearing the debt come before the event, so that a handler can
    // start a new movement that isn't cancelled here.
    Engine::current().scheduler().remove(this);
    if (std::exchange(_owesComplete, false)) dispatch(SceneEvent::SCROLL_COMPLETE);
}

// --- touch

void Scroller::onTouch(TouchEvent& touch) {
    // later phases are taken from the stage, so that they arrive even if the touched row was removed
    if (touch.phase() != TouchEvent::Phase::began || _finger || !isEnabled() || !stage()) return;
    measure();
    if (_x.maximum <= 0 && _y.maximum <= 0) return;
    Point at = touch.in(*this);
    _finger = std::make_unique<Finger>(
        Finger{.pointer = touch.pointer(), .start = at, .at = at, .stage = stage(), .object = touch.object()});
    stage()->on(SceneEvent::TOUCH, this, &Scroller::stage_onTouch);
    // Content that moves fast is caught at once, without waiting for SLOP, so this touch presses
    // no button.
    if (std::abs(_x.speedNow()) > CATCH_SPEED || std::abs(_y.speedNow()) > CATCH_SPEED) takeOver();
    // Even resting content needs the scheduler now, because advanceTime() collects the samples for
    // the speed.
    if (Engine::exists()) Engine::current().scheduler().add(this);
}

void Scroller::takeOver() {
    _finger->dragging = true;
    _x.grab(_elastic);
    _y.grab(_elastic);
    // cancel the touch of buttons between the finger and the scroller
    Ref<DisplayObject> object(_finger->object.get());
    // Stops before the scroller itself, whose own cancelTouch() would let go of the finger it has
    // just taken.
    while (object && object != this) {
        if (auto* control = dynamic_cast<Control*>(object.get())) control->cancelTouch();
        object = object->parent();
    }
}

void Scroller::stage_onTouch(TouchEvent& touch) {
    if (!_finger || touch.pointer() != _finger->pointer) return;
    Ref<Scroller> kept(this);
    switch (touch.phase()) {
    case TouchEvent::Phase::hover:
    case TouchEvent::Phase::began: return;
    case TouchEvent::Phase::left: return letGo(false);
    case TouchEvent::Phase::ended: return letGo(true);
    case TouchEvent::Phase::moved: break;
    }
    _finger->at = touch.in(*this);
    // Positive when the finger moves left or up, which is the direction of growing scroll
    // positions.
    Point way = _finger->start - _finger->at;
    if (!_finger->dragging) {
        if (touch.prevented()) return; // a scroller inside this one follows the finger
        // The stronger direction decides, and only if it can scroll: a way of 12 across and 9 down
        // starts a drag in a horizontal scroller, but not in one that scrolls only vertically.
        bool across = _x.maximum > 0 && std::abs(way.x) > SLOP && std::abs(way.x) >= std::abs(way.y);
        bool down = _y.maximum > 0 && std::abs(way.y) > SLOP && std::abs(way.y) >= std::abs(way.x);
        if (!across && !down) return;
        takeOver();
        // start from where the finger stopped being a tap, so that the content doesn't jump by SLOP
        Point slack{std::clamp(way.x, -SLOP, SLOP), std::clamp(way.y, -SLOP, SLOP)};
        // With a way of 12 the start moves by 10, and the drag begins with 2. Later events measure
        // from the moved start too.
        _finger->start = _finger->start - slack;
        way = way - slack;
    }
    // Tells a scroller around this one, which checks prevented(), to leave the finger alone.
    touch.preventDefault();
    float x = _x.position, y = _y.position;
    if (_x.maximum > 0) _x.drag(way.x, _elastic);
    if (_y.maximum > 0) _y.drag(way.y, _elastic);
    if (x != _x.position || y != _y.position) moved();
}

void Scroller::letGo(bool thrown) {
    if (!_finger) return;
    // _finger is empty from here on, so a nested call returns early and advanceTime() moves the
    // axes again.
    auto finger = std::move(_finger);
    if (finger->stage) finger->stage->off(SceneEvent::TOUCH, this, &Scroller::stage_onTouch);
    if (!finger->dragging) return;
    Point speed = thrown ? finger->speed() : Point{};
    // An axis without room gets no speed, or it would glide away from 0. Speed 0 still springs
    // back to an edge or page.
    _x.release(_x.maximum > 0 ? speed.x : 0, _snapToPages);
    _y.release(_y.maximum > 0 ? speed.y : 0, _snapToPages);
    run();
}

void Scroller::cancelTouch() { letGo(false); }

void Scroller::onWheel(Event& event) {
    if (event.prevented() || _finger || !isEnabled()) return;
    measure();
    // The wheel moves the content sideways only if it can't scroll vertically.
    Axis& axis = _y.maximum > 0 ? _y : _x;
    // Quick wheel steps add up: during a tween to 60, the next line aims at 120, wherever the
    // content is just now.
    float aim = axis.motion == Axis::Motion::tween ? axis.to : axis.position,
          lines = float(-event.data().number());
    float to = _snapToPages
                   ? axis.pagePosition(int(std::lround(aim / std::max(1.f, axis.page))) + (lines > 0 ? 1 : -1))
                   : std::clamp(aim + lines * WHEEL_LINE, 0.f, axis.maximum);
    if (to == aim) return; // at the end of the content the wheel event goes on to the scroller around this one
    event.preventDefault();
    axis.start(Axis::Motion::tween, to, 0, 0.2);
    run();
}

// --- drawing

Rect Scroller::visiblePart(float width, float height) const {
    // An unlimited direction reaches from -1e9 to 1e9, so all content there counts as visible.
    constexpr float endless = 1e9f;
    return {width < 0 ? -endless : _x.position, height < 0 ? -endless : _y.position,
            width < 0 ? 2 * endless : width, height < 0 ? 2 * endless : height};
}

void Scroller::draw() {
    // -1 tells drawContent() that no size was set in that direction; otherwise it gets the size
    // without the padding.
    Point content = drawContent(hasWidth() ? std::max(0.f, setWidth() - _left - _right) : -1,
                                hasHeight() ? std::max(0.f, setHeight() - _top - _bottom) : -1);
    resized(content.x + _left + _right, content.y + _top + _bottom);
    refreshBackground();

    // Read after resized(), because without a set size the box follows from the content.
    float width = std::max(0.f, box().width - _left - _right),
          height = std::max(0.f, box().height - _top - _bottom);
    _window->setPosition(_left, _top);
    static_cast<Window&>(*_window).resize(width, height);
    float x = _x.position, y = _y.position;
    // fit() may correct the positions, so it comes before the content is placed and the scroll
    // values are refreshed.
    _x.fit(content.x, width, !_finger && _x.motion == Axis::Motion::rest);
    _y.fit(content.y, height, !_finger && _y.motion == Axis::Motion::rest);
    _content->setPosition(-_x.position, -_y.position);
    refreshScrollValues();
    if (x != _x.position || y != _y.position) moved(); // the content has become smaller
}

void Scroller::refreshBackground() {
    if (!_background) return;
    // Inserted again in each draw, so that children added since then don't end up behind it.
    insert(0, _background);
    _background->setWidth(box().width);
    _background->setHeight(box().height);
}

void Scroller::setBackgroundSkin(Ref<DisplayObject> skin) {
    if (_background == skin) return;
    if (_background) _background->removeFromParent();
    _background = std::move(skin);
    if (_background) _background->setTouchable(false);
    changed();
}

void Scroller::setHorizontalScrollPolicy(std::string value) {
    _x.policy = std::move(value);
    changed();
}
void Scroller::setVerticalScrollPolicy(std::string value) {
    _y.policy = std::move(value);
    changed();
}
void Scroller::setPaddingLeft(float value) {
    _left = value;
    changed();
}
void Scroller::setPaddingTop(float value) {
    _top = value;
    changed();
}
void Scroller::setPaddingRight(float value) {
    _right = value;
    changed();
}
void Scroller::setPaddingBottom(float value) {
    _bottom = value;
    changed();
}

const Class& Scroller::staticType() {
    using S = Scroller;
    static const Class type =
        Class("kit.controls.Scroller", &Control::staticType())
            .property<&S::horizontalScrollPosition, &S::setHorizontalScrollPosition>("horizontalScrollPosition")
            .property<&S::verticalScrollPosition, &S::setVerticalScrollPosition>("verticalScrollPosition")
            .readable<&S::maxHorizontalScrollPosition>("maxHorizontalScrollPosition")
            .readable<&S::maxVerticalScrollPosition>("maxVerticalScrollPosition")
            .readable<&S::horizontalPageIndex>("horizontalPageIndex")
            .readable<&S::verticalPageIndex>("verticalPageIndex")
            .readable<&S::horizontalPageCount>("horizontalPageCount")
            .readable<&S::verticalPageCount>("verticalPageCount")
            .readable<&S::pageWidth>("pageWidth")
            .readable<&S::pageHeight>("pageHeight")
            .property<&S::snapToPages, &S::setSnapToPages>("snapToPages")
            .property<&S::hasElasticEdges, &S::setHasElasticEdges>("hasElasticEdges")
            .property<&S::horizontalScrollPolicy, &S::setHorizontalScrollPolicy>("horizontalScrollPolicy")
            .property<&S::verticalScrollPolicy, &S::setVerticalScrollPolicy>("verticalScrollPolicy")
            .property<&S::paddingLeft, &S::setPaddingLeft>("paddingLeft")
            .property<&S::paddingTop, &S::setPaddingTop>("paddingTop")
            .property<&S::paddingRight, &S::setPaddingRight>("paddingRight")
            .property<&S::paddingBottom, &S::setPaddingBottom>("paddingBottom")
            .property(skinProperty<S, &S::backgroundSkin, &S::setBackgroundSkin>("backgroundSkin"));
    return type;
}

}
