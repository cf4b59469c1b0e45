/*
 * Checks Value, the loosely typed data of the game, and its JSON form. Copying a Value shares its
 * list or object, conversions follow the loose rules of ECMAScript, and parsing returns an error
 * for damaged text.
 */
#include "base/Json.h"
#include "base/Loose.h"

namespace dunmire {

TEST(Value, ListsAndObjectsAreShared) {
    Value row = Value::object({{"name", "zombie"}, {"level", 3}});
    // The reader sees the later change of "level" to 4, while the clone keeps 3.
    Value reader = row, copy = row.clone();
    row.set("level", 4);
    EXPECT_EQ(reader.get<int>("level"), 4);
    EXPECT_EQ(copy.get<int>("level"), 3);
    EXPECT_EQ(reader.get<int>("none", 7), 7);
    EXPECT_FALSE(reader.get<bool>("none"));
    EXPECT_EQ(toJson(reader), R"({"name":"zombie","level":4})");
}

TEST(Value, LargeObjectsKeepOrderAndFindEveryKey) {
    Value table;
    for (int i = 0; i < 300; ++i) table.set(std::to_string(i * 7), i);
    for (int i = 0; i < 300; i += 2) EXPECT_TRUE(table.remove(std::to_string(i * 7)));
    ASSERT_EQ(table.size(), 150u);
    for (int i = 1; i < 300; i += 2) EXPECT_EQ(table.get<int>(std::to_string(i * 7)), i);
    // Removing every second entry leaves the keys 7, 21, 35 and so on, so the second is 21 if the
    // order has survived.
    EXPECT_EQ(table.entries()[1].key, "21");
}

TEST(Value, LooseConversions) {
    struct Case {
        Value value;
        double number;
        int32_t column;
        bool truth;
    };
    for (const auto& [value, number, column, truth] : std::vector<Case>{
             {"0x10", 16, 16, true},
             {" 12.7 ", 12.7, 12, true},
             {"-0.5e1", -5, -5, true},
             {"", 0, 0, false},
             {"0", 0, 0, true},
             {"false", NAN, 0, true},
             {"inf", NAN, 0, true},
             {nullptr, 0, 0, false},
             {3000000000.0, 3e9, -1294967296, true},
             {true, 1, 1, true},
             {NAN, NAN, 0, false},
             {Value::list(), NAN, 0, true},
         }) {
        SCOPED_TRACE(toText(value));
        // NaN is not equal to itself and needs a check of its own.
        if (std::isnan(number))
            EXPECT_TRUE(std::isnan(toNumber(value)));
        else
            EXPECT_DOUBLE_EQ(toNumber(value), number);
        // Values too large for 32 bits wrap around: 3000000000 - 4294967296 = -1294967296. NaN
        // becomes 0.
        EXPECT_EQ(toInt32(value), column);
        EXPECT_EQ(truthy(value), truth);
    }
}

// Numbers are written in full, minus zero loses its sign, and an escaped letter comes back as its
// UTF-8 bytes.
TEST(Json, WritesCompactTextWithoutExponents) {
    for (auto [json, again] : std::map<std::string, std::string>{
             {"29674727004600", "29674727004600"},
             {"1e20", "100000000000000000000"},
             {"0.1", "0.1"},
             {"-0", "0"},
             {R"({"b":[1,null,true],"a":"\u00e9\n"})", "{\"b\":[1,null,true],\"a\":\"\xc3\xa9\\n\"}"},
         }) {
        auto value = parseJson(json);
        ASSERT_TRUE(value) << json;
        EXPECT_EQ(toJson(*value), again);
    }
}

TEST(Json, DamagedTextIsAnError) {
    for (std::string text : {"", "{", "[1,", "{\"a\":}", "nul", "\xff\xfe{}"})
        EXPECT_FALSE(parseJson(text)) << text;
    // Brackets nested this deep must give an error instead of exhausting the stack.
    EXPECT_FALSE(parseJson(std::string(100000, '['))) << "nested too deeply";
}

}
