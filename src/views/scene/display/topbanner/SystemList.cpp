/*
 * Slides the buttons between the point 0, 0 and their places in openButtonPoint, counting up from
 * button_1 until a number has no child, so a gap in the numbers ends the row.
 */
#include "views/scene/display/topbanner/SystemList.h"

#include "Qel.h"
#include "base/Loose.h"
#include "base/Scheduler.h"

namespace dunmire {

void SystemList::setIsOpen(bool value) {
    if (std::exchange(_isOpen, value) == value) return;
    for (int number = 1;; ++number) {
        DisplayObject* button = child(fmt::format("button_{}", number));
        if (!button) return;
        // Drops a move still under way, so that the end of an earlier closing cannot hide a button
        // that is opening again.
        Qel::scheduler().removeTweens(button);
        const Value& place = openButtonPoint[number - 1];
        if (value)
            button->setVisible(true);
        else
            button->setTouchable(false);
        Qel::scheduler().tween(button,
                               {{"x", value ? toNumber(place[0]) : 0}, {"y", value ? toNumber(place[1]) : 0}},
                               {.seconds = 0.3, .ease = ease::out, .onComplete = [button, value] {
                                    // Touch comes back only at the end of opening, and closing
                                    // hides a button only once it has arrived.
                                    if (value)
                                        button->setTouchable(true);
                                    else
                                        button->setVisible(false);
                                }});
    }
}

const Class& SystemList::staticType() {
    static const Class type = Class("views.scene.display.topbanner.SystemList", &Sprite::staticType())
                                  .field<&SystemList::buttonHeight>("_button_height")
                                  .field<&SystemList::openButtonPoint>("_openButtonPoint");
    return type;
}

}
