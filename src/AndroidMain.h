#pragma once
#include "base/Object.h"

#include <string>

namespace dunmire {

class Application;
class UtilityProcess;

/// Starts the game: the console, UtilityProcess, and the root view as soon as there is a display.
class AndroidMain : public Object {
public:
    static constexpr int WIDTH = 960, HEIGHT = 640; ///< the size in which all screens are designed

    /// Reports to analytics that the game can't draw, with the reason.
    explicit AndroidMain(Application& application, const std::string& displayError = {});
    ~AndroidMain() override;

private:
    void engine_onCreate();

    Application& _application;
    Ref<UtilityProcess> _utility;
};

}
