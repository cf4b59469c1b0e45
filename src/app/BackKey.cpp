#include "app/BackKey.h"

#include "Qel.h"
#include "orvo/scene/ui/PopUpManager.h"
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

/// Presses the button that closes the open popup. False if there is no popup or no such button.
static bool closePopUp(const PopUpManager& popups) {
    const PopUpCommand* popup = popups.current();
    if (!popup) return false;
    if (!popup->root()) return true; // it opens in a moment
    for (const char* name : {"closeButton", "noButton", "backButton", "okButton"}) {
        auto* button = popup->find<DisplayObject>(name);
        if (!button || !button->visible() || !button->touchable()) continue;
        button->dispatch(SceneEvent::TRIGGERED);
        return true;
    }
    return false;
}

void BackKey::stage_onKeyDown(KeyEvent& event) {
    if (event.key != KeyEvent::BACK) return;
    event.preventDefault();
    // popups lie above all screens
    if (closePopUp(Qel::systemPopupManager()) || closePopUp(Qel::popupManager())) return;
    if (auto call = _layers[size_t(_current)]) call();
}

}
