#pragma once
#include "scene/Sprite.h"

namespace dunmire {

class Quad;

/// Shows a share of a bar according to its value, 0 to 1. Dispatches "change" with the new value.
class ProgressBar : public Sprite {
public:
    static constexpr const char *HORIZONTAL = "horizontal", *VERTICAL = "vertical";

    /// `bar` is the full bar; the background behind it is optional.
    explicit ProgressBar(Ref<DisplayObject> bar, Ref<DisplayObject> background = {});

    double value() const { return _value; }
    void setValue(double value);
    void clear() { setValue(0); }
    /// A vertical bar fills from the bottom. A new mode takes effect with the next setValue().
    const std::string& mode() const { return _mode; }
    void setMode(std::string mode) { _mode = std::move(mode); }
    int maxWidth() const;
    /// The end of the visible part, in the parent's space.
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
