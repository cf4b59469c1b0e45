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
    virtual void appear() {} ///< called when the button is added to the stage
    virtual void onTap() {}
    /// The text of the tooltip; empty for none.
    virtual std::string toolTip() const { return {}; }

    Scope _shown; ///< ends when the button leaves the stage

private:
    void onAdded();
    void onRemoved();
    void touchHandler(TouchEvent& touch);
};

}
