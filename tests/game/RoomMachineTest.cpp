// Tests one machine of a room: how its reels stop, where it stands, how it shows its wins.
#include "tests/support/MachineFixture.h"

#include "datas/BingoChance.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsEffectContext.h"
#include "views/scene/contexts/casino/slots/games/SlotContext.h"
#include "views/scene/contexts/casino/slots/games/SymbolAddScoreEffect.h"

namespace dunmire {

// Tests drive the machine with events and direct calls, move the engine's time, and then compare
// either the noted events or the cells that shown() finds.
class RoomMachineTest : public MachineTest {
protected:
    /// Opens the machine with this index in a room, on the screen of a single machine.
    void open(int index = 0, const Value& entry = {}) {
        enter(entry);
        Value rows = Qel::getData("ui_slot"), common = Qel::getData("ui_slot_common");
        const Value group = *parseJson(R"({"_class": "scene.display.Sprite"})");
        // The layers need only exist here, so empty groups are enough for them.
        for (const char* row : {"slot", "slot_foreground", "frames_default"}) rows.set(row, group);
        common.set("line_data", *parseJson(R"({"symbol_size": 100, "spacing": 5})"));
        // A pulses; B has an animation of half a second, and so has the wild
        rows.set("reelSymbol1", clip(1));
        rows.set("reelSymbol2", clip(12));
        rows.set("reelSymbol4", clip(12));
        common.set("reelSymbol4", clip(12));
        common.set("reelSymbol4_big", clip(12));
        machine = make<SlotContext>(*game, index);
        machine->create();
        // Only a machine with an index above 0 is moved and scaled; the first keeps its default
        // place.
        if (index) machine->setPosition(100, 200, 0.5f);
        machine->open();
        engine.advance(0.2);
        ASSERT_TRUE(machine->isShow());
        // Listens only after the opening, so whatever the machine dispatches until then is not in
        // the notes.
        for (const char* name : {SlotEvent::SOTP_REEL, SlotEvent::CHANCE, SlotEvent::STOP_REELS_FORCE,
                                 SlotEvent::ALL_REEL_COMPLETE})
            machine->listen(name, [this](Event& event) { note(event); });
    }
    void TearDown() override {
        // There is no machine in a test that never calls open(), such as the one of the beam.
        if (machine) machine->dispose();
        engine.advance(0.2);
        machine = nullptr;
    }
    // The length follows from the frames: 12 at 24 a second last 0.5 seconds, while a single one
    // has nothing to play.
    static Value clip(int frames) {
        Value textures = Value::list();
        for (int i = 0; i < frames; ++i) textures.push("none");
        return Value::object({{"_class", "scene.display.Clip"}, {"_textures", textures}, {"fps", 24}});
    }
    // Goes through the game's handler, so the wins are worked out from the cells and a test need
    // not list them.
    Ref<SpinResult> result(std::string_view window) {
        Value cells = Value::list();
        for (int cell : TestMachine::window(window)) cells.push(cell);
        return game->bingoHandler()->createSpinResult(100, 4, Value::object({{"result", cells}}));
    }
    /// The cells that show a win, each with a frame ("f") or an animation ("a"), and the wilds that stay.
    std::string shown() const {
        std::string text;
        for (int cell = 0; cell < 15; ++cell) {
            // An effect hides the symbol it stands in for, so a hidden symbol marks a cell that
            // shows something. Cells count from 0 along the rows, five to a row, but frames from
            // 1: cell 5, the first of the middle row, has "frame6".
            DisplayObject* symbol = machine->reelsContext()->getReelSymbol(cell);
            DisplayObject* frame = machine->frameContext()->root()->child("frame" + std::to_string(cell + 1));
            if (!symbol->visible()) text += fmt::format("{}{} ", cell, frame->visible() ? "f" : "a");
        }
        return text;
    }

    Ref<SlotContext> machine;
};

TEST_F(RoomMachineTest, ReelsStopFromLeftToRight) {
    open();
    // The number after the colon grows from reel to reel, usually from 8 in steps of 4. With S on
    // the first two reels the other three are held and get 30, 60 and 90; a forced stop gives each
    // of them 10.
    const std::string usual = "stop_reel 0:8; stop_reel 1:12; stop_reel 2:16; stop_reel 3:20; stop_reel 4:24",
                      two = "stop_reel 0:8; stop_reel 1:12",
                      held = "; change; stop_reel 2:30 x0.5; stop_reel 3:60 x0.5; stop_reel 4:90 x0.5",
                      forced = "; stop_reel 2:10 x1; stop_reel 3:10 x1; stop_reel 4:10 x1; stop_force",
                      end = "; all_reel_complete";
    // Larger than any time in the table, and so a mark for the cases that are not forced.
    constexpr double NEVER = 100;
    struct {
        const char* window;
        double stopAt;
        std::string told;
    } cases[] = {{"ABCAB", NEVER, usual + end},
                 {"AAAAB", NEVER, usual + end},
                 {"SSABC", NEVER, two + held + end},
                 {"SSABC", 0.2, two + forced + end},
                 {"SSABC", 3.5, two + held + "; stop_force" + end}};
    // Four equal A do not hold the reels, two S do. At 0.2 the hold has not begun, so the short
    // stops replace the change and the long ones. At 3.5 the long ones have already been sent, and
    // only stop_force is added.
    for (const auto& [window, stopAt, told] : cases) {
        machine->dispatch(SlotEvent::SPIN, 400);
        engine.advance(0.5);
        // Throws away what was noted during the start of the spin.
        take();
        machine->stopAllReel(result(window));
        if (stopAt < NEVER) {
            engine.advance(stopAt);
            machine->stopForce();
        }
        EXPECT_TRUE(waitFor([&] { return !events.empty() && events.back() == SlotEvent::ALL_REEL_COMPLETE; }));
        EXPECT_EQ(take(), told) << window << " " << stopAt;
    }
}

TEST_F(RoomMachineTest, FreeSpinsStopFast) {
    open(0, *parseJson(R"({"bet": 100, "scatter": 3})"));
    ASSERT_TRUE(machine->isFreeSpin());
    machine->dispatch(SlotEvent::SPIN, 400);
    engine.advance(0.5);
    machine->stopAllReel(result("SSABC"));
    // The first reel has 4 where a usual spin has 8, with the same steps of 4 after it. The two S
    // that would hold the reels in a usual spin change nothing here.
    EXPECT_EQ(take(), "stop_reel 0:4 x0.5; stop_reel 1:8 x0.5; stop_reel 2:12 x0.5; stop_reel 3:16 x0.5; "
                      "stop_reel 4:20 x0.5");
    // take() has emptied the list, so this waits for the next event after the stops.
    EXPECT_TRUE(waitFor([&] { return !events.empty(); }));
}

TEST_F(RoomMachineTest, AllLayersOfAMachineMoveTogether) {
    open(2);
    auto at = [](Context* layer) { return Point{layer->root()->x(), layer->root()->y()}; };
    EXPECT_EQ(at(machine->frameContext()), (Point{97.5f, 197.5f}));
    EXPECT_EQ(at(machine->reelsContext()), (Point{100, 197.5f}));
    // The machine is still fading in, 0.2 seconds after it was opened. The 0.6 seconds below are
    // enough to complete that.
    EXPECT_LT(machine->root()->alpha(), 1);
    machine->setPosition(100, 200, 0.5f);
    engine.advance(0.6);
    EXPECT_EQ(machine->root()->alpha(), 1);
    EXPECT_EQ(at(machine->frameContext()), (Point{98.5f, 196.5f}));
    // Moves the machine by 100. Each layer has to keep its own offset: the frames go from 98.5 to
    // 198.5, and their height stays at 196.5.
    machine->setX(200);
    EXPECT_EQ(at(machine->frameContext()), (Point{198.5f, 196.5f}));
    EXPECT_EQ(at(machine->foreground()), (Point{200, 200}));
}

TEST_F(RoomMachineTest, WinsAreShownInTurnUntilTheNextSpin) {
    open();
    // the top row wins with A, which pulses for two seconds; the middle row wins with B, which is animated
    machine->setResult(result("AAA.. BBB.. ....."));
    // The times below hold only for exactly two wins, so any other number ends the test here.
    ASSERT_EQ(machine->result()->bingos().size(), 2u);
    machine->playReelEffect();
    // Both wins show together at first, then A alone at 2.1 and B alone at 4.7, with a pause after
    // each. At 6.3 the turn starts again with A.
    struct {
        double at;
        const char* shown;
    } cases[] = {{0.1, "0f 1f 2f 5a 6a 7a "}, {2.1, "0f 1f 2f "}, {4.1, ""},
                 {4.7, "5a 6a 7a "},          {5.7, ""},          {6.3, "0f 1f 2f "}};
    double now = 0;
    for (const auto& [at, told] : cases) {
        // The times in the table count from playReelEffect(), so only the difference from the last
        // check is added.
        engine.advance(at - now);
        now = at;
        EXPECT_EQ(shown(), told) << at;
    }
    machine->dispatch(SlotEvent::SPIN, 400);
    EXPECT_EQ(shown(), "");
    // Long enough for more than one full turn, so a timer that outlived the spin would bring a win
    // back.
    engine.advance(10);
    EXPECT_EQ(shown(), "");
}

TEST_F(RoomMachineTest, AColumnOfWildsIsShownAsOnePicture) {
    open();
    // W fills the second column and so crosses all three rows, yet one picture has to serve them
    // all.
    machine->setResult(result("AWA.. AWA.. BWB.."));
    Sprite* layer = machine->reelsEffect()->root();
    machine->playReelEffect();
    engine.advance(30);
    auto wilds = [&] {
        // Counts only the clips, since the layer may hold children of other kinds.
        return std::ranges::count_if(
            layer->children(), [](const auto& child) { return dynamic_cast<Clip*>(child.get()) != nullptr; });
    };
    EXPECT_EQ(wilds(), 1) << "however often the wins are shown";
    machine->dispatch(SlotEvent::SPIN, 400);
    EXPECT_EQ(wilds(), 0);
}

/// The beam visits three symbols. It waits while another effect plays.
TEST_F(RoomMachineTest, TheBeamAddsUpPrizes) {
    auto beam = make<Sprite>();
    beam->add<Clip>(std::vector<Ref<Texture>>(12), 12);
    auto text = make<TextField>(100.f, 20.f);
    bool isComplete = false;
    SymbolAddScoreEffect::Setup setup{
        .initScore = 5000, .effectObject = beam, .scoreText = text, .totalPoint = {10, 10}};
    // The prizes are added to the initial 5000 one by one: 6000, then 8500, then 8510.
    for (double score : {1000., 2500., 10.})
        setup.scoreDataList.push_back(make<SymbolPointAndScoreData>(Point{110, 10}, score));
    setup.onComplete = [&] { isComplete = true; };
    auto effect = make<SymbolAddScoreEffect>(std::move(setup));
    effect->listen(SymbolAddScoreEffect::PLAY_EFFECT, [&](Event& event) {
        // Pauses from inside the event that announces the second prize. That prize must then wait,
        // so the text still shows 6000 five seconds later.
        if (event.data().handle<SymbolPointAndScoreData>()->score == 2500) effect->setPause(true);
    });
    effect->play();
    EXPECT_EQ(text->text(), "$6,000");
    EXPECT_NEAR(beam->rotation(), -0.02, 0.001);
    engine.advance(5);
    EXPECT_EQ(text->text(), "$6,000");
    effect->setPause(false);
    // The postponed 2500 is added as soon as the pause ends. Only the beginning is compared, which
    // 8,500 and 8,510 have in common.
    EXPECT_EQ(text->text().substr(0, 4), "$8,5");
    engine.advance(2.5);
    EXPECT_EQ(text->text(), "$8,510");
    EXPECT_TRUE(isComplete);
    // The effect lets go of the beam when it is done. The local reference keeps the beam alive for
    // the second effect.
    EXPECT_FALSE(effect->effectObject());

    // Has no prizes, so onComplete must run within play(). It sets the flag back to false, which
    // is how the call is noticed without any time passing.
    auto none = make<SymbolAddScoreEffect>(
        SymbolAddScoreEffect::Setup{.effectObject = beam, .onComplete = [&] { isComplete = false; }});
    none->play();
    EXPECT_FALSE(isComplete) << "nothing to add is added at once";
}

}
