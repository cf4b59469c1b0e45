#pragma once
#include "bridges/purchase/InAppBillingService.h"

namespace dunmire {

/// Purchases at the store of Google Play, which the server verifies with command 900.
class GooglePlayInAppPurchaseService : public InAppBillingService {
public:
    explicit GooglePlayInAppPurchaseService(BillingService& billing);

protected:
    void fulfillOrder(Receipt& receipt) override;

private:
    void service_onSuccess() { settle(0); }
    void service_onError(Event& event);
};

}
