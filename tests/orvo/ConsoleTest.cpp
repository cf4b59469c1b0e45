/*
 * Drives the developer console the way a user would, by pushing window events, and checks the
 * logged lines, the commands that ran and the text left in the input field. The fixture shows the
 * panel and focuses its field, and its helpers turn the main loop after they push events so that
 * the effects can be seen at once. log() hands over the lines gathered since its last call, so a
 * bare call of it throws away what the preparation logged. The last tests use the same log to
 * check the profiler's report and a queue of steps that finish now, later or not at all.
 */
#include "orvo/engine/debug/Console.h"
#include "orvo/autoplay/TestQueue.h"
#include "orvo/engine/debug/Profiler.h"
#include "tests/orvo/RuntimeTest.h"

using namespace dunmire;

namespace {

// "early" is registered before the base fixture creates the runtime, and a later test expects a
// button for it. A command must therefore survive until the panel exists.
class ConsoleTest : public RuntimeTest {
protected:
    void SetUp() override {
        Console::registerCommand("early", [] {}); // services are made before the panel
        RuntimeTest::SetUp();
        Console::show();
        // Text events carry no target, so without the focus the typed lines would not reach this
        // field.
        input().setFocused(true);
        // Drops the lines of the start, so that a test begins with an empty log.
        log();
    }
    ConsoleInput& input() { return runtime.console->panel().inputText(); }
    // Sends the key down and up as a pair, then runs one turn, so the caller may check the result
    // directly afterwards.
    void press(int key) {
        platform.window->push({.kind = Input::Kind::keyDown, .key = key});
        platform.window->push({.kind = Input::Kind::keyUp, .key = key});
        turn();
    }
    // The whole line arrives as one text event, and key 13 (Enter) submits it. Both are queued
    // before the same turn, so the text must be handled first.
    void type(const std::string& line) {
        platform.window->push({.kind = Input::Kind::text, .text = line});
        press(13);
    }
};

using Lines = std::vector<std::string>;

}

TEST_F(ConsoleTest, RunsTypedCommands) {
    std::string heard;
    Console::registerCommand(
        "showBuy", {2, [&](const Value& args) { heard += args[0].text() + "|" + args[1].text() + ";"; }});
    Console::registerCommand("fail", [] { throw std::runtime_error("went wrong"); });
    log();
    // Arguments are split at each single space. "a  b" gives "a", "" and "b", which is 3 and not
    // 2, while the space at the end of "/showbuy a " yields an empty second argument and is
    // accepted. Names match in any case. The token is masked in the log, yet the command itself
    // receives it in full.
    const struct {
        const char* typed;
        Lines lines;
    } cases[] = {
        {"/SHOWbuy a  b", {"[Debug] /SHOWbuy a  b", "[Error] 3 arguments, expected 2"}},
        {"/showbuy a ", {"[Debug] /showbuy a ", "[Info] call command = showbuy , args = a,"}},
        {"/", {"[Debug] /", "[Error]  is unregistered "}},
        {"hello", {"[Debug] hello"}},
        {"/fail", {"[Debug] /fail", "[Error] went wrong"}},
        {R"(/showbuy 1 {"token":"secret"})",
         {R"([Debug] /showbuy 1 {"token":***})", R"([Info] call command = showbuy , args = 1,{"token":***})"}},
    };
    for (const auto& [typed, lines] : cases) {
        type(typed);
        EXPECT_EQ(log(), lines);
        // The field is emptied after failed and unknown commands too.
        EXPECT_EQ(input().text(), "");
    }
    EXPECT_EQ(heard, R"(a|;1|{"token":"secret"};)");

    // an unknown command is not added to the history
    Lines history;
    // 38 is the up arrow and 40 the down arrow. Six presses up are more than the history holds, so
    // the last of them stay on the oldest line, and six down lead past the newest one to an empty
    // field.
    for (int key : {38, 38, 38, 38, 38, 38, 40, 40, 40, 40, 40, 40}) {
        press(key);
        history.push_back(input().text());
    }
    EXPECT_EQ(history[0], R"(/showbuy 1 {"token":"secret"})");
    EXPECT_EQ(history[1], "/fail");
    EXPECT_EQ(history[5], "/SHOWbuy a  b") << "the history stays at its first line";
    EXPECT_EQ(history[11], "");
}

TEST_F(ConsoleTest, OnlyTheLatestRegistrationRemovesACommand) {
    std::string heard;
    const auto first = Console::registerCommand("Open", [&] { heard += "1"; });
    // Both spellings fold to "open", so this replaces the first handler, and just one registration
    // is logged.
    const auto second = Console::registerCommand("oPEN", [&] { heard += "2"; });
    EXPECT_EQ(log(), Lines{"[Info] register command : open"});
    // The value returned by registerCommand tells registrations apart. An owner that was replaced
    // can still clean up with its old value without removing the handler of its successor.
    Console::unregisterCommand("open", first);
    Console::callCommand("OPEN");
    EXPECT_EQ(heard, "2");
    Console::unregisterCommand("open", second);
    EXPECT_FALSE(Console::hasCommand("open"));
    EXPECT_FALSE(runtime.console->panel().searchButton("open"));
}

TEST_F(ConsoleTest, ButtonsRunCommandsOrAskForArguments) {
    int clicks = 0;
    Console::registerCommand("go", [&] { ++clicks; });
    // A command that needs arguments can't run from a tap. Its button writes a template with one
    // numbered placeholder per argument into the field instead.
    Console::registerCommand("two", {2, [](const Value&) {}});
    log();
    UIConsole& panel = runtime.console->panel();
    EXPECT_TRUE(panel.searchButton("early"));
    ASSERT_TRUE(engine.nativeStage().tap(*panel.searchButton("go")));
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(log(), Lines{"[Info] click command button = go"});
    ASSERT_TRUE(engine.nativeStage().tap(*panel.searchButton("two")));
    EXPECT_EQ(input().text(), "/two {1} {2}");
    // No Enter follows, so the command doesn't run and the field keeps the text for the check.
    platform.window->push({.kind = Input::Kind::text, .text = "7 8"});
    turn();
    EXPECT_EQ(input().text(), "/two 7 8") << "typing replaces the selected placeholders";
}

TEST_F(ConsoleTest, ScrollsToNewLinesOnlyIfAtTheEnd) {
    // Enough lines to exceed the visible part, otherwise scrolling up would leave the view at its
    // end.
    for (int i = 0; i < 200; ++i) Console::println("line " + std::to_string(i), "own");
    turn();
    ConsoleLog& lines = runtime.console->panel().log();
    EXPECT_EQ(lines.lines().back().color, 0u);
    EXPECT_TRUE(lines.atEnd());
    Console::callCommand("scrollUp");
    turn();
    // Printed while the view is scrolled away from the end. It must stay where the reader put it.
    Console::println("new");
    turn();
    EXPECT_FALSE(lines.atEnd());
    Console::callCommand("SCROLLDOWN");
    turn();
    EXPECT_TRUE(lines.atEnd());
}

TEST_F(ConsoleTest, KeepsTheLatestLines) {
    // Runs once more than the limit because of <=, so line "0" has to go even before the damaged
    // packet is added.
    for (size_t i = 0; i <= ConsoleLog::MOST_LINES; ++i) Console::println(std::to_string(i));
    // a damaged packet without the beginning of any UTF-8 character
    Console::println(std::string(3000, '\x80'));
    const auto& lines = runtime.console->panel().log().lines();
    EXPECT_EQ(lines.size(), ConsoleLog::MOST_LINES);
    // The number follows the last space of the line, and stoi skips that space. A value above 0
    // shows that the lines were removed from the front.
    EXPECT_GT(std::stoi(lines.front().text.substr(lines.front().text.rfind(' '))), 0)
        << "the oldest lines must be removed";
}

TEST_F(ConsoleTest, ProfilerAddsUpNestedSections) {
    runtime.profiler->report();
    EXPECT_EQ(log(), Lines{"[Debug] no report"});
    ProfilerTree tree;
    // The first round of A lasts 40 (0 to 40), the second 50 (100 to 150). That gives total 90,
    // max 50, min 40 and average 45.
    for (double start : {0.0, 100.0}) {
        tree.enter("A", start);
        tree.enter("B", start + 10);
        // B is still open, so A can't be left yet. The failed call must not change the tree, as
        // the two correct exits below have to succeed.
        EXPECT_THROW(tree.exit("A", start), std::runtime_error);
        tree.exit("B", start + 15);
        tree.exit("A", start + 40 + start / 10);
    }
    tree.report();
    const Lines lines = log();
    ASSERT_EQ(lines.size(), 10u);
    // The outermost level is never entered itself: its count is 0 while its total is the 90 of A,
    // and 90 / 0 is printed as Infinity.
    EXPECT_EQ(lines[3], "[Debug] count = 0 , total = 90 , max = 0 , min = 0 , avg = Infinity");
    EXPECT_EQ(lines[5], "[Debug] count = 2 , total = 90 , max = 50 , min = 40 , avg = 45.000");
    EXPECT_EQ(lines[6], "[Debug] root/A/B/");
}

TEST_F(ConsoleTest, StepsOfATestQueueRunOneAfterAnother) {
    // Completes within the call, or 0.1 seconds later if it is named "slow", so the queue is
    // tested with both kinds. The base class gets the callback first, because complete() ends the
    // step through it.
    struct Step : TestCase {
        explicit Step(std::string name) : name(std::move(name)) {}
        void test(std::function<void()> onComplete) override {
            TestCase::test(std::move(onComplete));
            if (name == "slow")
                delayCall([this] { complete(); }, 0.1);
            else
                complete();
        }
        std::string profilerLabel() const override { return name; }
        std::string name;
    };
    auto queue = make<TestQueue>();
    for (const char* name : {"a", "slow", "b"}) queue->addTest(make<Step>(name));
    int completed = 0;
    queue->test([&] { ++completed; });
    EXPECT_EQ(log("Test").size(), 1u) << "steps start in a later turn of the main loop";
    engine.advance(1);
    EXPECT_EQ(completed, 1);
    // The line with "Object" belongs to the queue, which is a test case too and finishes after its
    // last step.
    EXPECT_EQ(log("Test"),
              (Lines{"[Test] Start Test Case: a", "[Test] Finish Test Case: a", "[Test] Start Test Case: slow",
                     "[Test] Finish Test Case: slow", "[Test] Start Test Case: b", "[Test] Finish Test Case: b",
                     "[Test] Finish Test Case: Object"}));
    queue->removeTests();
    queue->test([&] { ++completed; });
    EXPECT_EQ(completed, 2) << "an empty queue ends at once";

    // Starts like other steps but throws and never calls complete(), so the queue has to go on by
    // itself.
    struct Broken : Step {
        using Step::Step;
        void test(std::function<void()> onComplete) override {
            TestCase::test(std::move(onComplete));
            throw std::runtime_error("went wrong");
        }
    };
    auto late = make<Step>("late");
    queue->addTest(make<Broken>("broken"));
    queue->addTest(late);
    queue->test([&] { ++completed; });
    engine.advance(0.1);
    EXPECT_EQ(completed, 3) << "a failed step must not stop the queue";
    log();
    // Completes the step a second time, after the queue has ended. This must neither log nor
    // advance anything.
    late->complete();
    EXPECT_TRUE(log("Test").empty()) << "the step is not running any more";
}
