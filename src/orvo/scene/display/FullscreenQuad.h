#pragma once
#include "scene/Shapes.h"

namespace dunmire {

/// Covers the whole screen, on whatever layer it lies.
class FullscreenQuad : public Quad {
public:
    explicit FullscreenQuad(Color color = 0);
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    void onRemoved();
    void fit();
    WeakRef<EventDispatcher> _watched; ///< the stage whose size it follows
};

}
