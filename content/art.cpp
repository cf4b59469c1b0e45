#include "content/art.h"

namespace dunmire::content {

void drawAll(Art art) {
    for (auto* draw : {drawFonts, drawLoading, drawLogin, drawCommon, drawMachineParts}) draw(art);
}

void drawLoading(Art& art) {
    Picture wheel(96, 96);
    for (int i = 0; i < 12; ++i) {
        double angle = i * 0.5235988, x = 48 + 36 * std::cos(angle), y = 48 + 36 * std::sin(angle);
        wheel.light(x, y, 11, {house::GOLD, 0.15 + 0.07 * i});
        wheel.ellipse({x - 4, y - 4, 8, 8}, Paint{house::GOLD, 0.2 + 0.066 * i});
    }
    art.pack.write("image/loading.png", wheel.png());
}

}
