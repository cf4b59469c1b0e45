// Atlases "store_ui" and "buy_complete_ui": the store, and the window after a purchase.
#include "content/art.h"
#include "content/parts.h"

#include <cmath>
#include <fmt/format.h>

namespace dunmire::content {

namespace {

/// A heap of coins. The larger ones have jewels on top.
Picture heap(int size) {
    // The size must be 1 to 6, as size - 1 is the index here.
    constexpr const char* ON_TOP[] = {"", "", "💰", "💎", "🏆", "👑"};
    Picture picture(400, 240);
    picture.light(200, 150, 118, {house::GOLD, 0.25 + 0.06 * size});
    // Drawn once at 128 pixels, then turned and scaled down to 62 for each place in the heap.
    const Picture coin = parts::coin(128);
    auto place = [&](double x, double y, double turn) {
        picture.withShadow(5, 4, 0.5,
                           [&](Picture& on) { on.picture(coin.turned(turn), {x - 31, y - 31, 62, 62}); });
    };
    // Size 1 has two rows, size 4 has five, and larger ones stay at five.
    const int rows = std::min(size + 1, 5);
    // This comes before the coins, so that they cover its foot and it seems to stick in the heap.
    if (const std::string_view thing = ON_TOP[size - 1]; !thing.empty())
        picture.withShadow(6, 5, 0.5, [&](Picture& on) { on.emoji(thing, {137, 8, 126, 126}); });
    // From the back row to the front, so nearer coins overlap those behind. The front row is at
    // 196 for every size, and each row behind it is 25 higher.
    for (int row = 0; row < rows; ++row) {
        // The division drops the remainder, so sizes 5 and 6 both start with 4 coins and end with
        // 8. Eight coins reach from x = 8 to 392, which nearly fills the 400 pixels.
        const int count = (size + 3) / 2 + row;
        const double y = 196 - (rows - 1 - row) * 25.0;
        // The remainders scatter the coins without chance, so each run draws the same heap. For i
        // = 2 and row = 1 the coin is 3 pixels lower and turned by -15.
        for (int i = 0; i < count; ++i)
            place(200 + (i - (count - 1) / 2.0) * 46, y + (i * 37 + row * 19) % 9,
                  (i * 47 + row * 31) % 40 - 20);
    }
    return picture;
}

Picture ribbon() {
    Picture picture(168, 168);
    picture.star(84, 88, 78, 14, 0.84, Gradient(0x5A2E06, 0x2E1402));
    picture.star(84, 82, 78, 14, 0.84, house::gold());
    picture.ellipse({20, 18, 128, 128}, parts::red());
    picture.ellipse({34, 24, 100, 56}, Gradient(Paint{0xFFFFFF, 0.35}, Paint{0xFFFFFF, 0.02}));
    picture.text("MORE", {20, 92, 128, 34}, {.size = 24, .fill = 0xFFE9A8});
    return picture;
}

/// A vault at night: columns, a shining golden door, and treasures on the floor.
Picture background() {
    constexpr int HEIGHT = 854;
    Picture picture(1280, HEIGHT);
    picture.fill(Gradient(0x35145E, 0x0B0418));
    picture.light(640, 250, 560, {house::VIOLET, 0.7});
    // From large to small, since each ring is drawn over the one before. The radii go from 330
    // down to 98; dark discs alternate with thin gold ones.
    for (int ring = 0; ring < 5; ++ring) {
        const double radius = 330 - ring * 58;
        picture.ellipse({640 - radius, 280 - radius, 2 * radius, 2 * radius},
                        ring % 2 ? Gradient(0x2A0F4C, 0x180730) : Gradient(Paint{house::GOLD, 0.22}));
    }
    for (int spoke = 0; spoke < 12; ++spoke) {
        const double angle = spoke * 0.5236;
        // A radius of 301 is the middle of the outermost ring, between 330 and 272.
        picture.ellipse({640 + 301 * std::cos(angle) - 11, 280 + 301 * std::sin(angle) - 11, 22, 22},
                        Gradient(Paint{house::GOLD, 0.5}));
    }
    // The columns are 90 wide, so 40 and 1150 leave the same 40 pixels to both edges of the 1280.
    for (const double x : {40.0, 1150.0}) {
        picture.panel({x, 0, 90, HEIGHT}, 0, Gradient(0x4C2080, 0x1C0A36));
        for (int groove = 0; groove < 3; ++groove)
            picture.panel({x + 16 + groove * 24, 0, 8, HEIGHT}, 4, Gradient(Paint{0x12061F, 0.5}));
        picture.panel({x - 16, HEIGHT - 60, 122, 60}, 6, Gradient(0x8A5A12, 0x3A2004));
    }
    // The centre lies 60 pixels below the picture, so only the upper part of the light shows, as a
    // shine from the floor.
    picture.light(640, HEIGHT + 60, 520, {house::GOLD, 0.35});
    return picture;
}

}

void drawStore(Art& art) {
    auto& main = art.bundles.at("main");
    const std::string folder = std::string(Pack::LOAD_PATH) + "store/";
    Atlas store;
    for (int size = 1; size <= 6; ++size) store.add(fmt::format("coins{}", size), heap(size));
    store.add("ribbon", ribbon());
    Picture club(160, 160);
    club.withShadow(6, 5, 0.5, [](Picture& on) { on.emoji("📅", {14, 14, 132, 132}); });
    club.picture(parts::coin(72), {82, 82, 72, 72});
    store.add("club", std::move(club));
    store.add("title", parts::title("Coin Store", 760, 188, 128));
    main.file("store_ui", folder + "store_ui.ta", store.pack("store_ui"));
    // A file of its own rather than a part of the atlas. JPEG has no transparency, which does no
    // harm as the first fill covers the whole area.
    main.file("store_background", folder + "background.jpg", background().jpeg());

    Atlas complete;
    complete.add("w_coin", parts::coin(96));
    complete.add("title", parts::title("Thank you!", 960, 200, 128));
    // The same heap as "coins5" in the store, so a change to that size shows in both windows.
    complete.add("pile", heap(5));
    Picture crown(108, 108);
    crown.withShadow(4, 4, 0.5, [](Picture& on) { on.emoji("👑", {8, 8, 92, 92}); });
    complete.add("crown", std::move(crown));
    main.file("buy_complete_ui", folder + "buy_complete_ui.ta", complete.pack("buy_complete_ui"));
}

}
