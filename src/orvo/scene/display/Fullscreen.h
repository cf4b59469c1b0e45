#pragma once
#include "scene/Stage.h"

namespace dunmire {

/// What fits itself to the screen when it comes onto the stage, and whenever the stage changes its size.
template <class Base>
class Fullscreen : public Base {
protected:
    template <class... Arguments>
    explicit Fullscreen(Arguments... arguments) : Base(arguments...) {
        this->on(SceneEvent::ADDED_TO_STAGE, this, &Fullscreen::onAdded);
        this->on(SceneEvent::REMOVED_FROM_STAGE, this, &Fullscreen::onRemoved);
    }
    /// It is on the stage, below a parent.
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
    WeakRef<EventDispatcher> _watched; ///< the stage whose size it follows
};

}
