#pragma once
#include "base/Scheduler.h"
#include "kit/Transition.h"
#include "kit/core/Control.h"

#include <map>

namespace dunmire {
class Sprite3D;
}

namespace dunmire::kit {

/// Shows one of its screens at a time and changes between them with a transition.
/// Dispatches "transitionComplete" when the new screen stands alone, in a later frame than the call.
class ScreenNavigator : public Control {
public:
    ScreenNavigator();
    ~ScreenNavigator() override;
    void dispose() override;
    void addScreen(std::string name, Ref<DisplayObject> screen);
    Ref<DisplayObject> removeScreen(const std::string& name);
    DisplayObject* screen(const std::string& name) const;
    /// Shows it alone at once; a running transition ends without being completed.
    void setRootScreen(const std::string& name);
    /// Shows it in place of the active one.
    void push(const std::string& name, Transition transition = {});
    /// Shows how the active screen takes the place of a picture of what it was before.
    void cover(Ref<DisplayObject> picture, Transition transition);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void start(Transition transition);
    void show(double part);
    void stop();
    void finish();

    std::map<std::string, Ref<Sprite3D>> _screens; ///< each in a container of its own, for the transitions
    std::string _active;
    Ref<Sprite3D> _leaving;
    Transition _transition;
    Scheduler::Id _running = 0;
};

}
