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

/// Presses the button that closes the open popup. A popup that has no such button yet keeps the key from the
/// screen below it. False if no popup is open.
static bool closePopUp(const PopUpManager& popups) {
    const PopUpCommand* popup = popups.current();
    if (!popup) return false;
    for (const char* name : {"closeButton", "noButton", "backButton", "okButton"}) {
        auto* button = popup->find<DisplayObject>(name);
        if (!button || !button->visible() || !button->touchable()) continue;
        button->dispatch(SceneEvent::TRIGGERED);
        break;
    }
    return true;
}

void BackKey::stage_onKeyDown(KeyEvent& event) {
    if (event.key != KeyEvent::BACK) return;
    event.preventDefault();
    // popups lie above all screens
    if (closePopUp(Qel::systemPopupManager()) || closePopUp(Qel::popupManager())) return;
    if (auto call = _layers[size_t(_current)]) call();
}

}
