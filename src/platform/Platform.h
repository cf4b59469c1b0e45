#pragma once
#include "platform/Alerts.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/KeyStore.h"
#include "platform/Sound.h"
#include "platform/WebSocket.h"
#include "platform/Window.h"

#include <memory>

namespace dunmire {

/// Where the files lie; an empty one is the usual place. The silent platform's usual storage is a fresh folder
/// that is gone with it.
struct Folders {
    std::string storage = {}; ///< the cache is a folder in it, unless both are in their usual places
    std::string package = {}; ///< what came with the program: the program's own folder
};

/// What a device gives, most of it behind small interfaces with a real and a silent implementation.
/// Nothing here calls back from inside the call that asked: answers come from poll(), between frames. What a
/// callback throws is logged, and the others are called all the same.
struct Platform {
    std::unique_ptr<Files> files; ///< the others read them until they end
    std::unique_ptr<Window> window;
    std::unique_ptr<SoundDevice> sound;
    std::unique_ptr<Http> http;
    std::unique_ptr<WebSockets> sockets;
    std::unique_ptr<KeyStore> keys;
    std::unique_ptr<Device> device;
    std::unique_ptr<Alerts> alerts;
    /// An error when a file that the game has stored can't be read. The game must not start then, because it
    /// would begin with a new account and write over what the player has.
    Status storage;

    /// The real thing; an error where there is no display or no OpenGL ES 3. With
    /// SDL_VIDEODRIVER=offscreen it draws as usual, only nobody sees it.
    static Result<Platform> desktop(const WindowOptions& window = {}, const Folders& folders = {});
    /// No window, no sound, secrets in memory. Network and files are real.
    static Platform silent(const Folders& folders = {});

    /// One turn of the main loop: delivers what has come in since the last.
    void poll(double milliseconds) {
        device->poll(milliseconds);
        http->poll();
        sockets->poll();
        sound->poll(milliseconds);
        alerts->poll();
    }
};

}
