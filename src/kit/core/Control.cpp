/*
 * Draws controls lazily and gives them a size of their own. changed() marks a control and puts it
 * into one shared queue, whose RENDER listener calls validate() before the frame is shown.
 * validate() goes through measure() to draw(), and draw() ends in resized(), which stores the size
 * and tells the nearest control above. Size getters call measure() themselves, so their result is
 * current even between frames. The flags for changed, queued and drawing keep these paths from
 * calling each other endlessly.
 */
#include "kit/core/Control.h"

#include "scene/Engine.h"

namespace dunmire::kit {

namespace {

/// The controls that have changed since the last frame. Draws them before the next frame is shown.
class Waiting : public Object {
public:
    void add(Control& control) {
        if (!Engine::exists()) return; // without an engine, call validate() to draw a control
        // The listener belongs to one engine, so it is registered again when that engine is gone
        // or another one has become current.
        if (!_engine || _engine.get() != &Engine::current()) {
            _engine = &Engine::current();
            _engine->on(SceneEvent::RENDER, this, &Waiting::engine_onRender);
        }
        _controls.emplace_back(&control);
    }

    void engine_onRender() {
        // drawing a control may change others; at most 8 rounds, so that an endless change doesn't block the
        // frame
        for (int round = 0; round < 8 && !_controls.empty(); ++round) {
            // The queue is emptied before the loop, because validate() can add controls and a
            // growing vector would invalidate the iterators. What is added now is drawn in the
            // next round, or in the next frame after the last round.
            for (const auto& control : std::exchange(_controls, {})) {
                if (control) control->validate();
            }
        }
    }

private:
    WeakRef<Engine> _engine;
    std::vector<WeakRef<Control>> _controls;
};

Waiting& waiting() {
    static Waiting waiting;
    return waiting;
}

}

// _changed already starts as true; the call is needed to queue the control for its first drawing.
Control::Control() { changed(); }
Control::~Control() = default;

// --- size

void Control::measure() const {
    auto& self = const_cast<Control&>(*this);
    // A size getter that is called inside draw() returns here and gets the last stored size
    // instead of starting draw() again.
    if (!_changed || _drawing || disposed()) return;
    // Keeps the control alive if code run by draw() releases the last other reference to it.
    Ref<Control> kept(&self);
    self._drawing = true;
    // a control may change itself while it draws and then draws again, but at most three times
    for (int round = 0; round < 3 && _changed && !disposed(); ++round) {
        self._changed = false;
        self.draw();
    }
    self._drawing = false;
    // Must follow the reset of _drawing, because changed() queues nothing while that flag is set.
    if (_changed) self.changed();
}

void Control::validate() {
    // Reset before drawing, so that the changed() at the end of measure() can queue the control
    // again.
    _queued = false;
    if (disposed()) return;
    Ref<Control> kept(this);
    measure();
    if (_created || _drawing) return;
    // Set before the dispatch, so that a listener that calls validate() doesn't cause a second
    // event.
    _created = true;
    dispatch(ControlEvent::CREATION_COMPLETE);
}

void Control::changed() {
    _changed = true;
    // During drawing the mark alone is enough, because the loop in measure() checks it after each
    // draw().
    if (_queued || _drawing) return;
    _queued = true;
    waiting().add(*this);
}

void Control::draw() {
    Rect content = Sprite::ownBounds();
    resized(content.right(), content.bottom());
}

void Control::resized(float contentWidth, float contentHeight) {
    float width = hasWidth() ? _setWidth : std::max(0.f, contentWidth),
          height = hasHeight() ? _setHeight : std::max(0.f, contentHeight);
    if (width == _width && height == _height) return;
    // only update a pivot that alignPivot() has set
    bool aligned = _alignX >= 0 && pivotX() == _width * _alignX && pivotY() == _height * _alignY;
    _width = width;
    _height = height;
    invalidate();
    if (aligned) setPivot(_width * _alignX, _height * _alignY);
    // Only the nearest control above is told; it passes the news on if its own size changes in
    // turn. If it is drawing, it is left alone, or arranging its children would mark it as changed
    // again.
    for (Sprite* above = parent(); above; above = above->parent()) {
        auto* control = dynamic_cast<Control*>(above);
        if (!control) continue;
        if (!control->_drawing) control->childResized();
        break;
    }
}

void Control::childResized() {
    if (!hasWidth() || !hasHeight()) changed();
}

void Control::childrenChanged() {
    if (!_drawing) childResized();
}

float Control::width() const {
    measure();
    // The result includes the scale: an unrotated box of width 100 at scaleX 2 gives 200.
    return matrix().apply(box()).width;
}

float Control::height() const {
    measure();
    return matrix().apply(box()).height;
}

void Control::setWidth(float value) {
    // The value is in the parent's space, so the scale is divided out: 200 at scaleX 2 stores 100.
    // A scale of 0 leaves the value as it is.
    float scale = std::abs(scaleX());
    float width = scale > 0 ? value / scale : value;
    // Written as a negation so that NaN is rejected too. Negative values stand for "not set" and
    // can't be passed in.
    if (!(width >= 0) || width == _setWidth) return;
    _setWidth = width;
    changed();
}

void Control::setHeight(float value) {
    float scale = std::abs(scaleY());
    float height = scale > 0 ? value / scale : value;
    if (!(height >= 0) || height == _setHeight) return;
    _setHeight = height;
    changed();
}

void Control::setSize(float width, float height) {
    setWidth(width);
    setHeight(height);
}

void Control::alignPivot(float horizontal, float vertical) {
    _alignX = horizontal;
    _alignY = vertical;
    measure();
    setPivot(_width * _alignX, _height * _alignY);
}

Rect Control::ownBounds() const {
    measure();
    return box().united(Sprite::ownBounds());
}

// --- state

void Control::setEnabled(bool value) {
    if (_enabled == value) return;
    _enabled = value;
    changed();
}

void Control::addStyleName(std::string name) {
    if (!hasStyleName(name)) _styleNames.push_back(std::move(name));
}

bool Control::hasStyleName(std::string_view name) const {
    return std::find(_styleNames.begin(), _styleNames.end(), name) != _styleNames.end();
}

DisplayObject* Control::hitTest(Point local) {
    measure();
    // A disabled control hides its children from touches, but if it is solid it can still be hit
    // itself.
    if (_enabled) {
        if (DisplayObject* hit = Sprite::hitTest(local)) return hit;
    }
    return isSolid() && box().contains(local) && reachable(local) ? this : nullptr;
}

const Class& Control::staticType() {
    static const Class type = Class("kit.core.Control", &Sprite::staticType())
                                  .property<&Control::isEnabled, &Control::setEnabled>("isEnabled");
    return type;
}

}
