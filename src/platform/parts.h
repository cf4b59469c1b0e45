#pragma once
#include "platform/Platform.h"

namespace dunmire {

class Trust;

// Factories of the platform's parts. Each part and its library are confined to one source file.

Result<std::unique_ptr<Window>> makeSdlWindow(const WindowOptions& options, Device::Facts& facts);
std::unique_ptr<Window> makeSilentWindow();
std::unique_ptr<Device> makeDevice(Device::Facts facts, bool silent);
/// The storage folder if Folders names none: the usual one, or a temporary folder, deleted with the Files
/// object.
enum class Storage { usual, passing };
std::unique_ptr<Files> makeFiles(const Folders& folders, Storage otherwise);
/// When local files are read: on another thread, or within poll(), so that tests always see the same order. The
/// Files object must outlive the Http object.
enum class FileReading { beside, polled };
std::unique_ptr<Http> makeHttp(Files& files, std::shared_ptr<Trust> trust, FileReading fileReading);
std::unique_ptr<WebSockets> makeWebSockets(std::shared_ptr<Trust> trust);
/// The desktop's sound, or silent sound if there is no sound device.
std::unique_ptr<SoundDevice> makeOpenAlSound();
/// With a file name it records what would be heard, in the time of poll().
std::unique_ptr<SoundDevice> makeSilentSound(const std::string& recording = {});
std::unique_ptr<KeyStore> makeKeyRing();
std::unique_ptr<KeyStore> makeMemoryKeyStore();

/// Limit of sounds that play at once; more would only be noise. A further play() returns null.
constexpr size_t MOST_CHANNELS = 64;

}
