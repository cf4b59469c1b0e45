#pragma once
#include "scene/Stage.h"

namespace dunmire {

/// Base of display objects that fit themselves to the screen when they are added to the stage, and when its
/// size changes.
template <class Base>
class Fullscreen : public Base {
protected:
    template <class... Arguments>
    explicit Fullscreen(Arguments... arguments) : Base(arguments...) {
        this->on(SceneEvent::ADDED_TO_STAGE, this, &Fullscreen::onAdded);
        this->on(SceneEvent::REMOVED_FROM_STAGE, this, &Fullscreen::onRemoved);
    }
    /// Called with the object on the stage and with a parent.
    virtual void fit() = 0;

private:
    void onAdded() {
        _watched = this->stage();
        this->stage()->on(SceneEvent::RESIZE, this, &Fullscreen::stage_onResize);
        stage_onResize();
    }
    void onRemoved() {
        if (_watched) _watched->off(SceneEvent::RESIZE, this, &Fullscreen::stage_onResize);
    }
    void stage_onResize() {
        if (this->stage() && this->parent()) fit();
    }
    WeakRef<EventDispatcher> _watched; ///< the stage that onAdded() has added a listener to
};

}
