#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

class ItemPack;
class ParticleAction;

namespace kit {
class Button;
}

/// Shows what was bought. After a tap on its button the coins stream to the player's panel, which is lifted out
/// of the top bar for that time. The player gets everything, however the popup ends.
class BuyCompletePopUp : public PopUpCommand {
public:
    explicit BuyCompletePopUp(Ref<ItemPack> pack);
    ~BuyCompletePopUp() override;

    const ItemPack& itemPack() const { return *_itemPack; }
    kit::Button* okButton() const; ///< null until it is built
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;
    void onClose() override;
    void dispose() override;

private:
    void okButton_onTriggered();
    void credit(double seconds);
    void stream(double seconds);
    void liftPanel();
    void returnPanel();

    Ref<ItemPack> _itemPack;
    bool _isCredited = false;
    Ref<DisplayObject> _panel;  ///< the player's panel, while it is lifted
    WeakRef<Sprite> _panelHome; ///< the panel's parent in the top bar
    size_t _panelIndex = 0;
};

}
