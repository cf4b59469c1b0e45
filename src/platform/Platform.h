#pragma once
#include "platform/Alerts.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/KeyStore.h"
#include "platform/Sound.h"
#include "platform/Window.h"

#include <memory>

namespace dunmire {

/// What a device gives, each thing behind a small interface with a real and a silent implementation.
/// Nothing here calls back from inside the call that asked: answers come from poll(), between frames.
struct Platform {
    std::unique_ptr<Window> window;
    std::unique_ptr<SoundDevice> sound;
    std::unique_ptr<Http> http;
    std::unique_ptr<Files> files;
    std::unique_ptr<KeyStore> keys;
    std::unique_ptr<Device> device;
    std::unique_ptr<Alerts> alerts;

    /// The real thing. With SDL_VIDEODRIVER=offscreen it draws as usual, only nobody sees it.
    static Platform desktop(const WindowOptions& window, const std::string& storage);
    /// No window, no sound, secrets in memory, alerts that a test answers. HTTP and files are real,
    /// the files below the given folder.
    static Platform silent(const std::string& storage);

    /// One turn of the main loop: delivers what has come in since the last.
    void poll(double milliseconds) {
        http->poll();
        sound->poll(milliseconds);
        alerts->poll();
    }
};

}
