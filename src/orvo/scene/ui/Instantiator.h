#pragma once
#include "orvo/utils/DataConverter.h"
#include "scene/Text.h"

namespace dunmire {

class UIFactory;

/// Converts names and descriptions in a setting to the objects that display objects need: textures, skins,
/// filters, layouts, text formats, masks.
class Instantiator : public DataConverter {
public:
    explicit Instantiator(UIFactory& factory);
    /// Creates a text format from "fontName", "fontSize", "color", "hAlign" and "vAlign". A value that is
    /// missing, 0 or empty is taken from `defaults`.
    static Ref<TextFormatObject> textFormat(const Value& from, TextFormat defaults);
};

}
