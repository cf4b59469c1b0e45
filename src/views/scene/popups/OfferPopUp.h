#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

class ItemPack;

/// A product that is cheaper for a while. There are eight, numbered from 1, in the catalogue behind
/// StoreSetting::OFFER.
class OfferPopUp : public PopUpCommand {
public:
    explicit OfferPopUp(int offerIndex);
    /// Hands over a pack, wherever it was bought: a popup shows its contents, its jackpot items fly to the
    /// collection, and its turns of the wheel follow.
    static void fulfillOrder(Ref<ItemPack> pack);

protected:
    void onOpen() override;
    void onClose() override;

private:
    void showProduct();
    void listen();
    void buy();
    int storeIndex() const;

    const int _offerIndex;
    Scope _buttons;
};

}
