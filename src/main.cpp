#include "scene/Engine.h"

using namespace dunmire;

int main() {
    auto platform = Platform::desktop();
    if (!platform) {
        fmt::print(stderr, "Dunmire Slots cannot start: {}\n", platform.error());
        return 1;
    }
    Engine engine(*platform);
    engine.setStatisticsVisible(true);
    engine.run();
}
