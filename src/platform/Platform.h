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

/// Where files are stored; an empty path is the default. The silent platform's default storage is a temporary
/// folder, deleted at exit.
struct Folders {
    std::string storage = {}; ///< the cache is the subfolder "cache", unless both folders are the defaults
    std::string package = {}; ///< the files that came with the program; default: the program's folder
};

/// The device's services; most are interfaces with a real and a silent implementation.
/// Callbacks run only from poll(), between frames, never inside the call that requested them. An exception in a
/// callback is logged, and the other callbacks still run.
struct Platform {
    std::unique_ptr<Files> files; ///< first, because other parts use the files until they are destroyed
    std::unique_ptr<Window> window;
    std::unique_ptr<SoundDevice> sound;
    std::unique_ptr<Http> http;
    std::unique_ptr<WebSockets> sockets;
    std::unique_ptr<KeyStore> keys;
    std::unique_ptr<Device> device;
    std::unique_ptr<Alerts> alerts;
    /// An error if a stored file can't be read. Then the game must not start: it would create a new account and
    /// overwrite the player's data.
    Status storage;

    /// The real platform; an error without a display or OpenGL ES 3. With SDL_VIDEODRIVER=offscreen it draws as
    /// usual, but shows no window.
    static Result<Platform> desktop(const WindowOptions& window = {}, const Folders& folders = {});
    /// No window and no sound, and secrets stay in memory. Network and files are real.
    static Platform silent(const Folders& folders = {});

    /// One step of the main loop: calls the callbacks of everything that arrived since the last step.
    void poll(double milliseconds) {
        device->poll(milliseconds);
        http->poll();
        sockets->poll();
        sound->poll(milliseconds);
        alerts->poll();
    }
};

}
