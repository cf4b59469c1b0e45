/*
 * Builds the program in dependent steps: platform, settings, engine, application, and then the
 * engine's loop. A step that fails prints its reason and ends the program with exit code 1.
 * Without a display a silent platform takes over, so that the later steps can still be tried, but
 * the loop is not run.
 */
#include "AndroidMain.h"
#include "Application.h"

using namespace dunmire;

int main(int count, char** arguments) {
    auto fail = [](const std::string& why) {
        fmt::print(stderr, "Dunmire Slots can't start: {}\n", why);
        return 1;
    };
    auto platform = Platform::desktop();
    // Copied now, because the next line replaces the platform and the error it holds.
    const std::string displayError = platform ? "" : platform.error();
    if (!platform) platform = Platform::silent();
    auto settings = Settings::read(*platform->files);
    if (!settings) return fail(settings.error());
    if (Status given = settings->readArguments(count, arguments); !given) return fail(given.error());

    // the certificate of the local server is self-signed
    if (const std::string& own = (*settings)["certificate"].text(); !own.empty()) {
        if (Status trusted = platform->http->trust(own); !trusted) return fail(trusted.error());
    }

    Engine engine(*platform, AndroidMain::WIDTH, AndroidMain::HEIGHT);
    if (!platform->storage) {
        const std::string why = platform->storage.error() + "\n\nYour account depends on this file.";
        platform->alerts->show({.title = "Dunmire Slots can't start",
                                .text = why,
                                .buttons = {"Exit"},
                                .onButton = [&platform](int) { platform->device->exit(); }});
        // The Exit button needs a display and a running loop; without a display the reason is only
        // printed.
        if (displayError.empty()) engine.run();
        return fail(why);
    }
    Application application(engine, *std::move(settings));
    auto main = make<AndroidMain>(application, displayError);
    if (!displayError.empty()) return fail(displayError);
    engine.run();
}
