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

/// A part of a SlotGameContext that controls a few display objects, which it finds by name on the screen's
/// root. The screen's layouts name the classes.
class ISlotGameModule {
public:
    /// Sets the row "data" of the layout; only called if the layout has it.
    virtual void setData(const Value& data) = 0;
    virtual void dispose() = 0; ///< called while the display objects still exist

protected:
    ~ISlotGameModule() = default;
};

/// The base of most modules.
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
    /// Disables the buttons from the beginning of a spin until the round is over.
    void restDuringSpins(const std::vector<const char*>& buttons);

    Scope _connected; ///< listeners until dispose()

private:
    SlotGameContext& _screen;
};

void registerScreenModules(ClassRegistry& registry);

}
