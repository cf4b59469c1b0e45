#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire {

/// Takes what reaches the game from outside while it runs, by links and notifications, into the start
/// parameters; gifts among it are redeemed as soon as the player is there.
class InvokeParameterProcess {
public:
    void setParameterPayload(const Value& payload);
    void setParameters(std::string_view url);
    /// Puts the gifts among the start parameters into the share data, where they wait to be redeemed; each
    /// token a single time.
    static void takeGifts();

private:
    static void parse(std::string_view url);
    static void expandAppLink();
    static void redeemGifts();
};

}
