/*
 * Sets up a list whose rows come from a named layout: the style name is split at its first "::"
 * into the two arguments of createInstance().
 */
#include "views/scene/display/slot/SlotList.h"

#include "base/Log.h"
#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

SlotList::SlotList() {
    auto layout = make<kit::VerticalLayout>();
    layout->setGap(6);
    layout->setUseVirtualLayout(false);
    setLayout(layout);
    setHasElasticEdges(true);
    setRendererFactory([this]() -> Ref<kit::DefaultListItemRenderer> {
        // Read whenever a row is made, not in the constructor, so the style name may be set later.
        const std::string& style = customItemRendererStyleName();
        const size_t colons = style.find("::");
        // A name without "::" gets the default row.
        if (colons == style.npos) return make<kit::DefaultListItemRenderer>();
        auto row = ORVO::uiManager().createInstance<kit::DefaultListItemRenderer>(style.substr(0, colons),
                                                                                  style.substr(colons + 2));
        if (!row) logError("the layout of the list is missing: " + style);
        return row;
    });
}

const Class& SlotList::staticType() {
    static const Class type("views.scene.display.slot.SlotList", &List::staticType());
    return type;
}

}
