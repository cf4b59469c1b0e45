#pragma once
#include "scene/PixelMask.h"

namespace dunmire {

/// Shows its content only inside a set of shapes: a thing that falls into a cauldron, say.
class MaskSprite : public Sprite {
public:
    explicit MaskSprite(Ref<DisplayObject> content);
    void dispose() override;

    /// Adds a shape in which the content is visible. Without any shape all of it is visible.
    void setDisplayArea(Ref<DisplayObject> shape);
    /// Hides the content until there is a new display area.
    void setHiddenZone();
    void start();

private:
    Ref<DisplayObject> _content;
    Ref<Sprite> _area = make<Sprite>();
    Ref<PixelMaskSprite> _clipped = make<PixelMaskSprite>();
};

}
