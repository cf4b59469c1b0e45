#pragma once
#include "resource/RecordData.h"

namespace dunmire {

/// Purchases that are paid and not consumed, oldest first: records {"transactionId", "productId", "receipt",
/// "signature", "signedData"}; "receipt" is the purchase token.
class PurchaseReceipt : public RecordData {
public:
    explicit PurchaseReceipt(Files& files);
    bool hasReceipt() const { return !receipts().empty(); }
    Value getFirstReceipt() const { return receipts()[0]; } ///< the oldest record, or none if the list is empty
    const Value& receipts() const { return _data["receipt"]; }
    /// Adds a record unless the list contains it. False if it could not be stored.
    bool addReceipt(const Value& receipt);
    Value shiftReceipt();                       ///< removes the oldest record and returns it
    bool removeReceipt(std::string_view token); ///< false if the list doesn't contain it
};

}
