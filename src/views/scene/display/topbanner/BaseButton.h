#pragma once
#include "base/Scope.h"
#include "kit/controls/Button.h"

namespace dunmire {

/// A button of the bars. Its picture "bottom", if there is one, lies behind everything else.
class BaseButton : public kit::Button {
public:
    BaseButton();
    void dispose() override;

protected:
    void refreshSkin() override;
    void triggered() override;
    virtual void appear() {} ///< it has come on the stage
    virtual void onTap() {}
    /// What the mouse is told; empty for nothing.
    virtual std::string toolTip() const { return {}; }

    Scope _shown; ///< as long as it is on the stage

private:
    void onAdded();
    void onRemoved();
    void touchHandler(TouchEvent& touch);
};

}
