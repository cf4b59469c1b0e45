#pragma once
#include "platform/Platform.h"

namespace dunmire {

// Who makes which part; each lies in the one source file that knows its library.

Result<std::unique_ptr<Window>> makeSdlWindow(const WindowOptions& options, Device::Facts& facts);
std::unique_ptr<Window> makeSilentWindow();
std::unique_ptr<Device> makeDevice(Device::Facts facts, bool silent);
std::unique_ptr<Alerts> makeSdlAlerts();
std::unique_ptr<Alerts> makeSilentAlerts();
std::unique_ptr<Files> makeFiles(const Folders& folders);

}
