#pragma once
#include "scene/DisplayObject.h"

#include <span>
#include <vector>

namespace dunmire {

/// A display object with children. Later children are drawn above earlier ones.
class Sprite : public DisplayObject {
public:
    Sprite();
    ~Sprite() override;
    void dispose() override;

    /// Creates a child on top of the others and returns it:  auto& title = add<TextField>(200, 40, "Bonus");
    template <typename T, typename... Arguments>
    T& add(Arguments&&... arguments) {
        Ref<T> child = make<T>(std::forward<Arguments>(arguments)...);
        add(child);
        return *child;
    }
    /// Adds a child on top of the others, and removes it from its old parent.
    void add(Ref<DisplayObject> child) { insert(childCount(), std::move(child)); }
    void insert(size_t index, Ref<DisplayObject> child);
    /// Removes the child and returns its reference; null if it isn't a child of this container.
    Ref<DisplayObject> remove(DisplayObject* child);
    Ref<DisplayObject> removeAt(size_t index);
    void removeAll(size_t from = 0);
    /// Removes and disposes the children from this index on.
    void disposeAll(size_t from = 0);

    size_t childCount() const { return _children.size(); }
    DisplayObject* child(size_t index) const {
        return index < _children.size() ? _children[index].get() : nullptr;
    }
    /// The first direct child with this name, or null.
    DisplayObject* child(std::string_view name) const;
    /// The first direct child with this name as a T; null if it has another type.
    template <typename T>
    T* child(std::string_view name) const {
        return dynamic_cast<T*>(child(name));
    }
    int indexOf(const DisplayObject* child) const; ///< -1 if the object is not a child
    void setIndex(DisplayObject* child, size_t index);
    void swap(DisplayObject* a, DisplayObject* b);
    std::span<const Ref<DisplayObject>> children() const { return _children; }

    Rect ownBounds() const override;
    Rect paintedBounds() const override;
    Rect boundsThrough(const Matrix& matrix) const override;
    DisplayObject* hitTest(Point local) override;
    bool covers(Point local) const override;
    bool fillsBounds() const override;
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Called after a child was added or removed.
    virtual void childrenChanged() {}

private:
    std::vector<Ref<DisplayObject>> takeAll(size_t from);
    static void announce(DisplayObject& top, const char* event, bool onStage);

    std::vector<Ref<DisplayObject>> _children;
    mutable Rect _bounds;
};

}
