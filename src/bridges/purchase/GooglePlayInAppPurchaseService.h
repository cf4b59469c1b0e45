#pragma once
#include "base/Scope.h"
#include "bridges/purchase/InAppBillingService.h"

namespace dunmire {

/// Purchases at the store of Google Play, which the server verifies with command 900.
class GooglePlayInAppPurchaseService : public InAppBillingService {
public:
    explicit GooglePlayInAppPurchaseService(BillingService& billing);

protected:
    void fulfillOrder(const Receipt& receipt) override;

private:
    void refuse(int error);
    Scope _waiting; ///< listeners for the server's answer to the purchase
};

}
