/*
 * Keeps page backgrounds as children of the list and moves them with the horizontal scroll
 * position. Each scroll update hides them all and then shows the one or two that are needed, so
 * one object can serve several pages.
 */
#include "orvo/scene/ui/PageList.h"

#include "base/Loose.h"

namespace dunmire {

template <typename Call>
void PageList::eachBackground(Call call) const {
    for (const Value& background : _backgrounds.items()) {
        if (auto* object = background.handle<DisplayObject>()) call(*object);
    }
}

void PageList::dispose() {
    eachBackground([](DisplayObject& background) { background.dispose(); });
    _backgrounds = {};
    List::dispose();
}

void PageList::setPageBackground(Value backgrounds) {
    // Must run before the assignment, because eachBackground() reads the current list.
    eachBackground([](DisplayObject& background) { background.removeFromParent(); });
    _backgrounds = std::move(backgrounds);
    eachBackground([this](DisplayObject& background) {
        background.setTouchable(false);
        add(Ref<DisplayObject>(&background));
    });
    changed();
}

void PageList::setPageProperties(Value properties) {
    _properties = std::move(properties);
    changed();
}

void PageList::refreshBackground() {
    // Each background goes to the very back in turn, so the last one ends up rearmost.
    eachBackground([this](DisplayObject& background) { setIndex(&background, 0); });
    List::refreshBackground();
}

void PageList::show(int page, float x, float y) {
    // With 2 backgrounds, page 3 uses index 1; negative pages count as page 0. The list must not
    // be empty, which refreshScrollValues() checks.
    auto index = size_t(std::max(0, page)) % _backgrounds.size();
    auto* background = _backgrounds[index].handle<DisplayObject>();
    if (!background) return;
    background->setVisible(true);
    background->setPosition(x, y);
}

void PageList::refreshScrollValues() {
    List::refreshScrollValues();
    if (_backgrounds.empty()) return;
    eachBackground([](DisplayObject& background) { background.setVisible(false); });
    float position = horizontalScrollPosition(), width = pageWidth();
    // Prevents a division by zero before the page width is known; the backgrounds stay hidden.
    if (width <= 0) return;
    float x = paddingLeft() + float(toInt32(_properties["x"])),
          y = paddingTop() + float(toInt32(_properties["y"]));
    // At position 250 with a width of 100, page 2 is shown shifted left by 50 and page 3 follows
    // it.
    int page = int(position / width), offset = int(std::fmod(position, width));
    // Past the end there is no next page to show.
    if (position > maxHorizontalScrollPosition()) {
        show(horizontalPageIndex(), x - float(offset), y);
    } else {
        if (position > 0 && offset != 0) show(page + 1, x - float(offset) + paddingRight() + width, y);
        // Comes last, so a background shared by both pages ends up at the current one.
        show(page, x - float(offset), y);
    }
}

const Class& PageList::staticType() {
    static const Class type =
        Class("orvo.scene.ui.PageList", &List::staticType())
            .property<&PageList::pageBackground, &PageList::setPageBackground>("pageBackground")
            .property<&PageList::pageProperties, &PageList::setPageProperties>("pageProperties");
    return type;
}

}
