/*
 * Keeps a popup's callbacks and its temporary cover, and brings the popup to its end. complete()
 * runs the end callback, then the completion callback, and lets the manager move on, which closes
 * this popup and calls dispose(). A popup that ends without complete() gets only dispose(), which
 * still runs the end callback but drops the completion callback. test() reaches the end by
 * pressing a button of the layout.
 */
#include "orvo/scene/ui/PopUpCommand.h"

#include "base/Guard.h"
#include "kit/controls/Button.h"
#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"

namespace dunmire {

PopUpCommand::PopUpCommand(std::string table, std::string name, Transitions transitions)
    : shown(Engine::current().scheduler()), _table(std::move(table)), _name(std::move(name)),
      _transitions(std::move(transitions)) {}

PopUpCommand::~PopUpCommand() = default;

PopUpCommand& PopUpCommand::setArgs(Value value) {
    args = std::move(value);
    return *this;
}

PopUpCommand& PopUpCommand::setOnOpen(std::function<void()> onOpen) {
    _onOpen = std::move(onOpen);
    return *this;
}

PopUpCommand& PopUpCommand::setOnComplete(std::function<void()> onComplete) {
    _onComplete = std::move(onComplete);
    return *this;
}

PopUpCommand& PopUpCommand::setOnEnd(std::function<void()> onEnd) {
    _onEnd = std::move(onEnd);
    return *this;
}

// Takes the callback out before calling it, so that complete() followed by dispose() runs it only
// once.
void PopUpCommand::end() {
    if (auto call = std::exchange(_onEnd, nullptr)) guarded(call);
}

void PopUpCommand::setMask(Ref<DisplayObject> mask) {
    if (_mask) _mask->removeFromParent();
    _mask = std::move(mask);
    if (_mask) ORVO::uiManager().topLayer().add(_mask);
}

void PopUpCommand::onOpen() {
    if (_mask) std::exchange(_mask, {})->removeFromParent();
    // Calls a copy, because the callback may end the popup, and dispose() clears `_onOpen`.
    if (auto call = _onOpen) call();
}

void PopUpCommand::dispose() {
    shown.end();
    end();
    if (_mask) std::exchange(_mask, {})->removeFromParent();
    _transitions = {};
    _onComplete = nullptr;
    _onOpen = nullptr;
    _manager = nullptr;
    _root = nullptr;
    args = {};
}

DisplayObject& PopUpCommand::part(std::string_view childName) {
    if (auto* found = find<DisplayObject>(childName)) return *found;
    // All missing names share this one object, which part() doesn't add to the layout.
    if (!_missing) _missing = make<Sprite>();
    return *_missing;
}

void PopUpCommand::complete() {
    // next() makes the manager drop its reference, so this one keeps the popup alive until the
    // function returns.
    Ref<PopUpCommand> kept(this);
    _isAnswered = true;
    end();
    // the callback is removed first, because it may call complete() again
    if (auto call = std::exchange(_onComplete, nullptr)) guarded(call);
    // `_manager` is null if the popup was never shown or a callback has already closed it.
    if (_manager) _manager->next();
}

void PopUpCommand::test(std::function<void()> onComplete) {
    Ref<DisplayObject> button;
    for (const char* name : {"startButton", "collectButton", "okButton", "closeButton"}) {
        if (!button && _root) button = _root->child(name);
    }
    if (!button) {
        complete();
        if (onComplete) onComplete();
        return;
    }
    poll(button, std::move(onComplete));
}

/// Checks every second whether the button can be pressed, until it is pressed or removed.
void PopUpCommand::poll(WeakRef<DisplayObject> button, std::function<void()> onComplete) {
    Scheduler& scheduler = Engine::current().scheduler();
    scheduler.after(1, [=, self = WeakRef<PopUpCommand>(this), &scheduler] {
        Ref<DisplayObject> pressed(button.get());
        Ref<PopUpCommand> kept(self.get());
        if (!pressed || !kept || !kept->isShown()) return;
        auto* control = dynamic_cast<kit::Button*>(pressed.get());
        if (!pressed->visible() || !pressed->touchable() || (control && !control->isEnabled()))
            return kept->poll(button, onComplete);
        // Scheduled before the press, which may end the popup. The call doesn't belong to `shown`,
        // so it still comes 2 seconds later.
        if (onComplete) scheduler.after(2, onComplete);
        if (control)
            control->trigger();
        else
            pressed->dispatch(SceneEvent::TRIGGERED);
    });
}

}
