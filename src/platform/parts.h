#pragma once
#include "platform/Platform.h"

namespace dunmire {

class Trust;

// Who makes which part; each lies in the one source file that knows its library.

Result<std::unique_ptr<Window>> makeSdlWindow(const WindowOptions& options, Device::Facts& facts);
std::unique_ptr<Window> makeSilentWindow();
std::unique_ptr<Device> makeDevice(Device::Facts facts, bool silent);
/// Without a storage folder it is the usual one, or a fresh one that goes with the object.
enum class Storage { usual, passing };
std::unique_ptr<Files> makeFiles(const Folders& folders, Storage otherwise);
/// Files are read beside the main loop, or for tests, which want to see the same each time, by the next poll. The
/// files must live longer.
enum class FileReading { beside, polled };
std::unique_ptr<Http> makeHttp(Files& files, std::shared_ptr<Trust> trust, FileReading fileReading);
std::unique_ptr<WebSockets> makeWebSockets(std::shared_ptr<Trust> trust);
/// The desktop's, or a silent one where there is no loudspeaker.
std::unique_ptr<SoundDevice> makeOpenAlSound();
std::unique_ptr<SoundDevice> makeSilentSound();
std::unique_ptr<KeyStore> makeKeyRing();
std::unique_ptr<KeyStore> makeMemoryKeyStore();

/// More sounds at once are only noise; a further one gets no channel.
constexpr size_t MOST_CHANNELS = 64;

}
