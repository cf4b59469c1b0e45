// Stands in for what the text and the filters bring; delete each function when its real one lands.
#include "scene/Filter.h"
#include "scene/Text.h"

namespace dunmire {

class Fonts::System {};
Fonts::Fonts() = default;
Fonts::~Fonts() = default;

Ref<Texture> Filter::apply(Painter&, Ref<Texture> drawn, float) const { return drawn; }
void Filter::setResolution(float) {}
const Class& Filter::staticType() {
    static const Class type("scene.filters.FragmentFilter", nullptr);
    return type;
}

}
