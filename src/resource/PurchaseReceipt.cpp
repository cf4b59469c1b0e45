/*
 * Keeps a list of receipts in a JSON file and writes it after each change. New receipts go to the
 * end and shiftReceipt() takes from the front, so the oldest comes first; the text under "receipt"
 * identifies each one.
 */
#include "resource/PurchaseReceipt.h"

#include <algorithm>

namespace dunmire {

static auto withToken(const Value& receipts, std::string_view token) {
    return std::ranges::find(receipts.items(), token, [](const Value& receipt) -> std::string_view {
        return receipt["receipt"].text();
    });
}

PurchaseReceipt::PurchaseReceipt(Files& files)
    : RecordData(files, "purchse_receipt.json", Value::object({{"receipt", Value::list()}})) {
    // The other methods rely on a list, so anything else found in the file is replaced.
    if (!receipts().isList()) _data.set("receipt", Value::list());
}

bool PurchaseReceipt::addReceipt(const Value& receipt) {
    Value receipts = this->receipts();
    // A receipt that is already listed counts as success and is not added twice.
    if (withToken(receipts, receipt["receipt"].text()) != receipts.items().end()) return true;
    receipts.push(receipt);
    return writeJSON();
}

Value PurchaseReceipt::shiftReceipt() {
    if (!hasReceipt()) return {};
    Value receipts = this->receipts();
    const Value first = receipts[0];
    receipts.removeAt(0);
    writeJSON();
    return first;
}

// False means that no receipt has this token; the file is then left as it is.
bool PurchaseReceipt::removeReceipt(std::string_view token) {
    Value receipts = this->receipts();
    const auto found = withToken(receipts, token);
    if (found == receipts.items().end()) return false;
    receipts.removeAt(size_t(found - receipts.items().begin()));
    writeJSON();
    return true;
}

}
