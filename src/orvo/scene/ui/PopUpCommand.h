#pragma once
#include "base/Scope.h"
#include "base/Value.h"
#include "kit/Transition.h"
#include "orvo/autoplay/ITest.h"
#include "scene/Sprite.h"

#include <string>

namespace dunmire {

class PopUpManager;

/// A dialog: a layout, and what happens on it. Pushed on a PopUpManager, which shows one after another.
///
///     popups.push(make<LevelUpPopUp>(level));
///
/// Derived classes fill their layout in onCreate(), and end with complete().
class PopUpCommand : public Object, public ITest {
public:
    struct Transitions {
        kit::Transition open = {}, close = {};
    };
    /// A row of a layout table, or the whole table.
    explicit PopUpCommand(std::string table, std::string name = {}) : PopUpCommand(table, name, {}) {}
    PopUpCommand(std::string table, std::string name, Transitions transitions);
    ~PopUpCommand() override;

    const std::string& table() const { return _table; }
    const std::string& name() const { return _name; }
    bool useMask = false; ///< the screen behind it is dimmed

    PopUpCommand& setArgs(Value args);
    PopUpCommand& setOnOpen(std::function<void()> onOpen);
    PopUpCommand& setOnComplete(std::function<void()> onComplete);
    /// Called once at the popup's end, before the completion callback: also if another screen closes the popup,
    /// or if it is never shown. For what the player gets.
    PopUpCommand& setOnEnd(std::function<void()> onEnd);
    /// Something that covers the screen from now until the popup has opened.
    void setMask(Ref<DisplayObject> mask);

    /// Its built layout; null before onCreate() and after its end.
    Sprite* root() const { return _root.get(); }
    /// A child of the root by name, or null.
    template <typename T>
    T* find(std::string_view childName) const {
        return _root ? _root->child<T>(childName) : nullptr;
    }
    bool isShown() const { return _manager != nullptr; }

    /// Ends it: calls back, then it is closed and the next one is shown. A second call does nothing.
    virtual void complete();
    /// Presses its button, as soon as it can be pressed; without one it completes.
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual void onCreate() {} ///< the layout is built
    virtual void onOpen();     ///< it is on the screen; call the base's too
    virtual void onClose() {}  ///< it is closing: `shown` has ended, its layout still stands
    /// It is over, shown or not. Call the base's too.
    virtual void dispose();
    /// A child of the layout, for a show that must go on without it: where it has none, one that nobody sees.
    DisplayObject& part(std::string_view childName);

    Value args;
    Scope shown; ///< tweens, calls and listeners of an open popup; ends when it closes

private:
    friend class PopUpManager;
    void poll(WeakRef<DisplayObject> button, std::function<void()> onComplete);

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
