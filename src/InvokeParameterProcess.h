#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire {

/// Adds data from links and notifications, which arrive while the game runs, to the start parameters. Gifts in
/// the data are redeemed as soon as the player is signed in.
class InvokeParameterProcess {
public:
    void setParameterPayload(const Value& payload);
    void setParameters(std::string_view url);
    /// Moves gift tokens from the start parameters to SNSData, where they wait to be redeemed. Each token is
    /// accepted once.
    static void takeGifts();

private:
    static void parse(std::string_view url);
    static void expandAppLink();
    static void redeemGifts();
};

}
