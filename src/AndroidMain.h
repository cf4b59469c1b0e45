#pragma once
#include "base/Object.h"

namespace dunmire {

class Application;
class UtilityProcess;

/// Begins the game: the console, the process's own concerns, and as soon as there is a display, the root view.
class AndroidMain : public Object {
public:
    static constexpr int WIDTH = 960, HEIGHT = 640; ///< the size for which everything is drawn

    explicit AndroidMain(Application& application);
    ~AndroidMain() override;

private:
    void engine_onCreate();

    Application& _application;
    Ref<UtilityProcess> _utility;
};

}
