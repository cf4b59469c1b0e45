/*
 * Fills a list row with a symbol, its prize and its count, and darkens symbols that aren't marked
 * as visible. The two text fields are made on first need and then reused for later items.
 */
#include "views/scene/display/renderers/JackpotSymbolItemRenderer.h"

#include "Qel.h"
#include "base/Loose.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "utils/NumberUtil.h"

namespace dunmire {

void JackpotSymbolItemRenderer::commitData() {
    DefaultListItemRenderer::commitData();
    if (DisplayObject* picture = icon(kit::Face::normal)) picture->setScale(0.7f);

    const double amount = toNumber(data()["jp"]), count = toNumber(data()["count"]);
    if (amount != 0 && count != 0) {
        auto text = [this](Ref<TextField>& field, const char* row) -> TextField& {
            if (!field) {
                // Six text layouts take turns along the list: index 0 uses "jpText1", index 5
                // "jpText6" and index 6 "jpText1" again. The row is chosen only once, when the
                // field is made.
                field = Qel::uiManager()->createInstance<TextField>("ui",
                                                                    fmt::format("{}{}", row, index() % 6 + 1));
                add(field);
            }
            return *field;
        };
        text(_amount, "jpText").setText(NumberUtil::toCurrency(amount));
        text(_count, "jpCountText").setText("x" + toText(data()["count"]));
    }

    Ref<ColorMatrixFilter> shadow;
    // Only a true value counts, so an item without "visible" is dark too. Otherwise shadow stays
    // null, and setting it takes away the filter of an earlier item.
    if (data()["visible"] != Value(true)) {
        shadow = make<ColorMatrixFilter>();
        shadow->adjustBrightness(-1);
    }
    setFilter(shadow);
}

const Class& JackpotSymbolItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.JackpotSymbolItemRenderer",
                            &DefaultListItemRenderer::staticType());
    return type;
}

}
