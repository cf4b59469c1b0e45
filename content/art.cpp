#include "content/art.h"

namespace dunmire::content {

void drawAll(Art art) {
    for (auto* draw : {drawFonts, drawLoading, drawLogin, drawCommon, drawMachineParts, drawWins}) draw(art);
}

}
