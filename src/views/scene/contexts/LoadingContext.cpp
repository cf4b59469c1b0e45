#include "views/scene/contexts/LoadingContext.h"

#include "scene/Shapes.h"
#include "scene/Sprite.h"
#include "scene/Text.h"

namespace dunmire {

void LoadingContext::onCreated() {
    root()->add<Quad>(960, 640, 0x150726);
    _text = make<TextField>(960, 60, "", TextFormat{.size = 40, .color = 0xFFFFFF});
    _text->setY(290);
    root()->add(_text);
}

void LoadingContext::setProgressValue(double value) {
    _progress = value;
    if (_text) _text->setText(fmt::format("{}%", int(value * 100)));
}

}
