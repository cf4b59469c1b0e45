#include "orvo/scene/ui/PopUpManager.h"

#include "base/Guard.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

PopUpManager::PopUpManager(UIManager& uiManager) : _uiManager(uiManager), _mask(make<FullscreenQuad>()) {
    _uiManager.on(UIManager::REQUEST_DROPPED, this, &PopUpManager::uiManager_onDropped);
    _uiManager.on(UIEvent::DISPOSE_COMPLETED, this, &PopUpManager::uiManager_onDisposed);
    _steps.gate = [this] { return !_pause && _holds == 0; };
}

PopUpManager::~PopUpManager() { _steps.clear(); }

int PopUpManager::push(Ref<PopUpCommand> popup) {
    popup->_sn = ++_lastSn;
    _queue.push_back(std::move(popup));
    _steps.add("popup", [this](StepRunner::Done done) { show(done); });
    if (!_current) _steps.next();
    return _lastSn;
}

PopUpCommand* PopUpManager::getPopup(int sn) const {
    for (const auto& popup : _queue) {
        if (popup->_sn == sn) return popup.get();
    }
    return _current && _current->_sn == sn ? _current.get() : nullptr;
}

void PopUpManager::setPause(bool pause) {
    _pause = pause;
    if (!pause && !_current) next();
}

std::shared_ptr<void> PopUpManager::hold() {
    ++_holds;
    return {this, [self = WeakRef<PopUpManager>(this)](void*) {
                if (self) self->letGo();
            }};
}

void PopUpManager::letGo() {
    if (--_holds == 0 && !_pause && !_current) next();
}

void PopUpManager::next() {
    closePopUI();
    _steps.next();
}

/// Shows the oldest waiting popup. This step of the runner lasts until the popup is closed.
void PopUpManager::show(const StepRunner::Done& done) {
    if (_queue.empty()) return done(); // the popup was removed meanwhile
    _current = std::move(_queue.front());
    _queue.pop_front();
    Ref<PopUpCommand> popup = _current;
    popup->_manager = this;
    _uiManager.on(UIEvent::CREATE_COMPLETED, this, &PopUpManager::uiManager_onCreated);
    _uiManager.on(UIEvent::OPEN_COMPLETED, this, &PopUpManager::uiManager_onOpened);
    _popuiid = _uiManager.createUI(popup->table(), popup->name());
    _uiManager.openUI(_popuiid, popup->_transitions.open);
    if (!popup->useMask) return;
    _mask->setAlpha(popup->maskAlpha);
    _uiManager.topLayer().add(_mask);
}

void PopUpManager::uiManager_onCreated(UIEvent& event) {
    if (event.id != _popuiid) return;
    _uiManager.off(UIEvent::CREATE_COMPLETED, this, &PopUpManager::uiManager_onCreated);
    Ref<PopUpCommand> popup = _current;
    popup->_root = Ref<Sprite>(dynamic_cast<Sprite*>(_uiManager.getUI(_popuiid)));
    if (popup->useMask && popup->_root)
        popup->_root->on(SceneEvent::ADDED_TO_STAGE, this, &PopUpManager::popup_onShown);
    guarded([&] { popup->onCreate(); });
    dispatch(UIEvent::CREATE_COMPLETED, popup);
}

/// Moves the mask directly below the popup once the popup is on its layer, so that it doesn't cover the popup.
void PopUpManager::popup_onShown(Event& event) {
    const Ref<DisplayObject> ui(static_cast<DisplayObject*>(event.target()));
    ui->off(SceneEvent::ADDED_TO_STAGE, this, &PopUpManager::popup_onShown);
    Sprite* layer = ui->parent();
    if (!layer || !_current || _current->root() != ui.get()) return;
    _mask->removeFromParent();
    layer->insert(size_t(layer->indexOf(ui.get())), _mask);
}

void PopUpManager::uiManager_onOpened(UIEvent& event) {
    if (event.id != _popuiid) return;
    _uiManager.off(UIEvent::OPEN_COMPLETED, this, &PopUpManager::uiManager_onOpened);
    Ref<PopUpCommand> popup = _current;
    guarded([&] { popup->onOpen(); });
    dispatch(UIEvent::OPEN_COMPLETED, popup);
}

/// Completes a popup whose UI can't be built or was dropped, because other code waits for its end, as a machine
/// does after free spins.
void PopUpManager::uiManager_onDropped(UIEvent& event) {
    // this popup is over, so dispose its UI, even though the request to do so was dropped
    if (_ending.contains(event.id)) return _uiManager.disposeUI(event.id);
    if (event.id != _popuiid) return;
    logError("popup can't be shown , table = " + _current->table() + " , name = " + _current->name());
    Ref<PopUpCommand>(_current)->complete();
}

void PopUpManager::uiManager_onDisposed(UIEvent& event) { _ending.erase(event.id); }

void PopUpManager::remove(PopUpCommand& popup) {
    if (_current == &popup) return next();
    auto waiting = std::ranges::find(_queue, &popup);
    if (waiting == _queue.end()) return;
    Ref<PopUpCommand> removed = *waiting;
    _queue.erase(waiting);
    removed->dispose();
}

void PopUpManager::closePopUI() {
    if (!_popuiid) return;
    Ref<PopUpCommand> popup = _current;
    int uiid = std::exchange(_popuiid, 0);
    _ending.insert(uiid);
    _uiManager.closeUI(uiid, popup->_transitions.close);
    popup->shown.end();
    guarded([&] { popup->onClose(); });
    if (popup->useMask) _mask->removeFromParent();
    _uiManager.disposeUI(uiid);
    popup->dispose();
    // `_current` is reset after the event, so that popups pushed by listeners wait for their turn
    dispatch(UIEvent::DISPOSE_COMPLETED, popup);
    _current = nullptr;
    _steps.abandon();
}

void PopUpManager::dispose() {
    _pause = true;
    do {
        _steps.clear();
        for (auto& popup : std::exchange(_queue, {})) popup->dispose();
        closePopUI();
    } while (!_queue.empty());
    _pause = false;
}

}
