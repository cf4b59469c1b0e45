#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>

namespace dunmire {

class ClassRegistry;
class TextField;
class VipSlotGame;

namespace kit {
class Button;
}

/// A widget in the control bar of a VIP room. The layout names its class; its texts and buttons have fixed
/// names. Changes are dispatched on the room and on the application's bus.
class BaseSlotGameModule : public Sprite {
public:
    BaseSlotGameModule();
    void dispose() override;

    std::string kind; ///< "type": what a layout calls it; nothing depends on it

    virtual void init(VipSlotGame& room);
    virtual void close() {} ///< called when the bar closes; it may open again

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    VipSlotGame& room() const { return *_slotGame; }
    kit::Button* button(const char* name) const;
    TextField* text(const char* name) const;
    void setText(const char* name, const std::string& words) const;
    void whenPressed(const char* name, std::function<void()> call);
    /// Disables the buttons from the beginning of a spin until the round is over.
    void restDuringSpins(std::vector<const char*> buttons);
    void whenRoomSays(const char* event, std::function<void()> call);
    void whenBusSays(const char* event, std::function<void(const Value&)> call);

    Scope _connected; ///< listeners from init() until dispose()

private:
    VipSlotGame* _slotGame = nullptr;
};

/// A menu that opens over a widget. It closes when an element is chosen, at a touch beside the widget, or with
/// the back key.
///
/// Its elements are found by their names, such as "bet_5"; the touched object itself must have the name.
class ModuleMenu {
public:
    struct Setup {
        Sprite* list = nullptr;
        std::string prefix;
        std::function<void(const std::string& name)> onChoose;
        std::function<void(const std::string& name)> onHover = {};
        std::function<void()> onClose = {}; ///< called whenever the menu closes, also after a choice
    };
    ModuleMenu(Sprite& widget, Setup setup);

    void open();
    void close();
    bool isOpen() const { return _isOpen; }
    /// The number behind the first underscore; 0 without one.
    static int numberOf(const std::string& name);

private:
    void stage_onTouch(TouchEvent& touch);
    Sprite& _widget;
    Setup _its;
    bool _isOpen = false;
    Scope _watching;
};

void registerSlotGameModules(ClassRegistry& registry);

}
