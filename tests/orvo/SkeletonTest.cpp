/*
 * Drives one small figure through three stages: data parsed from text and posed by a Skeleton, a
 * SkeletonSprite moved by the engine's clock, and a BoneSprite created from a UI layout. Time is
 * stepped by hand, and bone positions are compared with values worked out from the turn of 90
 * degrees. Steps add up within a test, so changing or reordering one shifts the expectations after
 * it.
 */
#include "orvo/scene/display/BoneSprite.h"
#include "orvo/scene/display/SkeletonSprite.h"
#include "scene/Shapes.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

// "bonus" turns an arm by 90 degrees in a second and opens its hand halfway; "standby" only sets a position
constexpr const char* FIGURE = R"({"name": "clown",
    "bones": [{"name": "body", "x": 100}, {"name": "arm", "parent": "body", "x": 10, "y": 0}],
    "pictures": [{"name": "open", "region": "r0"}, {"name": "shut", "region": "r1", "x": 4}],
    "slots": [{"name": "hand", "bone": "arm", "picture": "shut"}],
    "animations": [
        {"name": "bonus", "length": 1, "times": 2, "tracks": [
            {"bone": "body", "turn": [[0, 0], [1, 90]]},
            {"slot": "hand", "picture": [[0, "shut"], [0.5, "open"], [0.9, ""]]}]},
        {"name": "standby", "length": 0.5, "tracks": [{"bone": "body", "move": [[0, 100, 50]]}]}]})";
// Each line gives x, y, width, height and name; the two regions fill the 16 by 8 texture side by
// side. The different line endings make sure that a carriage return does not end up in a region's
// name.
constexpr const char* REGIONS = "0 0 8 8 r0\n8 0 8 8 r1\r\n";

struct SkeletonTest : Ui {
    Ref<Texture> texture = Texture::create({16, 8, std::vector<uint8_t>(16 * 8 * 4, 255)});

    void SetUp() override {
        Ui::SetUp();
        putAtlas("knight", {"r0", "r1"});
        Value record = resources().getData("knight");
        // the same figure with times in frames, at 10 frames a second
        std::string figure = FIGURE;
        // Only the first match is replaced, and a text that is not found would make replace()
        // throw. The quote in "[0.5, \"" ties the match to the picture key. At 10 frames a second,
        // the key at 0.5 s becomes frame 5.
        for (auto [seconds, frames] : {std::pair{"[1, 90]", "[10, 90]"},
                                       {"[0.5, \"", "[5, \""},
                                       {"[0.9, \"", "[9, \""},
                                       {"\"length\": 1,", "\"length\": 10,"},
                                       {"\"length\": 0.5", "\"length\": 5"}})
            figure.replace(figure.find(seconds), std::strlen(seconds), frames);
        // Doubled braces are literal braces for fmt; the single pair takes the figure.
        record.set("ske", json(fmt::format(R"({{"framesPerSecond": 10, "figures": [{}]}})", figure)));
        put("ui",
            R"({"knight": {"_class": "orvo.scene.display.BoneSprite", "_dataName": "knight", "armatureName": "clown"}})");
    }
    Ref<SkeletonSprite> sprite() { return make<SkeletonSprite>(json(FIGURE), REGIONS, texture); }
};

TEST_F(SkeletonTest, AnimationsMoveBonesWithTheirPictures) {
    auto data = SkeletonData::readSkeleton(json(FIGURE), REGIONS, texture);
    ASSERT_TRUE(data) << data.error();
    auto figure = make<Skeleton>(*data);
    // Zero repeats without end and overrides the two passes in the data, so the last case below
    // sees the figure wrap to its start.
    figure->play("bonus", {.times = 0});
    // The cast selects the overload that takes an index, because a plain 0 could also be a null
    // pointer.
    auto& hand = static_cast<Image&>(*figure->child(size_t(0)));
    // The seconds are steps, so the poses are those at 0, 0.5, 0.95 and 1 s. At 0.5 s the arm has
    // turned 45 degrees around the body: 100 + 10 * cos 45° = 107.0711. The picture "shut" adds
    // its own offset of 4, which gives 114 at the start, while "open" has none and lies exactly on
    // the arm. From 0.9 s on, the empty picture name hides the hand.
    struct Case {
        double seconds;
        Point arm, hand;
        bool visible;
    } cases[] = {
        {0, {110, 0}, {114, 0}, true},
        // half of the turn; the hand shows the other picture
        {0.5, {107.0711f, 7.0711f}, {107.0711f, 7.0711f}, true},
        {0.45, {100.7846f, 9.9692f}, {}, false},
        {0.05, {110, 0}, {114, 0}, true},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.seconds);
        figure->advanceTime(each.seconds);
        EXPECT_NEAR(figure->bonePosition("arm").x, each.arm.x, 1e-3);
        EXPECT_NEAR(figure->bonePosition("arm").y, each.arm.y, 1e-3);
        EXPECT_EQ(hand.visible(), each.visible);
        if (!each.visible) continue;
        EXPECT_NEAR(hand.x(), each.hand.x, 1e-3);
        EXPECT_NEAR(hand.y(), each.hand.y, 1e-3);
    }
}

// A bone that names itself as its parent counts as missing. The region "10 0 8 8" ends at 18,
// beyond the texture's width of 16.
TEST_F(SkeletonTest, InvalidFiguresAreRejected) {
    struct Case {
        const char* figure;
        const char* regions;
        const char* error;
    } cases[] = {
        {"{}", "", "has no bones"},
        {R"({"bones": [{"name": "a", "parent": "a"}]})", "", "has no bone a"},
        {R"({"bones": [{"name": "a", "x": "far"}]})", "", "has the invalid number far"},
        {R"({"bones": [{"name": "a"}], "slots": [{"bone": "a", "picture": "b"}]})", "", "has no picture b"},
        {R"({"bones": [{"name": "a"}], "pictures": [{"name": "b"}]})", "", "has no texture region b"},
        {R"({"bones": [{"name": "a"}]})", "10 0 8 8 b", "region outside its texture"},
        {R"({"bones": [{"name": "a"}], "animations": [{"name": "b", "length": 1,
             "tracks": [{"bone": "a", "turn": [[2, 0], [1, 0]]}]}]})",
         "", "keys out of order"},
    };
    for (const Case& each : cases) {
        auto data = SkeletonData::readSkeleton(json(each.figure), each.regions, texture);
        EXPECT_NE(data.error().find(each.error), std::string::npos) << data.error();
    }
}

TEST_F(SkeletonTest, SkeletonSpriteStartsAtOnceAndMovesOnlyOnTheStage) {
    auto clown = sprite();
    clown->setAutoPlay(false); // no effect, because playing starts in the constructor
    EXPECT_EQ(clown->defaultAnimation(), "bonus");
    Point start = clown->skeleton().bonePosition("arm");
    engine.advance(0.25);
    // A quarter of a second has passed, but off the stage the sprite keeps its pose.
    EXPECT_EQ(clown->skeleton().bonePosition("arm"), start);
    engine.stage().add(clown);
    engine.advance(0.25);
    EXPECT_NE(clown->skeleton().bonePosition("arm"), start);

    int calls = 0, passes = 0;
    auto* entry = clown->playAnimationByName("standby", 0, true, [&] { ++calls; });
    entry->listen(SceneEvent::COMPLETE, [&](Event&) { ++passes; });
    engine.advance(1.6);
    // Three passes of 0.5 s fit into 1.6 s. The callback runs for one of them, whereas the
    // listener on the entry hears each pass.
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(passes, 3);
    EXPECT_FALSE(clown->playAnimationByName("none"));
    EXPECT_TRUE(logged("skeleton has no animation none"));

    // in the middle of the cross-fade, the body is between 50 and its normal position
    clown->playAnimationByName("standby", 0, false);
    clown->addMixAnimation("standby", "bonus", 0.2);
    clown->addAnimationByName("bonus");
    // The first 0.5 s finish "standby", and 0.1 s is half of the mix of 0.2 s. The body's normal y
    // is 0, so about 25 is expected.
    engine.advance(0.5 + 0.1);
    EXPECT_NEAR(clown->skeleton().bonePosition("body").y, 25, 5);
    clown->dispose();
    // A further frame after disposal would reach the sprite if the clock still held it.
    engine.advance(0.1);
}

TEST_F(SkeletonTest, BoneSpriteIsBuiltWhenAddedToTheStage) {
    auto knight = ui().createInstance<BoneSprite>("ui", "knight");
    ASSERT_TRUE(knight);
    EXPECT_FALSE(knight->armature() || knight->isPlaying());
    bool found = false;
    // The listener sees the armature, so it is built before listeners of this event run.
    knight->listen(SceneEvent::ADDED_TO_STAGE, [&](Event&) { found = knight->armature(); });
    engine.stage().add(knight);
    EXPECT_TRUE(found);
    int loops = 0;
    knight->armature()->listen(Skeleton::LOOP_COMPLETE, [&](Event&) { ++loops; });
    engine.advance(0.55);
    // After 0.55 s the arm has turned 49.5 degrees: 100 + 10 * cos 49.5° = 106.5. The tolerance is
    // worth about half a frame.
    EXPECT_NEAR(knight->armature()->bonePosition("arm").x, 106.5, 0.6);

    // the figure moves on while it is off the stage, and plays as often as its data says
    knight->removeFromParent();
    engine.advance(2);
    // By now 2.55 s have passed, enough for a third pass, but the data asks for two.
    EXPECT_EQ(loops, 2);
    EXPECT_FALSE(knight->isPlaying());
    Skeleton* armature = knight->armature();
    ui().closeInstance(*knight); // closing the UI removes the figure from the clock
    engine.stage().add(knight);
    // Returning to the stage keeps the armature, so the listener that counts loops stays attached.
    EXPECT_EQ(knight->armature(), armature);
    knight->setAutoPlay(true);
    engine.advance(1.05);
    EXPECT_EQ(loops, 3);
    knight->setAutoPlay(false);
    EXPECT_FALSE(knight->isPlaying());
    knight->playActionByName("none");
    // The figure has two animations, so index 7 is out of range; like an unknown name, it leaves
    // the figure stopped.
    knight->playActionByIndex(7);
    EXPECT_FALSE(knight->isPlaying());
    // Starting at frame 5 of 10 leaves 0.5 s of the single pass, so 0.55 s are enough to complete
    // it.
    knight->playActionByName("bonus", 5, 1);
    engine.advance(0.55);
    EXPECT_EQ(loops, 4);

    // Without a data name there is nothing to build, and playing must do nothing instead of
    // failing.
    auto empty = make<BoneSprite>();
    engine.stage().add(empty);
    empty->playActionByIndex();
    EXPECT_FALSE(empty->armature() || empty->isPlaying());
}

}
