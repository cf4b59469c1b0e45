#pragma once

namespace dunmire {

/// With one of these the server refuses a whole packet, and the client's connection ends.
enum PacketError {
    DAMAGED_PACKET = 400,
    NO_SUCH_SESSION = 401,
    OLD_PACKET = 409,
    SESSION_REPLACED = 410, ///< the player has signed in again since, in another window or on another device
    OUR_FAULT = 500
};

}
