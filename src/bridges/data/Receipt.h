#pragma once
#include "bridges/NativeServices.h"

namespace dunmire {

/// The proof of a purchase, as the server gets it. Nothing of it but the product is for a log.
class Receipt : public Object {
public:
    explicit Receipt(const BillingService::Purchase& purchase) : _purchase(purchase) {}
    const std::string& productId() const { return _purchase.productId; }
    const std::string& purchaseToken() const { return _purchase.token; }
    const std::string& signature() const { return _purchase.signature; }
    const std::string& signedData() const { return _purchase.signedData; } ///< what the signature is for

private:
    const BillingService::Purchase _purchase;
};

}
