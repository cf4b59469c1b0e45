#include "scene/Sprite.h"

#include "scene/Filter.h"
#include "scene/Painter.h"

namespace dunmire {

namespace {

/// Calls a function for each child. A control may have to draw itself to know its bounds, and listeners may
/// then change the tree. So the loop uses an index and holds the current child.
template <typename Call>
void eachChild(const std::vector<Ref<DisplayObject>>& children, Call call) {
    for (size_t i = 0; i < children.size(); ++i) {
        Ref<DisplayObject> child = children[i];
        call(*child);
    }
}

}

/// Dispatches an event on the object and all descendants that listen to it. Listeners may change the tree;
/// objects that have left the stage meanwhile, or returned to it, get no event.
void Sprite::announce(DisplayObject& top, const char* event, bool onStage) {
    std::vector<Ref<DisplayObject>> hearing;
    auto collect = [&](auto& self, DisplayObject& object) -> void {
        if (object.hasListener(event)) hearing.emplace_back(&object);
        if (!(object._state & CONTAINER)) return;
        for (const auto& child : static_cast<Sprite&>(object)._children) self(self, *child);
    };
    collect(collect, top);
    for (const auto& object : hearing) {
        if ((object->stage() != nullptr) == onStage) object->dispatch(event);
    }
}

Sprite::Sprite() { _state |= CONTAINER; }

Sprite::~Sprite() {
    for (const auto& child : _children) child->_parent = nullptr;
}

void Sprite::dispose() {
    if (disposed()) return;
    Ref<Sprite> kept(this);
    // ends itself first, so that no listener of a child finds an incomplete tree on the stage
    DisplayObject::dispose();
    disposeAll();
}

void Sprite::insert(size_t index, Ref<DisplayObject> child) {
    // a disposed container still takes children, because the caller goes on to use them; they are released with
    // it
    if (!child || child->disposed() || child->contains(this)) return;
    if (child->_parent == this) {
        setIndex(child.get(), index);
        return;
    }
    Ref<Sprite> kept(this);
    child->removeFromParent();
    // a listener of the removal may have moved or disposed the child
    if (child->_parent || child->disposed() || child->contains(this)) return;
    child->_parent = this;
    DisplayObject* added = child.get();
    _children.insert(_children.begin() + ptrdiff_t(std::min(index, _children.size())), std::move(child));
    added->invalidate();
    childrenChanged();
    if (stage()) announce(*added, SceneEvent::ADDED_TO_STAGE, true);
}

Ref<DisplayObject> Sprite::remove(DisplayObject* child) {
    if (!child || child->_parent != this) return {};
    return removeAt(size_t(indexOf(child)));
}

Ref<DisplayObject> Sprite::removeAt(size_t index) {
    if (index >= _children.size()) return {};
    bool shown = stage() != nullptr;
    Ref<DisplayObject> child = std::move(_children[index]);
    child->invalidateAbove();
    _children.erase(_children.begin() + ptrdiff_t(index));
    child->_parent = nullptr;
    childrenChanged();
    if (shown) announce(*child, SceneEvent::REMOVED_FROM_STAGE, false);
    return child;
}

std::vector<Ref<DisplayObject>> Sprite::takeAll(size_t from) {
    if (from >= _children.size()) return {};
    bool shown = stage() != nullptr;
    auto first = _children.begin() + ptrdiff_t(from);
    std::vector<Ref<DisplayObject>> taken(std::make_move_iterator(first),
                                          std::make_move_iterator(_children.end()));
    _children.erase(first, _children.end());
    for (const auto& child : taken) child->_parent = nullptr;
    invalidate();
    for (const auto& child : taken) {
        if (shown) announce(*child, SceneEvent::REMOVED_FROM_STAGE, false);
    }
    return taken;
}

void Sprite::removeAll(size_t from) { takeAll(from); }

void Sprite::disposeAll(size_t from) {
    for (const auto& child : takeAll(from)) child->dispose();
}

DisplayObject* Sprite::child(std::string_view name) const {
    for (const auto& child : _children) {
        if (child->name() == name) return child.get();
    }
    return nullptr;
}

int Sprite::indexOf(const DisplayObject* child) const {
    if (!child || child->_parent != this) return -1;
    for (size_t i = 0; i < _children.size(); ++i) {
        if (_children[i] == child) return int(i);
    }
    return -1;
}

void Sprite::setIndex(DisplayObject* child, size_t index) {
    int old = indexOf(child);
    if (old < 0) return;
    auto from = _children.begin() + old,
         to = _children.begin() + ptrdiff_t(std::min(index, _children.size() - 1));
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    child->invalidateAbove();
}

void Sprite::swap(DisplayObject* a, DisplayObject* b) {
    int first = indexOf(a), second = indexOf(b);
    if (first < 0 || second < 0) return;
    std::swap(_children[size_t(first)], _children[size_t(second)]);
    a->invalidateAbove();
}

Rect Sprite::ownBounds() const {
    if (_state & BOUNDS_OLD) {
        _state &= uint8_t(~BOUNDS_OLD);
        Rect all;
        eachChild(_children,
                  [&](DisplayObject& child) { all = all.united(child.boundsThrough(child.matrix())); });
        _bounds = all;
    }
    return _bounds;
}

Rect Sprite::paintedBounds() const {
    Rect all = ownBounds();
    eachChild(_children, [&](DisplayObject& child) {
        if (!child._visible || child.mask()) return;
        Rect painted = child.matrix().apply(child.paintedBounds());
        all = all.united(child.filter() ? child.filter()->padded(painted) : painted);
    });
    return all;
}

Rect Sprite::boundsThrough(const Matrix& matrix) const {
    // always called, because ownBounds() makes later changes of the children reach the ancestors
    Rect own = ownBounds();
    if (matrix.b == 0 && matrix.c == 0) return matrix.apply(own);
    // for a rotated container, unite the children's bounds; the transformed rectangle would be too large
    Rect all;
    eachChild(_children,
              [&](DisplayObject& child) { all = all.united(child.boundsThrough(matrix * child.matrix())); });
    return all;
}

DisplayObject* Sprite::hitTest(Point local) {
    if (!reachable(local)) return nullptr;
    for (size_t i = _children.size(); i-- > 0;) {
        if (i >= _children.size()) continue; // a child's hitTest() may have removed children, see eachChild
        Ref<DisplayObject> child = _children[i];
        if ((child->_state & MASKING) || !child->_visible || !child->_touchable || child->matrix().flat())
            continue;
        if (auto* hit = child->hitTest(child->matrix().inverse().apply(local))) return hit;
    }
    return nullptr;
}

bool Sprite::covers(Point local) const {
    return std::any_of(_children.begin(), _children.end(), [&](const auto& child) {
        return child->_visible && !child->matrix().flat() &&
               child->covers(child->matrix().inverse().apply(local));
    });
}

bool Sprite::fillsBounds() const {
    if (_children.size() != 1 || !_children[0]->_visible) return false;
    const Matrix& m = _children[0]->matrix();
    return ((m.b == 0 && m.c == 0) || (m.a == 0 && m.d == 0)) && _children[0]->fillsBounds();
}

void Sprite::paint(Painter& painter) {
    for (size_t i = 0; i < _children.size(); ++i) {
        // only containers compute bounds while painting, which may change the tree, see eachChild
        Ref<DisplayObject> kept(_children[i]->_state & CONTAINER ? _children[i].get() : nullptr);
        painter.child(*_children[i]);
    }
}

const Class& Sprite::staticType() {
    static const Class type("scene.display.Sprite", &DisplayObject::staticType());
    return type;
}

}
