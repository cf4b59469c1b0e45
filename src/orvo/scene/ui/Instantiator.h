#pragma once
#include "orvo/utils/DataConverter.h"
#include "scene/Text.h"

namespace dunmire {

class UIFactory;

/// Turns the names and small descriptions of a setting into what the display objects take: textures, skins,
/// filters, layouts, text formats, masks.
class Instantiator : public DataConverter {
public:
    explicit Instantiator(UIFactory& factory);
    /// Of "fontName", "fontSize", "color", "hAlign" and "vAlign"; for what is absent, 0 or empty the default
    /// holds.
    static Ref<TextFormatObject> textFormat(const Value& from, TextFormat defaults);
};

}
