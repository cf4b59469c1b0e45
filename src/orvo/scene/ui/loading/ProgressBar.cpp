/*
 * Shows a bar through a mask whose size follows the value. The constructor puts the bar into a
 * sprite of its own and masks that with a quad. setValue() then resizes the quad and reports a
 * change, and valuePosition() reads the quad back.
 */
#include "orvo/scene/ui/loading/ProgressBar.h"

#include "scene/Shapes.h"

namespace dunmire {

/// Pixels that stay empty until the value is 1, so that an almost full bar doesn't look full
constexpr float SHORT_OF_END = 5;

ProgressBar::ProgressBar(Ref<DisplayObject> bar, Ref<DisplayObject> background)
    : _bar(std::move(bar)), _fill(make<Quad>(_bar->width(), _bar->height())) {
    if (background) add(std::move(background));
    auto& shown = add<Sprite>();
    shown.setPosition(_bar->x(), _bar->y());
    // The sprite has taken over the bar's position, so the bar moves to the origin, where the mask
    // starts too.
    _bar->setPosition(0, 0);
    shown.add(_bar);
    shown.setMask(_fill);
    setTouchable(false);
    setValue(0);
}

void ProgressBar::setValue(double value) {
    // clamp() would let NaN through.
    value = std::isnan(value) ? 0 : std::clamp(value, 0.0, 1.0);
    auto filled = [&](float length) {
        auto part = float(value) * length;
        // A length of 200 at 0.99 gives 198, which is cut to 195.
        return part < length && length - part < SHORT_OF_END ? std::max(0.f, length - SHORT_OF_END) : part;
    };
    float width = _bar->width(), height = _bar->height();
    if (_mode == VERTICAL) {
        float part = filled(height);
        _fill->resize(width, part);
        // With a height of 100 and a part of 30, the fill starts at 70.
        _fill->setY(height - part);
    } else {
        _fill->resize(filled(width), height);
        _fill->setY(0);
    }
    // Checked after the resizing, so that a new mode shows even if the value is the same.
    if (value == _value) return;
    _value = value;
    dispatch(SceneEvent::CHANGE, value);
}

int ProgressBar::maxWidth() const { return int(_bar->width()); }

Point ProgressBar::valuePosition() const {
    Rect fill{_fill->x(), _fill->y(), _fill->ownBounds().width, _fill->ownBounds().height};
    if (_mode == VERTICAL) return {x() + fill.width / 2, y() + fill.y};
    return {x() + fill.width, y() + fill.height / 2};
}

const Class& ProgressBar::staticType() {
    static const Class type = Class("orvo.scene.ui.loading.ProgressBar", &Sprite::staticType())
                                  .property<&ProgressBar::value, &ProgressBar::setValue>("value")
                                  .property<&ProgressBar::mode, &ProgressBar::setMode>("mode")
                                  .property<&ProgressBar::mode, &ProgressBar::setMode>("_mode");
    return type;
}

}
