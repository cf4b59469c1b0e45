#include "tests/support/GameFixture.h"

#include "base/Log.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "views/scene/popups/MessagePopUp.h"

using namespace dunmire;

using ApplicationTest = Game;

TEST_F(ApplicationTest, TextsComeFromTheTable) {
    put("string", R"({"1": {"text": "one\\ntwo\\nthree"}, "2": {"text": "{0} and {0} and {1}"}, "3": {}})");
    EXPECT_EQ(Qel::getString(1), "one\ntwo\nthree");
    EXPECT_EQ(Qel::getString(3), "");
    EXPECT_EQ(Qel::getStringAndCombine(2, {"A"}), "A and A and {1}");
    EXPECT_EQ(Qel::getStringAndCombine(2, {Value::list({"{1}", 5})}), "{1} and {1} and 5")
        << "a player may be named like a place";
    EXPECT_EQ(Qel::getStringAndCombine(3, {"A"}), "");
}
