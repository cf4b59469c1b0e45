#pragma once

namespace dunmire {

/// Errors by which the server refuses a whole packet. The client's connection ends then.
enum PacketError {
    DAMAGED_PACKET = 400,
    NO_SUCH_SESSION = 401,
    OLD_PACKET = 409,
    SESSION_REPLACED = 410, ///< the player has signed in again in another window or on another device
    OUR_FAULT = 500
};

}
