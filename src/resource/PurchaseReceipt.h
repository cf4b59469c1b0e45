#pragma once
#include "resource/RecordData.h"

namespace dunmire {

/// What was paid for and not consumed, oldest first: records {"transactionId", "productId", "receipt",
/// "signature", "signedData"}, of which "receipt" is the purchase's token.
class PurchaseReceipt : public RecordData {
public:
    explicit PurchaseReceipt(Files& files);
    bool hasReceipt() const { return !receipts().empty(); }
    Value getFirstReceipt() const { return receipts()[0]; } ///< none when there is none
    const Value& receipts() const { return _data["receipt"]; }
    void addReceipt(const Value& receipt); ///< each once
    Value shiftReceipt();                  ///< takes the first one out
    void removeReceipt(std::string_view token);
};

}
