/*
 * Small helpers for display objects: filters, masks, centring, fading, and access to the named
 * children of a layout. The last group casts the layout to Sprite, which gives null for a null
 * layout too, so both cases end without effect.
 */
#include "views/scene/display/DisplayObjectUtil.h"

#include "Qel.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "scene/Shapes.h"
#include "scene/Text.h"

namespace dunmire::DisplayObjectUtil {

void setFilter(DisplayObject* target, Ref<Filter> filter) {
    if (target && Engine::current().running()) target->setFilter(std::move(filter));
}

void setCircleMaskTo(DisplayObject& icon) {
    auto circle = make<Shape>();
    // For an icon 80 wide this is a circle of radius 40 around the point (40, 40).
    const float radius = icon.ownBounds().width / 2;
    circle->circle({radius, radius}, radius);
    icon.setMask(circle);
}

void setHorizontalToCenter(const DisplayObject& target1, DisplayObject& target2) {
    // With target1 at 10 and 100 wide, a target2 of width 40 goes to 10 + 30 = 40. Both need the
    // same parent, as x counts from there.
    target2.setX(target1.x() + (target1.width() - target2.width()) / 2);
}

void setVerticalToCenter(const DisplayObject& target1, DisplayObject& target2) {
    target2.setY(target1.y() + (target1.height() - target2.height()) / 2);
}

void fadeAway(const Ref<DisplayObject>& object, double seconds, double delay) {
    // The callback holds a reference of its own, so the object lives until the fade is over.
    Qel::scheduler().tween(object.get(), {{"alpha", 0}},
                           {.seconds = seconds, .delay = delay, .onComplete = [object] {
                                Qel::uiManager()->disposeInstance(object);
                            }});
}

void setVisible(const DisplayObject* layout, std::string_view name, bool visible) {
    const auto* container = dynamic_cast<const Sprite*>(layout);
    if (DisplayObject* child = container ? container->child(name) : nullptr) child->setVisible(visible);
}

void setText(const DisplayObject* layout, std::string_view name, const std::string& text) {
    const auto* container = dynamic_cast<const Sprite*>(layout);
    if (auto* child = container ? container->child<TextField>(name) : nullptr) child->setText(text);
}

void setHtmlText(const DisplayObject* layout, std::string_view name, const std::string& text) {
    const auto* container = dynamic_cast<const Sprite*>(layout);
    auto* child = container ? container->child<TextField>(name) : nullptr;
    if (!child) return;
    // The field stays in HTML mode, so a later setText() on it is read as HTML too.
    child->setHtml(true);
    child->setText(text);
}

}
