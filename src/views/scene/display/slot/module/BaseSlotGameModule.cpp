/*
 * Gives the widgets of the control bar their shared wiring, and runs the menus that some of them
 * open. init() must come first, since room() dereferences the pointer it stores; derived classes
 * then register listeners in _connected, which dispose() ends. A ModuleMenu watches touches on the
 * stage only while it is open, and reports choices through callbacks.
 */
#include "views/scene/display/slot/module/BaseSlotGameModule.h"

#include "Qel.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "scene/Engine.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/slot/module/BarWires.h"
#include "views/scene/display/slot/module/BetModules.h"
#include "views/scene/display/slot/module/SpinModules.h"

namespace dunmire {

BaseSlotGameModule::BaseSlotGameModule() : _connected(Qel::scheduler()) {}

void BaseSlotGameModule::dispose() {
    // This reaches the close() of the derived class, which may need child widgets and _connected,
    // so it runs before both are given up.
    close();
    _connected.end();
    Sprite::dispose();
}

void BaseSlotGameModule::init(VipSlotGame& room) { _slotGame = &room; }

kit::Button* BaseSlotGameModule::button(const char* name) const { return child<kit::Button>(name); }
TextField* BaseSlotGameModule::text(const char* name) const { return child<TextField>(name); }

void BaseSlotGameModule::setText(const char* name, const std::string& words) const {
    // A field that the layout lacks is skipped.
    if (TextField* field = text(name)) field->setText(words);
}

void BaseSlotGameModule::whenPressed(const char* name, std::function<void()> call) {
    BarWires::whenPressed(_connected, *this, name, std::move(call));
}

void BaseSlotGameModule::restDuringSpins(std::vector<const char*> buttons) {
    BarWires::restDuringSpins(_connected, *this, buttons);
}

void BaseSlotGameModule::whenRoomSays(const char* event, std::function<void()> call) {
    _connected.on(room(), event, [call = std::move(call)](Event&) { call(); });
}

void BaseSlotGameModule::whenBusSays(const char* event, std::function<void(const Value&)> call) {
    BarWires::whenBusSays(_connected, event, std::move(call));
}

const Class& BaseSlotGameModule::staticType() {
    static const Class type = Class("views.scene.display.slot.module.BaseSlotGameModule", &Sprite::staticType())
                                  .field<&BaseSlotGameModule::kind>("type");
    return type;
}

// --- menus

ModuleMenu::ModuleMenu(Sprite& widget, Setup setup)
    : _widget(widget), _its(std::move(setup)), _watching(Qel::scheduler()) {
    if (_its.list) _its.list->setVisible(false);
}

int ModuleMenu::numberOf(const std::string& name) {
    const size_t underscore = name.find('_');
    // In "bet_5" the text behind the underscore is "5"; atoi() gives 0 if no digits follow.
    return underscore == name.npos ? 0 : std::atoi(name.c_str() + underscore + 1);
}

void ModuleMenu::open() {
    if (!_its.list || _isOpen) return;
    _isOpen = true;
    _its.list->setVisible(true);
    _watching.on(Engine::current().stage(), SceneEvent::TOUCH,
                 [this](Event& event) { stage_onTouch(static_cast<TouchEvent&>(event)); });
    Qel::setBackButton(
        _watching, [this] { close(); }, Qel::BackLayer::list);
}

void ModuleMenu::close() {
    // The flag is cleared first, so onClose runs once per opening, however often close() is
    // called.
    if (!std::exchange(_isOpen, false)) return;
    _watching.end();
    _its.list->setVisible(false);
    if (_its.onClose) _its.onClose();
}

void ModuleMenu::stage_onTouch(TouchEvent& touch) {
    const DisplayObject* object = touch.object();
    const bool begins = touch.phase() == TouchEvent::Phase::began;
    if (!object || !_widget.contains(object)) {
        // Beside the widget a press or a release closes the menu; hovering doesn't.
        if (begins || touch.phase() == TouchEvent::Phase::ended) close();
        return;
    }
    const std::string name = object->name();
    // "slotLock_2" doesn't contain the prefix "slot_", so a touch on such a child chooses nothing.
    // Touches elsewhere inside the widget leave the menu open.
    if (!_its.list->contains(object) || name.find(_its.prefix) == name.npos) return;
    if (begins) {
        // The choice comes before close(), so onClose runs after it and can clear the marks that
        // hovering has left.
        _its.onChoose(name);
        close();
    } else if (touch.phase() == TouchEvent::Phase::hover && _its.onHover) {
        _its.onHover(name);
    }
}

void registerSlotGameModules(ClassRegistry& registry) {
    // BetModule and WinTextModule repeat these full names in their staticType(), so both places
    // must change together.
    const std::string package = "views.scene.display.slot.module.";
    registry.add<TotalBetModule>(package + "TotalBetModule");
    registry.add<VipTotalBetModule>(package + "VipTotalBetModule");
    registry.add<BetModule>(package + "BetModule");
    registry.add<LinesModule>(package + "LinesModule");
    registry.add<VipSlotButtonModule>(package + "VipSlotButtonModule");
    registry.add<SpinButtonModule>(package + "SpinButtonModule");
    registry.add<MaxBetButtonModule>(package + "MaxBetButtonModule");
    registry.add<SpinAndAutoButton>(package + "SpinAndAutoButton");
    registry.add<AutoButtonModule>(package + "AutoButtonModule");
    registry.add<PayTableButtonModule>(package + "PayTableButtonModule");
    registry.add<WinTextModule>(package + "WinTextModule");
    registry.add<TotalWinTextModule>(package + "TotalWinTextModule");
}

}
