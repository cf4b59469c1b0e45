#pragma once
#include "Qel.h"
#include "base/Json.h"
#include "bridges/NativeServices.h"
#include "datas/UserData.h"

#include <cmath>

namespace dunmire {

/// The proof of a purchase, which the server verifies. Log the product id only, never the other fields.
class Receipt : public Object {
public:
    explicit Receipt(const BillingService::Purchase& purchase) : _purchase(purchase) {
        if (const auto message = parseJson(purchase.signedData))
            buyer = (*message)["obfuscatedAccountId"].text();
    }
    const std::string& productId() const { return _purchase.productId; }
    const std::string& purchaseToken() const { return _purchase.token; }
    const std::string& signature() const { return _purchase.signature; }
    /// The text that the signature signs.
    const std::string& signedData() const { return _purchase.signedData; }

    double coins = NAN; ///< coins that the server has credited; NaN if it has not told
    /// Id of the player whose purchase it is: as the store has written it, then as the server tells. Empty if
    /// unknown.
    std::string buyer;
    bool isOwn() const { return buyer.empty() || buyer == Qel::userData().uid(); }

private:
    const BillingService::Purchase _purchase;
};

}
