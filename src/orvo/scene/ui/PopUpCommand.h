#pragma once
#include "base/Scope.h"
#include "base/Value.h"
#include "kit/Transition.h"
#include "orvo/autoplay/ITest.h"
#include "scene/Sprite.h"

#include <string>

namespace dunmire {

class PopUpManager;

/// A popup: a layout and its behaviour. PopUpManager shows the pushed popups one after another.
///
///     popups.push(make<LevelUpPopUp>(level));
///
/// Derived classes fill the layout in onCreate() and call complete() at the end.
class PopUpCommand : public Object, public ITest {
public:
    struct Transitions {
        kit::Transition open = {}, close = {};
    };
    /// The layout is a row of a table, or the whole table if `name` is empty.
    explicit PopUpCommand(std::string table, std::string name = {}) : PopUpCommand(table, name, {}) {}
    PopUpCommand(std::string table, std::string name, Transitions transitions);
    ~PopUpCommand() override;

    const std::string& table() const { return _table; }
    const std::string& name() const { return _name; }
    bool useMask = false;   ///< dims the display behind the popup
    float maskAlpha = 0.5f; ///< how much useMask dims it; 1 is black

    PopUpCommand& setArgs(Value args);
    PopUpCommand& setOnOpen(std::function<void()> onOpen);
    PopUpCommand& setOnComplete(std::function<void()> onComplete);
    /// Called once at the popup's end, before onComplete; also if the popup is closed by another screen, or
    /// never shown. Use it for whatever the player must get.
    PopUpCommand& setOnEnd(std::function<void()> onEnd);
    /// Shows an object that covers the screen until the popup has opened.
    void setMask(Ref<DisplayObject> mask);

    /// The built layout; null before onCreate() and after the popup's end.
    Sprite* root() const { return _root.get(); }
    /// A direct child of the root by name, or null.
    template <typename T>
    T* find(std::string_view childName) const {
        return _root ? _root->child<T>(childName) : nullptr;
    }
    bool isShown() const { return _manager != nullptr; }

    /// Ends the popup: calls onComplete, closes the popup, and the next one is shown. A second call does
    /// nothing.
    virtual void complete();
    /// Presses the popup's button as soon as it is enabled; a popup without a button completes.
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual void onCreate() {} ///< called when the layout is built
    virtual void onOpen();     ///< called when the popup is on the screen; overrides call the base's
    virtual void onClose() {}  ///< called when the popup closes: `shown` has ended, but the layout still exists
    /// Called when the popup is over, even if it was never shown. Overrides call the base's.
    virtual void dispose();
    /// A child of the layout; if it is missing, an invisible object, so that code which animates it still
    /// works.
    DisplayObject& part(std::string_view childName);

    Value args;
    Scope shown; ///< tweens, calls and listeners of the open popup; ends when the popup closes

private:
    friend class PopUpManager;
    void poll(WeakRef<DisplayObject> button, std::function<void()> onComplete);

    bool _isAnswered = false; ///< complete() was called
    std::string _table, _name;
    Transitions _transitions;
    void end();
    std::function<void()> _onOpen, _onComplete, _onEnd;
    Ref<DisplayObject> _mask, _missing;
    Ref<Sprite> _root;
    PopUpManager* _manager = nullptr;
    int _sn = 0;
};

}
