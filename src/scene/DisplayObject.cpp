/*
 * Holds what objects in the display tree have in common: place, looks, masks, filter and parent.
 * Changes are passed on by spreadUp(), which marks ancestors as old and invalidates objects that
 * are masked by something on the way. Filter and masks sit in `_extras`, which is made on demand
 * and freed by updateSpecial() when nothing needs it. Conversions between spaces multiply matrices
 * up the tree, and hitTest() asks reachable(), and through it the masks, before the object's own
 * shape.
 */
#include "scene/DisplayObject.h"

#include "scene/Extras.h"
#include "scene/Placing.h"
#include "scene/Sprite3D.h"
#include "scene/Stage.h"

namespace dunmire {

DisplayObject::DisplayObject() = default;

// A mask lists the objects it masks by plain pointers, so this object must leave those lists
// before it is gone. The mask cannot go first, because `_extras` holds a Ref to it.
DisplayObject::~DisplayObject() { dropMasks(); }

void DisplayObject::dropMasks() {
    if (_extras && _extras->mask) exchangeMask(_extras->mask, {});
    // Tests `_extras` again, because the first exchange may have freed it.
    if (_extras && _extras->pixelMask) exchangeMask(_extras->pixelMask, {});
}

void DisplayObject::dispose() {
    // Lets only the first call through, also if one of the steps below leads back here.
    if (std::exchange(_disposed, true)) return;
    // The parent may hold the last other Ref; without this one, removal could destroy the object
    // in the middle of the method.
    Ref<DisplayObject> kept(this);
    removeFromParent();
    dropMasks();
    setFilter({});
    removeListeners();
    expire();
}

// --- place

void DisplayObject::updateMatrix() const { newMatrix(); }

float DisplayObject::width() const { return boundsThrough(matrix()).width; }
float DisplayObject::height() const { return boundsThrough(matrix()).height; }

void DisplayObject::setWidth(float value) {
    // width() includes the scale, so it is measured at scale 1: an object 50 wide that shall be
    // 200 gets scale 4. If it has no width, the scale stays 1, which avoids a division by zero.
    setScaleX(1);
    if (float natural = width(); natural > 0) setScaleX(value / natural);
}

void DisplayObject::setHeight(float value) {
    setScaleY(1);
    if (float natural = height(); natural > 0) setScaleY(value / natural);
}

void DisplayObject::alignPivot(float horizontal, float vertical) {
    Rect own = ownBounds();
    // The arguments are shares of the object's own bounds: with x = 10, a width of 40 and 0.5, the
    // pivot lies at 30.
    setPivot(own.x + own.width * horizontal, own.y + own.height * vertical);
}

// --- looks

void DisplayObject::setAlpha(float value) {
    if (_alpha == value) return;
    _alpha = value;
    invalidateAbove();
}

void DisplayObject::setVisible(bool value) {
    if (_visible == value) return;
    _visible = value;
    invalidateAbove();
}

void DisplayObject::setBlendMode(BlendMode mode) {
    if (_blendMode == mode) return;
    _blendMode = mode;
    invalidateAbove();
}

// The reference is valid only until updateSpecial() finds the extras unused and frees them.
DisplayObject::Extras& DisplayObject::extras() {
    if (!_extras) _extras = std::make_unique<Extras>();
    return *_extras;
}

// Must follow every change of filter, masks or `masked`. An inverted flag alone does not keep the
// extras, so it returns to false when they are freed. TURNED objects stay SPECIAL even without
// extras.
void DisplayObject::updateSpecial() {
    bool needed =
        _extras && (_extras->filter || _extras->mask || _extras->pixelMask || !_extras->masked.empty());
    if (!needed) _extras = nullptr;
    _state = uint8_t(needed || (_state & TURNED) ? _state | SPECIAL : _state & ~SPECIAL);
    invalidateAbove();
}

Filter* DisplayObject::filter() const { return _extras ? _extras->filter.get() : nullptr; }
DisplayObject* DisplayObject::mask() const { return _extras ? _extras->mask.get() : nullptr; }
bool DisplayObject::maskInverted() const { return _extras && _extras->maskInverted; }

void DisplayObject::setFilter(Ref<Filter> filter) {
    if (this->filter() == filter.get()) return;
    extras().filter = std::move(filter);
    updateSpecial();
}

void DisplayObject::setMask(Ref<DisplayObject> mask) {
    if (this->mask() == mask.get()) return;
    exchangeMask(extras().mask, std::move(mask));
}

// `place` is the member of this object's extras that shall change, either `mask` or `pixelMask`.
// An empty `mask` only removes the old one.
void DisplayObject::exchangeMask(Ref<DisplayObject>& place, Ref<DisplayObject> mask) {
    // an ancestor cannot be the mask, because the two objects would hold each other for ever
    if (mask && mask->contains(this)) return;
    if (mask) {
        mask->extras().masked.push_back(this);
        mask->_state |= MASKING;
        mask->updateSpecial();
    }
    // `old` keeps the former mask alive until it has been unregistered, even if `place` held its
    // last Ref.
    Ref<DisplayObject> old = std::exchange(place, std::move(mask));
    if (old) {
        auto& masked = old->extras().masked;
        // Erases one entry only: an object that is both `mask` and `pixelMask` is listed twice and
        // must stay listed for the other use.
        masked.erase(std::find(masked.begin(), masked.end(), this));
        if (masked.empty()) old->_state &= uint8_t(~MASKING);
        old->updateSpecial();
    }
    invalidate();
    // Comes last, because it may free the extras that `place` refers to.
    updateSpecial();
}

void DisplayObject::setMaskInverted(bool value) {
    if (maskInverted() == value) return;
    extras().maskInverted = value;
    invalidate();
}

// --- tree

const std::string& DisplayObject::name() const {
    static const std::string none;
    return _name ? *_name : none;
}

void DisplayObject::setName(std::string name) {
    if (name.empty())
        _name = nullptr;
    else if (_name)
        *_name = std::move(name);
    else
        _name = std::make_unique<std::string>(std::move(name));
}

// The cast is unchecked and relies on `_parent` being a Sprite.
Sprite* DisplayObject::parent() const { return static_cast<Sprite*>(_parent); }

EventDispatcher* DisplayObject::bubbleParent() const { return _parent; }

const DisplayObject& DisplayObject::root() const {
    const DisplayObject* top = this;
    while (top->_parent) top = top->_parent;
    return *top;
}

Stage* DisplayObject::stage() const {
    const DisplayObject& top = root();
    // The STAGE bit replaces a dynamic_cast, so it may be set only in a Stage. Null if the topmost
    // ancestor is something else.
    return top._state & STAGE ? const_cast<Stage*>(static_cast<const Stage*>(&top)) : nullptr;
}

// An object contains itself, which is how exchangeMask() refuses an object as its own mask. Null
// gives false.
bool DisplayObject::contains(const DisplayObject* object) const {
    while (object && object != this) object = object->_parent;
    return object == this;
}

Ref<DisplayObject> DisplayObject::removeFromParent() {
    return _parent ? parent()->remove(this) : Ref<DisplayObject>();
}

void DisplayObject::spreadUp() {
    constexpr uint8_t both = PICTURE_OLD | BOUNDS_OLD;
    DisplayObject* object = this;
    while (true) {
        // Whatever changes inside a mask changes the look of the objects under it, so this is
        // tested for the object itself and for each ancestor that is newly marked.
        if (object->_state & MASKING) {
            for (DisplayObject* masked : object->_extras->masked) {
                // skip objects that are invalid already, because two objects may mask each other
                if ((masked->_state & both) != both) masked->invalidate();
            }
        }
        object = object->_parent;
        // Stops at an ancestor with both flags, relying on everything above it having been told
        // already. Many changes in one branch therefore climb the tree only once. Code that clears
        // the flags has to keep this rule.
        if (!object || (object->_state & both) == both) return;
        object->_state |= both;
    }
}

// --- spaces

Rect DisplayObject::bounds(const DisplayObject* space) const {
    return space == this ? ownBounds() : boundsThrough(matrixTo(space));
}

Matrix DisplayObject::matrixTo(const DisplayObject* space) const {
    Matrix up;
    const DisplayObject* object = this;
    // Each parent is multiplied from the left, so a point passes through the innermost matrix
    // first. Without scaling or rotation, x = 10 in a parent at x = 100 gives 110. The topmost
    // ancestor's own matrix is left out: its inner space is the global one, which null stands for.
    for (; object->_parent && object != space; object = object->_parent) up = object->matrix() * up;
    if (object == space || !space) return up;
    // the way leads up to the topmost ancestor, then down to `space`
    return space->matrixTo(nullptr).inverse() * up;
}

Point DisplayObject::localToGlobal(Point local) const {
    return Sprite3D::anyTurned() ? Sprite3D::seen(*this, local) : matrixTo(nullptr).apply(local);
}

Point DisplayObject::globalToLocal(Point global) const {
    return Sprite3D::anyTurned() ? Sprite3D::found(*this, global) : matrixTo(nullptr).inverse().apply(global);
}

bool DisplayObject::shownBy(const DisplayObject* mask, bool inverted, Point local) const {
    if (!mask) return true;
    // A mask without a parent is placed in the space of the object it masks; one with a parent
    // stays where the tree puts it.
    Matrix place = mask->_parent ? mask->matrixTo(this) : mask->matrix();
    // A flat matrix cannot be inverted, so it is tested first. Such a mask covers no point: it
    // hides everything, or nothing if inverted.
    return (!place.flat() && mask->covers(place.inverse().apply(local))) != inverted;
}

bool DisplayObject::reachable(Point local) const {
    if (!_visible || !_touchable || _disposed) return false;
    // With two masks, both must show the point.
    return !_extras || (shownBy(_extras->mask.get(), _extras->maskInverted, local) &&
                        shownBy(_extras->pixelMask.get(), _extras->pixelMaskInverted, local));
}

DisplayObject* DisplayObject::hitTest(Point local) {
    return reachable(local) && covers(local) ? this : nullptr;
}

// --- named properties

namespace {

// The getter of "blendMode" uses the mode's number as index, so the order must be that of the
// enum.
constexpr std::pair<BlendMode, const char*> BLEND_MODES[] = {
    {BlendMode::normal, "normal"}, {BlendMode::add, "add"},     {BlendMode::multiply, "multiply"},
    {BlendMode::screen, "screen"}, {BlendMode::erase, "erase"}, {BlendMode::overlay, "overlay"},
    {BlendMode::none, "none"},
};

}

const Class& DisplayObject::staticType() {
    // Built at the first call, so a derived class can name its base regardless of the order in
    // which globals are initialised.
    static const Class type = [] {
        Class display("scene.display.DisplayObject", nullptr);
        display.property<&DisplayObject::x, &DisplayObject::setX>("x")
            .property<&DisplayObject::y, &DisplayObject::setY>("y")
            .property<&DisplayObject::scaleX, &DisplayObject::setScaleX>("scaleX")
            .property<&DisplayObject::scaleY, &DisplayObject::setScaleY>("scaleY")
            .property<&DisplayObject::scale, &DisplayObject::setScale>("scale")
            .property<&DisplayObject::rotation, &DisplayObject::setRotation>("rotation")
            .property<&DisplayObject::skewX, &DisplayObject::setSkewX>("skewX")
            .property<&DisplayObject::skewY, &DisplayObject::setSkewY>("skewY")
            .property<&DisplayObject::pivotX, &DisplayObject::setPivotX>("pivotX")
            .property<&DisplayObject::pivotY, &DisplayObject::setPivotY>("pivotY")
            .property<&DisplayObject::width, &DisplayObject::setWidth>("width")
            .property<&DisplayObject::height, &DisplayObject::setHeight>("height")
            .property<&DisplayObject::alpha, &DisplayObject::setAlpha>("alpha")
            .property<&DisplayObject::visible, &DisplayObject::setVisible>("visible")
            .property<&DisplayObject::touchable, &DisplayObject::setTouchable>("touchable")
            .property<&DisplayObject::useHandCursor, &DisplayObject::setUseHandCursor>("useHandCursor")
            .property<&DisplayObject::filter, &DisplayObject::setFilter>("filter")
            .property<&DisplayObject::mask, &DisplayObject::setMask>("mask")
            .property<&DisplayObject::maskInverted, &DisplayObject::setMaskInverted>("maskInverted")
            .property<&DisplayObject::name, &DisplayObject::setName>("name")
            .readable<&DisplayObject::parent>("parent")
            .readable<&DisplayObject::stage>("stage");
        display.property({
            .name = "blendMode",
            .get = [](const Object& object) -> Value {
                return BLEND_MODES[int(static_cast<const DisplayObject&>(object).blendMode())].second;
            },
            .set =
                [](Object& object, const Value& value) {
                    // An unknown name matches no entry and leaves the mode as it is.
                    for (auto [mode, name] : BLEND_MODES) {
                        if (value.text() == name) static_cast<DisplayObject&>(object).setBlendMode(mode);
                    }
                },
        });
        return display;
    }();
    return type;
}

}
