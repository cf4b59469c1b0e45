#pragma once
#include "scene/Text.h"

namespace dunmire {

/// A bitmap font that is filled glyph by glyph from textures. Data names it as the "_class" of font rows.
class EmptyBitmapFont : public BitmapFont {
public:
    EmptyBitmapFont(std::string name, float width, float height, float size = 12)
        : BitmapFont(std::move(name), size, height, width) {}
};

}
