/*
 * Measures the visible children, lets the layout move and resize their rectangles, and carries the
 * differences over to the children. While the group is on a stage, each frame event asks for a
 * redraw. The background takes no part in the arrangement and is fitted last.
 */
#include "kit/controls/LayoutGroup.h"

#include "kit/core/properties.h"
#include "scene/Stage.h"

namespace dunmire::kit {

LayoutGroup::LayoutGroup() {
    on(SceneEvent::ADDED_TO_STAGE, this, &LayoutGroup::onAdded);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &LayoutGroup::onRemoved);
}

// checks its children every frame, because plain display objects dispatch no event when their size changes
void LayoutGroup::onAdded() {
    _stage = stage();
    stage()->on(SceneEvent::FRAME, this, &LayoutGroup::changed);
}

void LayoutGroup::onRemoved() {
    // The stage remembered by onAdded() is used; the weak reference is null if it no longer
    // exists.
    if (_stage) _stage->off(SceneEvent::FRAME, this, &LayoutGroup::changed);
}

void LayoutGroup::setLayout(Ref<Layout> layout) {
    _layout = std::move(layout);
    changed();
}

void LayoutGroup::setBackgroundSkin(Ref<DisplayObject> skin) {
    if (_background) _background->removeFromParent();
    _background = std::move(skin);
    if (_background) insert(0, _background);
    changed();
}

void LayoutGroup::draw() {
    std::vector<Rect> places;
    std::vector<DisplayObject*> items;
    for (const auto& child : children()) {
        // If the background were measured, the group could never become smaller than its own skin.
        if (child == _background || !child->visible()) continue;
        items.push_back(child.get());
        places.push_back(child->bounds(this));
    }
    if (_layout) {
        std::vector<Rect> before = places;
        Room taken = _layout->arrange(places, {hasWidth() ? setWidth() : -1, hasHeight() ? setHeight() : -1});
        for (size_t i = 0; i < items.size(); ++i) {
            if (places[i].width != before[i].width) items[i]->setWidth(places[i].width);
            if (places[i].height != before[i].height) items[i]->setHeight(places[i].height);
            // Moved by the difference, because a child's position needn't be the corner of its
            // bounds: with x 10 and bounds from 4, a place at 0 gives x 6.
            items[i]->setPosition(items[i]->x() + places[i].x - before[i].x,
                                  items[i]->y() + places[i].y - before[i].y);
        }
        resized(taken.width, taken.height);
    } else {
        Rect all;
        for (const Rect& place : places) all = all.united(place);
        // Measured from the group's origin, so a single child at 30 with width 50 makes the group
        // 80 wide.
        resized(all.right(), all.bottom());
    }
    // Comes after resized(), so that box() holds the size of this pass.
    if (_background) {
        _background->setWidth(box().width);
        _background->setHeight(box().height);
    }
}

const Class& LayoutGroup::staticType() {
    using G = LayoutGroup;
    static const Class type =
        Class("kit.controls.LayoutGroup", &Control::staticType())
            .property<&G::layout, &G::setLayout>("layout")
            .property(skinProperty<G, &G::backgroundSkin, &G::setBackgroundSkin>("backgroundSkin"));
    return type;
}

}
