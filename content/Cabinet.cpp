// A machine as it stands in its hall: its sign on top, what it is about in the middle, and a look at its reels.
// The lower part is left to what the lobby says of it: jackpot, lock, the button.
#include "content/Machine.h"

#include <cairo.h>

namespace dunmire::content {

namespace {

/// A long title takes two lines, cut where they come out most alike.
std::pair<std::string, std::string> twoLines(const std::string& title) {
    size_t cut = title.npos;
    for (size_t at = title.find(' '); at != title.npos; at = title.find(' ', at + 1)) {
        auto longer = [&](size_t blank) { return std::max(blank, title.size() - blank); };
        if (cut == title.npos || longer(at) < longer(cut)) cut = at;
    }
    if (cut == title.npos) return {title, ""};
    return {title.substr(0, cut), title.substr(cut + 1)};
}

}

Picture Machine::cabinet() const {
    constexpr int width = CABINET_WIDTH, height = CABINET_HEIGHT;
    const double w = width, h = height, radius = w * 0.08;
    Picture picture(width, height);
    picture.panel(picture.all().inset(2), radius, 0xFFFFFF);
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_ATOP);
    const uint32_t glow = color("glow", 0xB07CFF), ground = color("ground", 0x10051F);
    picture.picture(view(width, height, LANDMARK), picture.all());
    picture.light(w / 2, h * 0.36, w * 0.75, {glow, 0.55});
    picture.panel({0, 0, w, h * 0.24}, 0, Gradient(Paint{darker(ground, 0.4), 0.85}, Paint{ground, 0}));
    picture.panel({0, h * 0.52, w, h * 0.48}, 0, Gradient(Paint{ground, 0}, Paint{darker(ground, 0.5), 0.96}));
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_OVER);

    const double hero = w * 0.86;
    picture.withShadow(w * 0.03, w * 0.03, 0.7, [&](Picture& on) {
        on.emoji(_source["hero"].text(), {(w - hero) / 2, h * 0.225, hero, hero * 0.92});
    });

    const auto [first, second] = twoLines(title());
    const Lettering letters{.size = w * 0.2,
                            .fill = house::gold(),
                            .outline = {0x2A0D02},
                            .outlineWidth = w * 0.012,
                            .title = true,
                            .shadow = 0.8};
    const double line = h * 0.085, top = second.empty() ? h * 0.085 : h * 0.04;
    picture.text(first, {w * 0.08, top, w * 0.84, line}, letters);
    if (!second.empty()) picture.text(second, {w * 0.08, top + line * 1.02, w * 0.84, line}, letters);

    // the best that its reels can show
    if (symbolCount() == 0) return picture;
    const Box reels{w * 0.09, h * 0.6, w * 0.82, w * 0.3};
    picture.panel(reels.inset(-w * 0.02), w * 0.05, house::gold());
    picture.panel(reels.inset(-w * 0.008), w * 0.04, Gradient(0x0C0316, 0x251040));
    std::vector<size_t> best;
    for (const bool isPlain : {true, false}) { // where those are too few, the special ones help
        for (size_t i = symbolCount(); i-- > 0 && best.size() < 3;) {
            const bool hasFace = !isLetter(i) && !symbols()[i]["icon"].text().empty();
            if (hasFace && symbols()[i]["role"].text().empty() == isPlain) best.push_back(i);
        }
    }
    const double cell = reels.width / 3;
    for (size_t i = 0; i < best.size(); ++i) {
        const double side = cell * 0.92;
        picture.picture(symbol(best[i], 200), {reels.x + cell * double(i) + (cell - side) / 2,
                                               reels.y + (reels.height - side) / 2, side, side});
    }
    return picture;
}

}
