/*
 * Finds the registered object under a touch and calls its callback if the finger goes down and up
 * on the same one. The entries hold their objects weakly, so find() skips those that are gone, and
 * the next add() or remove() drops them.
 */
#include "app/NativeClicks.h"

#include "Application.h"
#include "Qel.h"
#include "SoundManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Stage.h"

namespace dunmire {

void NativeClicks::add(DisplayObject* display, std::function<void()> callback) {
    remove(display);
    // The listener has to come after remove(), which takes it off again if no other entry is left.
    _stage.on(SceneEvent::TOUCH, this, &NativeClicks::stage_onTouch);
    _entries.push_back({display, std::move(callback)});
}

void NativeClicks::remove(DisplayObject* display) {
    std::erase_if(_entries,
                  [&](const Entry& entry) { return !entry.display || entry.display.get() == display; });
    if (_entries.empty()) clear();
}

void NativeClicks::clear() {
    _entries.clear();
    _stage.off(SceneEvent::TOUCH, this, &NativeClicks::stage_onTouch);
}

static const Sprite* openWindow(const Ref<PopUpManager>& popups) {
    return popups && popups->current() ? popups->current()->root() : nullptr;
}

NativeClicks::Entry* NativeClicks::find(const TouchEvent& touch) {
    const Application& game = Application::current();
    // an open message blocks all clicks until it is answered, another window those that hit it
    const Sprite *message = openWindow(game.systemPopupManager), *window = openWindow(game.popupManager);
    // A touch on the popup's mask or inside the popup leaves the window in force; one that misses
    // both can reach entries outside it.
    if (window && touch.object() != &game.popupManager->mask() && !window->contains(touch.object()))
        window = nullptr;
    for (Entry& entry : _entries) {
        DisplayObject* display = entry.display.get();
        if (!display || !display->stage()) continue;
        if ((message && !message->contains(display)) || (window && !window->contains(display))) continue;
        if (display->hitTest(display->globalToLocal(touch.global()))) return &entry;
    }
    return nullptr;
}

void NativeClicks::stage_onTouch(TouchEvent& event) {
    const bool begins = event.phase() == TouchEvent::Phase::began;
    if (!begins && event.phase() != TouchEvent::Phase::ended) return;
    Entry* entry = find(event);
    Ref<DisplayObject> pressed(_pressed.get());
    _pressed = begins && entry ? entry->display : WeakRef<DisplayObject>();
    if (begins || !entry || entry->display.get() != pressed.get()) return;
    Qel::soundManager().play(SoundName::BUTTON_DOWN);
    // A copy, because the callback may call add() or remove() and so move or destroy the entry it
    // was stored in.
    auto call = entry->callback;
    call();
}

}
