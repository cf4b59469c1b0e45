#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class TextField;

/// The bar at the top of the lobby and of every machine: for the time being the player's coins and the ways to
/// the account and out of a machine.
class TopBanner : public Context {
public:
    TopBanner();
    void updatePlayerHead() {} ///< the player has another picture

protected:
    void onCreated() override;

private:
    void showCoins();
    Ref<TextField> _coins;
};

}
