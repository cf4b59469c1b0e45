#include "app/BackKey.h"

#include "scene/Stage.h"

#include <algorithm>

namespace dunmire {

void BackKey::set(int layer, bool resetLayer, std::function<void()> callback) {
    _stage.on(SceneEvent::KEY_DOWN, this, &BackKey::stage_onKeyDown);
    _current = std::max(_current, layer);
    _layers.at(size_t(layer)) = std::move(callback);
    if (!resetLayer) return;
    _current = int(_layers.size()) - 1;
    while (_current > 0 && !_layers[size_t(_current)]) --_current;
}

void BackKey::stage_onKeyDown(KeyEvent& event) {
    if (event.key != KeyEvent::BACK) return;
    event.preventDefault();
    if (auto call = _layers[size_t(_current)]) call();
}

}
