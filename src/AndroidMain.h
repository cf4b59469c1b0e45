#pragma once
#include "base/Object.h"

#include <string>

namespace dunmire {

class Application;
class UtilityProcess;

/// Begins the game: the console, the process's own concerns, and as soon as there is a display, the root view.
class AndroidMain : public Object {
public:
    static constexpr int WIDTH = 960, HEIGHT = 640; ///< the size for which everything is drawn

    /// Where nothing can be drawn, for the reason given, that is counted and nothing else happens.
    explicit AndroidMain(Application& application, const std::string& displayError = {});
    ~AndroidMain() override;

private:
    void engine_onCreate();

    Application& _application;
    Ref<UtilityProcess> _utility;
};

}
