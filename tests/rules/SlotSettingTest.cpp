/*
 * Checks the typed views over the game's tables: slots, pay tables and the weights that fill the
 * reels. One small set of tables serves the tests of slots and pay tables, and machine 108 stands
 * in two of its lists on purpose. A slot view reads and writes the shared row, not a copy, so a
 * change made through one view is seen by the others.
 */
#include "datas/SlotSetting.h"
#include "datas/PayTableData.h"
#include "datas/SymbolConfig.h"
#include "definition/SlotId.h"
#include "tests/rules/TestServices.h"

namespace dunmire {

constexpr const char* TABLES = R"({
    "slotlist_online": {
        "105": {"id": 105, "index": 3, "name": "zombie", "image": "a.png", "payouts": [[5], [7, 8], [10, 15]],
                "slotClass": "views.Known", "bonusClass": "views.Unknown"},
        "107": {"id": 107, "index": 10, "name": "tut", "paytable": 2, "slot": 4, "is_lock": false},
        "108": {"id": 108, "index": 3, "name": "old", "parent_slot": 107}},
    "slotlist_classic": {"108": {"id": 108, "index": 9, "name": "dracula", "parent_slot": 105}},
    "slot_resource": {"android": {"localList": [105], "slotList": [107], "slotPath": "https://slots/",
                                  "default": "https://other/", "persistentPath": "https://keep/"}},
    "jackpot_item": {"4": {"image": "item.png"}},
    "paytable_list": {
        "1": {"symbol_type": [1, 3, 5, 1, 6, 2, 8, 6]},
        "2": {"symbol_type": [1, 101, 3, 102], "cols": 3, "rows": 2, "any_link": [[], [2], [4, 1]],
              "iconId2symbolId": {"11": 1, "12": 2, "13": 1}, "reel_symbols": [],
              "special_bingo_condition": {"3": [1, 3, 3]}}},
    "symbolConfig_vip": {"107": {"height": [1]}}
})";

TEST(SlotSetting, ReadsAllSlotLists) {
    TestServices services(TABLES);
    SlotCatalogue& slots = services.slots();
    std::vector<int> order;
    for (const auto& slot : slots.getAll()) order.push_back(slot->id());
    // The order follows the index. For 108 the row of slotlist_classic counts, with 9 instead of
    // 3, so it comes between 3 and 10.
    EXPECT_EQ(order, (std::vector{105, 108, 107}));
    EXPECT_TRUE(slots.isType(108, "online") && slots.isType(108, "classic"));
    EXPECT_EQ(slots.getAllByType("online")[1]->name(), "dracula");
    EXPECT_TRUE(slots.getAllByType("none").empty());

    SlotSetting zombie(services, SlotId::ZOMBIE), tut(services, SlotId::TUT), dracula(services, 108);
    // The place of an image depends on the lists in slot_resource: 105 is in localList and comes
    // from the package, 107 is in slotList and uses slotPath, and 108 is in neither and uses the
    // default.
    EXPECT_EQ(zombie.image(), "file:/package/a.png");
    EXPECT_EQ(zombie.background(), "");
    EXPECT_EQ(tut.slotPath(), "https://slots/");
    EXPECT_EQ(dracula.getJackpotCollectionImage(4), "https://other/item.png");
    EXPECT_EQ(dracula.getJackpotCollectionImage(5), "");
    // In the row that counts, 108 names 105 as its parent_slot. No row names 108, hence the 0
    // below.
    EXPECT_EQ(zombie.nextSlot(), 108);
    EXPECT_EQ(dracula.nextSlot(), 0);
    EXPECT_EQ(zombie.slot(), 1);
    EXPECT_EQ(zombie.slotClass(), "views.Known");
    EXPECT_EQ(zombie.bonusClass(), "");
    EXPECT_EQ(zombie.sound_free_spin_start(), "zombie_freespin_start");
    EXPECT_EQ(zombie.bonusPayout(), Value::list({7, 8}));
    EXPECT_EQ(zombie.scatterPayout(), Value::list({10, 15}));
    EXPECT_TRUE(tut.scatterPayout().isNone());
    EXPECT_EQ(tut.reelCount(), 6);
    EXPECT_TRUE(tut.symbolConfig());
    EXPECT_FALSE(zombie.symbolConfig());
    EXPECT_THROW(SlotSetting(services, 999), std::runtime_error);
}

TEST(SlotSetting, AllViewsShareTheRow) {
    TestServices services(TABLES);
    SlotSetting one(services, 105), other(services, 105), tut(services, 107);
    EXPECT_TRUE(one.isLock());
    // The row came without is_lock; the default now stands in the table itself.
    EXPECT_EQ(services.tables["slotlist_online"]["105"]["is_lock"], Value(true));
    EXPECT_FALSE(tut.isLock());
    one.setIsLock(false);
    one.setJpData(Value::object({{"jp", 500}, {"jp_id", 3}}));
    EXPECT_FALSE(other.isLock());
    EXPECT_TRUE(other.isJackpotReady());
    EXPECT_EQ(other.jp(), 500);
}

TEST(PayTableData, DerivesRolesFromTheSymbolTypes) {
    TestServices services(TABLES);
    PayTableData plain(services), grouped(services, 2);
    // A table without a size has 5 columns of 3 rows, and 3 to the power of 5 is 243. The second
    // table has 3 columns of 2 rows, which gives 8.
    EXPECT_EQ(plain.fullLineCount(), 243);
    // These ids count from 1: type 6 stands at the positions 4 and 7, so the wilds are 5 and 8.
    // symbolType and anyLinkIds below count from 0.
    EXPECT_EQ(plain.wildIdList(), (std::vector{5, 8}));
    EXPECT_EQ(plain.lineSymbols(), (std::vector{1, 4, 6, 7}));
    EXPECT_EQ(plain.symbolType(-1) + plain.symbolType(8), 0);
    EXPECT_EQ(plain.symbolOfIcon(6), 6);
    EXPECT_FALSE(plain.hasBonusCondition());

    EXPECT_EQ(grouped.fullLineCount(), 8);
    EXPECT_EQ(grouped.anyLinkIds(), (std::vector{1, 3}));
    EXPECT_EQ(grouped.anyLink()[2], (std::vector{4, 1}));
    EXPECT_EQ(grouped.symbolOfIcon(13), 1);
    EXPECT_EQ(grouped.symbolOfIcon(4), 0);
    // The icons 11 and 13 both stand for symbol 1, and the later one is kept.
    EXPECT_EQ(grouped.iconOfSymbol(1), 13);
    EXPECT_TRUE(grouped.hasBonusCondition());
    EXPECT_FALSE(grouped.isRealReel());
    EXPECT_TRUE(grouped.reel_symbols().isList());
    EXPECT_THROW(PayTableData(services, 3), std::runtime_error);
}

TEST(SymbolConfig, FillsStripsByWeight) {
    double draw = 0;
    Random random([&] { return draw; });
    auto config = [&](const char* row, int spacing = 0) {
        return make<SymbolConfig>(*parseJson(row), spacing, random);
    };
    constexpr const char* TALL = R"({"height": [2, 0, 0], "appear": [[1, 0, 0]], "next_symbol": [2, 3, 0]})";
    EXPECT_EQ(config(TALL)->previousSymbol(), (std::vector{0, 1, 2}));
    // After a 1 its chain 2, 3 is finished first, then a whole 1, 2, 3 follows. Groups are not
    // cut, so there are five symbols where four were asked for.
    EXPECT_EQ(config(TALL)->createReelSymbols(0, 4, 1), (std::vector{2, 3, 1, 2, 3}));
    // With spacing, a blank 0 separates the symbols. The strip opens with one after a 2, but not
    // after a 0, as the next line shows.
    EXPECT_EQ(config(TALL, 1)->createReelSymbols(0, 4, 2), (std::vector{0, 1, 0, 1, 0}));
    EXPECT_EQ(config(TALL, 1)->createReelSymbols(0, 2, 0), (std::vector{1, 0}));

    auto stacked = config(R"({"height": [1], "appear": [[1]], "overlap": [[[20, 10]]]})");
    // The overlap gives 20 percent to two copies and 10 percent to three, which leaves a single
    // copy for draws below about 0.7.
    for (auto [next, copies] : {std::pair(0.69, 1), {0.71, 2}, {0.899, 2}, {0.901, 3}}) {
        draw = next;
        EXPECT_EQ(stacked->createSymbol(0).size(), size_t(copies)) << next;
    }

    // damaged rows must not cause an endless loop
    EXPECT_EQ(config(R"({"height": [0], "appear": [[1]]})")->createReelSymbols(0, 3, -1),
              (std::vector{0, 0, 0}));
    // The symbols 1 and 2 name each other as the next one, and the chain is broken off at three
    // entries.
    EXPECT_EQ(
        config(R"({"height": [1, 1], "appear": [[1, 0]], "next_symbol": [2, 1]})")->createSymbol(0).size(), 3u);
}

}
