// The picture of a machine in its hall of the lobby: the front of a house with a sign and a view of the
// machine's place. The lobby puts jackpot, lock and button over the lower part.
#include "content/Machine.h"
#include "content/Materials.h"

namespace dunmire::content {

namespace {

/// Splits a long title into two lines of similar length.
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
    const double w = width, h = height;
    const uint32_t glow = color("glow", 0xB07CFF), ground = color("ground", 0x10051F);
    Picture picture = view(width, height, LANDMARK);
    picture.light(w / 2, h * 0.46, w * 0.6, {glow, 0.4});
    picture.panel({0, 0, w, h * 0.3}, 0, Gradient(Paint{darker(ground, 0.5), 0.85}, Paint{ground, 0}));
    picture.panel({0, h * 0.62, w, h * 0.38}, 0, Gradient(Paint{ground, 0}, Paint{darker(ground, 0.5), 0.85}));

    const double hero = w * 0.76;
    picture.withShadow(w * 0.03, w * 0.03, 0.7, [&](Picture& on) {
        on.emoji(_source["hero"].text(), {(w - hero) / 2, h * 0.69 - hero, hero, hero});
    });

    const auto [first, second] = twoLines(title());
    const Lettering letters{.size = w * 0.2,
                            .fill = house::gold(),
                            .outline = {0x2A0D02},
                            .outlineWidth = w * 0.014,
                            .face = signFaceOf(material()),
                            .shadow = 0.8};
    const double line = h * 0.09, top = second.empty() ? h * 0.1 : h * 0.06;
    picture.text(first, {w * 0.11, top, w * 0.78, line}, letters);
    if (!second.empty()) picture.text(second, {w * 0.11, top + line * 1.05, w * 0.78, line}, letters);
    frontOf(material(), picture);
    return picture;
}

}
