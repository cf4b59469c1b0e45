#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>
#include <vector>

namespace dunmire {

class ClassRegistry;
class SlotGameContext;

namespace kit {
class Button;
}

/// Takes charge of a few display objects of a SlotGameContext, which it finds by name on the screen's root.
/// The screen's layouts name the classes.
class ISlotGameModule {
public:
    /// What the layout says of it; only called when that says anything.
    virtual void setData(const Value& data) = 0;
    virtual void dispose() = 0; ///< while the display objects are still there

protected:
    ~ISlotGameModule() = default;
};

/// What most of them need.
class SlotGameModule : public Object, public ISlotGameModule {
public:
    SlotGameModule();
    void setData(const Value&) override {}
    void dispose() override { _connected.end(); }

protected:
    SlotGameContext& screen() const { return _screen; }
    Sprite& root() const;
    template <typename T = DisplayObject>
    T* child(std::string_view name) const {
        return root().child<T>(name);
    }
    void whenBusSays(std::string_view event, std::function<void(const Value&)> call);
    void whenPressed(const char* button, std::function<void()> call);
    /// Buttons that rest from the beginning of a spin until all that follows from it is over.
    void restDuringSpins(const std::vector<const char*>& buttons);

    Scope _connected; ///< until it is disposed

private:
    SlotGameContext& _screen;
};

void registerScreenModules(ClassRegistry& registry);

}
