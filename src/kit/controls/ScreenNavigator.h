#pragma once
#include "base/Scheduler.h"
#include "kit/Transition.h"
#include "kit/core/Control.h"

#include <map>

namespace dunmire {
class Sprite3D;
}

namespace dunmire::kit {

/// Shows one of several screens at a time, with an animated transition between them. Dispatches
/// "transitionComplete" when only the new screen is left, never within the call of push().
class ScreenNavigator : public Control {
public:
    ScreenNavigator();
    ~ScreenNavigator() override;
    void dispose() override;
    void addScreen(std::string name, Ref<DisplayObject> screen);
    Ref<DisplayObject> removeScreen(const std::string& name);
    DisplayObject* screen(const std::string& name) const;
    /// Shows a screen without transition. A running transition is cancelled, without "transitionComplete".
    void setRootScreen(const std::string& name);
    /// Replaces the active screen by another one.
    void push(const std::string& name, Transition transition = {});
    /// Plays a transition from a picture of the active screen's earlier state to the screen itself.
    void cover(Ref<DisplayObject> picture, Transition transition);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void start(Transition transition);
    void show(double part);
    void stop();
    void finish();

    /// The screens by name, each in its own container, which transitions can transform
    std::map<std::string, Ref<Sprite3D>> _screens;
    std::string _active;
    Ref<Sprite3D> _leaving;
    Transition _transition;
    Scheduler::Id _running = 0;
};

}
