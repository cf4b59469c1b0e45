#pragma once
#include "scene/Sprite.h"

namespace dunmire {

class Quad;

/// Shows as much of a bar as its value, 0 to 1, says. Dispatches "change" with the new value.
class ProgressBar : public Sprite {
public:
    static constexpr const char *HORIZONTAL = "horizontal", *VERTICAL = "vertical";

    /// The bar as it looks when it is full; a background below it is optional.
    explicit ProgressBar(Ref<DisplayObject> bar, Ref<DisplayObject> background = {});

    double value() const { return _value; }
    void setValue(double value);
    void clear() { setValue(0); }
    /// A vertical bar fills from the bottom. The next value uses it.
    const std::string& mode() const { return _mode; }
    void setMode(std::string mode) { _mode = std::move(mode); }
    int maxWidth() const;
    /// Where the shown part ends, in the parent's space.
    Point valuePosition() const;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Ref<DisplayObject> _bar;
    Ref<Quad> _fill;
    std::string _mode = HORIZONTAL;
    double _value = 0;
};

}
