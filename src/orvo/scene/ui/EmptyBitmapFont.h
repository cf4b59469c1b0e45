#pragma once
#include "scene/Text.h"

namespace dunmire {

/// A bitmap font without glyphs; LayoutFonts adds them one by one. Font rows name this class as "_class".
class EmptyBitmapFont : public BitmapFont {
public:
    EmptyBitmapFont(std::string name, float width, float height, float size = 12)
        : BitmapFont(std::move(name), size, height, width) {}
};

}
