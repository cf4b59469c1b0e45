#pragma once
#include "views/scene/display/renderers/slot/SlotButtonItemRenderer.h"

namespace dunmire {

class PopUpCommand;

/// A machine of the online or the classic hall, with its jackpot or the level that it requires. A tap enters
/// the machine.
class OnlineSlotButtonItemRenderer : public SlotButtonItemRenderer {
public:
    OnlineSlotButtonItemRenderer();
    void dispose() override;
    /// Shows the jackpot as it has grown `seconds` after the server's answer.
    void raiseJackpot(double seconds);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void setImage() override;
    void initSlotIcon() override;
    void picture_onLoaded() override;
    void onTap() override;
    void touchHandler(TouchEvent& touch) override;

private:
    void addPicture();
    void showJackpot();
    Script sweep(Ref<DisplayObject> light);

    WeakRef<TextField> _jackpot;
    WeakRef<PopUpCommand> _choice; ///< the popup that asks for the mode, from the tap on
};

}
