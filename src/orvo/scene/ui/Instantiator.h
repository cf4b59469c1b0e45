#pragma once
#include "orvo/utils/DataConverter.h"

namespace dunmire {

class UIFactory;

/// Turns the names and small descriptions of a setting into what the display objects take: textures, skins,
/// filters, layouts, text formats, masks.
class Instantiator : public DataConverter {
public:
    explicit Instantiator(UIFactory& factory);
};

}
