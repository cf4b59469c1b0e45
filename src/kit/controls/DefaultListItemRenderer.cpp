/*
 * Fills a list row from its item. The setters mark the data as changed and ask for a redraw, so
 * several changes lead to one commitData(), run by draw() before the inherited drawing uses the
 * label and icon. Taps are passed to the owning list.
 */
#include "kit/controls/DefaultListItemRenderer.h"

#include "base/Loose.h"
#include "kit/controls/List.h"
#include "kit/textures/ScaleTextures.h"

namespace dunmire::kit {

void DefaultListItemRenderer::setData(Value data) {
    _data = std::move(data);
    _dataChanged = true;
    changed();
}

void DefaultListItemRenderer::setItemHasLabel(bool value) {
    _itemHasLabel = value;
    _dataChanged = true;
    changed();
}

void DefaultListItemRenderer::setItemHasIcon(bool value) {
    _itemHasIcon = value;
    _dataChanged = true;
    changed();
}

void DefaultListItemRenderer::draw() {
    // The flag is cleared first, so that a setData() within commitData() marks the row again.
    if (std::exchange(_dataChanged, false)) commitData();
    ToggleButton::draw();
}

void DefaultListItemRenderer::commitData() {
    if (_itemHasLabel) {
        const Value& label = _data.isObject() ? _data["label"] : _data;
        // Other values clear the label, so that a reused row doesn't keep the text of its former
        // item.
        setLabel(label.isText() || label.isNumber() ? toText(label) : std::string());
    }
    if (_itemHasIcon) setIcon(Face::normal, skinFrom(_data["icon"]));
}

void DefaultListItemRenderer::triggered() {
    Button::triggered(); // not ToggleButton::triggered(), because the list selects the row
    // Read after the dispatch, because a listener may have taken the row out of its list.
    if (_owner) _owner->row_onTriggered(*this);
}

const Class& DefaultListItemRenderer::staticType() {
    using R = DefaultListItemRenderer;
    static const Class type =
        Class("kit.controls.renderers.DefaultListItemRenderer", &ToggleButton::staticType())
            .property<&R::data, &R::setData>("data")
            .property<&R::index, &R::setIndex>("index")
            .property<&R::factoryID, &R::setFactoryID>("factoryID")
            .property<&R::itemHasLabel, &R::setItemHasLabel>("itemHasLabel")
            .property<&R::itemHasIcon, &R::setItemHasIcon>("itemHasIcon");
    return type;
}

}
