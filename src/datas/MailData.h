#pragma once
#include "base/Object.h"

#include <cmath>
#include <string>

namespace dunmire {

struct Mail {
    std::string mailId;
    std::string from = "system";    ///< the sender's name
    std::string fromUID = "system"; ///< the sender's player id
    std::string msg = {};
    std::string type = "system"; ///< one of MailType
    double reward = NAN;         ///< coins, or the row of the table "daily" with the coins; NaN for none
    double sent = NAN;           ///< coins that a friend has sent; VIP players receive more
};

/// One entry of the mailbox.
class MailData : public Object, public Mail {
public:
    explicit MailData(Mail mail) : Mail(std::move(mail)) {}
    using Mail::type;
};

}
