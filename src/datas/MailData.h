#pragma once
#include "base/Object.h"

#include <cmath>
#include <string>

namespace dunmire {

struct Mail {
    std::string mailId;
    std::string from = "system";    ///< the sender's name
    std::string fromUID = "system"; ///< and who it is
    std::string msg = {};
    std::string type = "system"; ///< a MailType
    double reward = NAN;         ///< coins, or the row of "daily" that pays them; NaN for none
    double sent = NAN;           ///< by a friend; VIPs get more of it
};

/// One entry of the mailbox.
class MailData : public Object, public Mail {
public:
    explicit MailData(Mail mail) : Mail(std::move(mail)) {}
    using Mail::type;
};

}
