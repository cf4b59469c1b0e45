/*
 * Checks scripts, which are coroutines that wait for time, tweens, events or frames, and the
 * scheduler and scope that drive them. Tests move the clock by hand in frames of 1/60 second and
 * read a log to which each step adds a character or word, so the string shows what ran and in
 * which order. A script is started by scope.run() and goes on only when the clock is advanced or
 * an awaited event is sent.
 */
#include "base/Log.h"
#include "base/Scope.h"

namespace dunmire {

namespace {

// The scheduler finds the properties "x" and "currentFrame" through type(). One is a double and
// the other an int, so both kinds of tween can be tested.
struct Ball : EventDispatcher {
    double x = 0;
    int frame = 0;
    double place() const { return x; }
    void setPlace(double value) { x = value; }
    int currentFrame() const { return frame; }
    void setFrame(int value) { frame = value; }
    const Class& type() const override {
        static const Class type = Class("Ball", nullptr)
                                      .property<&Ball::place, &Ball::setPlace>("x")
                                      .property<&Ball::currentFrame, &Ball::setFrame>("currentFrame");
        return type;
    }
};

}

class Scripts : public testing::Test {
protected:
    Scheduler scheduler;
    std::string log;
    Ref<Ball> ball = make<Ball>();
    // Declared after the scheduler it uses, so that it is destroyed first.
    Scope scope{scheduler};

    void frames(int count) {
        for (int i = 0; i < count; ++i) scheduler.advance(1.0 / 60);
    }

    Script roll(double to) {
        co_await tween(ball, {{"x", to}}, {.seconds = 0.5});
        log += 'r';
    }
    Script show() {
        log += 'a';
        co_await seconds(1);
        log += 'b';
        co_await roll(10);
        log += 'c';
        Value data = co_await event(*ball, "kick");
        log += data.text();
        // Its destructor shows that ending a script early still cleans up its local objects.
        struct Last {
            std::string& log;
            ~Last() { log += '!'; }
        } last{log};
        co_await seconds(100);
        log += "never";
    }
};

TEST_F(Scripts, RunStepByStepAndEndWithTheirScope) {
    scope.run(show());
    EXPECT_EQ(log, "a");
    // 59 frames are just short of the one second; two more pass it. The 15 frames after that are
    // half of the roll's 0.5 seconds, hence x near 5.
    frames(59);
    EXPECT_EQ(log, "a");
    frames(2);
    EXPECT_EQ(log, "ab");
    frames(15);
    EXPECT_NEAR(ball->x, 5, 0.5);
    frames(20);
    EXPECT_EQ(log, "abrc");
    ball->dispatch("kick", "goal");
    EXPECT_EQ(log, "abrcgoal");
    scope.end();
    EXPECT_EQ(log, "abrcgoal!");
    frames(6001);
    EXPECT_EQ(scheduler.size(), 0u);
}

TEST_F(Scripts, ContinueAfterTheirTweenIsRemoved) {
    scope.run(roll(10));
    frames(3);
    // A removed tween must wake the script that waits for it; otherwise the script would hang
    // forever. Here "r" appears long before the 30 frames of the roll are over. Destroying the
    // ball below has the same effect.
    scheduler.removeTweens(ball.get());
    frames(2);
    EXPECT_EQ(log, "r");
    scope.run(roll(10));
    frames(3);
    ball = nullptr;
    frames(2);
    EXPECT_EQ(log, "rr");
}

TEST_F(Scripts, CanEndTheirOwnScope) {
    struct Screen : Object {
        Scope shown;
        std::string& log;
        Screen(Scheduler& scheduler, std::string& log) : shown(scheduler), log(log) {}
        // The script's frame belongs to a scope inside the very object that it releases, so the
        // scope is destroyed while its script is running.
        Script play(Ref<Screen>* holder) {
            co_await nextFrame();
            *holder = nullptr; // closes and releases the screen that runs this script
            co_await nextFrame();
            ADD_FAILURE() << "the script must have ended with its screen";
        }
    };
    auto screen = make<Screen>(scheduler, log);
    screen->shown.run(screen->play(&screen));
    frames(5);
    EXPECT_FALSE(screen);
}

TEST_F(Scripts, AnExceptionEndsOnlyTheScript) {
    struct Broken {
        static Script play() {
            co_await nextFrame();
            throw std::runtime_error("no such symbol");
        }
    };
    std::string logged;
    auto sink = setLogSink([&](std::string_view, std::string_view text) { logged = text; });
    scope.run(Broken::play());
    scope.run(roll(1));
    frames(40);
    // The sink writes to a local string, so the former one must be back before the test returns.
    setLogSink(sink);
    EXPECT_EQ(logged, "script ended by an exception: no such symbol");
    EXPECT_EQ(log, "r");
    EXPECT_TRUE(scope.empty());
}

TEST_F(Scripts, ClockEntriesRunInTheOrderTheyWereAdded) {
    scheduler.after(0.1, [&] {
        log += '1';
        scheduler.after(0, [&] { log += '3'; });
    });
    scheduler.every(0.01, [&] { log += '.'; }, 10); // shorter than a frame: called several times in a frame
    scheduler.after(0.1, [&] { log += '2'; });
    frames(6);
    // Five frames make 83 ms, which gives eight dots. The sixth reaches 100 ms and calls the
    // entries in the order they were added: "1", the last two of the ten dots, "2". The entry
    // added by "1" waits for the next frame, despite its delay of 0.
    EXPECT_EQ(log, "........1..2");
    frames(1);
    EXPECT_EQ(log, "........1..23");
}

TEST_F(Scripts, ReversedTweensOfIntegersAreCutTowardZero) {
    scheduler.tween(ball.get(), {{"currentFrame", 5}, {"unknown", 1}},
                    {.seconds = 1, .repeat = 2, .reverse = true});
    // 57 of 60 frames bring the value to 4.75, stored as 4. The second run goes back to 0. The
    // property "unknown" does no harm.
    frames(57);
    EXPECT_EQ(ball->frame, 4) << "cut toward zero, not rounded";
    frames(3);
    EXPECT_EQ(ball->frame, 5);
    frames(60);
    EXPECT_EQ(ball->frame, 0);
    EXPECT_EQ(scheduler.size(), 0u);
}

}
