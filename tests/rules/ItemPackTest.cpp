/*
 * Checks what a product turns into, from its row in the store table to the coins, spins, points
 * and items of a pack. The type of a row decides which of these its value feeds, and a package
 * adds up the rows that it names.
 */
#include "datas/ItemPack.h"
#include "tests/rules/TestServices.h"

using namespace dunmire;

TEST(ItemPack, GrantsTheContentsOfTheProduct) {
    TestServices services(R"({"store": {
        "coins": {"id": "coins", "index": 1, "type": 1, "value": 2, "vip_points": 10},
        "wheel": {"id": "wheel", "index": 101, "type": 4, "value": 7},
        "millions": {"id": "millions", "index": 102, "type": 5, "value": 3},
        "points": {"id": "points", "index": 5, "type": 6, "value": 40, "vip_points": 2},
        "treasure": {"id": "treasure", "index": 6, "type": 7, "value": 2251},
        "club": {"id": "club", "index": 7, "type": 8, "value": 1},
        "pack": {"id": "pack", "index": 801, "type": 99, "vip_points": 50,
                 "package": ["coins", "wheel", "wheel", "treasure", "sold out"]}}})");
    // The pack gets 2000 coins from the coins row, 2 spins because the wheel is named twice, and
    // the item 2251; "sold out" has no row and adds nothing. Its 50 points are its own: the 10 of
    // the coins row are not added.
    const std::pair<const char*, const char*> cases[] = {
        {"coins", "2000 coins, 0 spins, 10 points, items []"},
        {"wheel", "0 coins, 1 spins, 0 points, items []"},
        {"millions", "3000000 coins, 0 spins, 0 points, items []"},
        {"points", "0 coins, 0 spins, 42 points, items []"},
        {"club", "1000 coins, 0 spins, 0 points, items []"},
        {"pack", "2000 coins, 2 spins, 50 points, items [2251]"},
        {"unknown", "0 coins, 0 spins, 0 points, items []"},
    };
    for (auto [id, expected] : cases) {
        const ItemPack pack(services, StoreSetting::getById(services, id), [](double v) { return v * 1000; });
        EXPECT_EQ(fmt::format("{} coins, {} spins, {} points, items [{}]", pack.coins, pack.rotary,
                              pack.vp_points, fmt::join(pack.jp_items, ", ")),
                  expected)
            << id;
    }
    EXPECT_EQ(StoreSetting::getByIndex(services, 101).id(), "wheel");
    // Index 5 follows index 1, although the wheel is second in the table.
    EXPECT_EQ(StoreSetting::getAll(services)[1].id(), "points") << "by index";
}
