/*
 * Checks in which order an event dispatcher calls its listeners and what happens when they change
 * or destroy things during a dispatch. Each Hearer writes its name into a shared log and then runs
 * "also", through which a test interferes in the middle of a dispatch. spin() clears the log,
 * sends one event and returns the names as one string.
 */
#include "base/Event.h"

namespace dunmire {

namespace {

struct Hearer : EventDispatcher {
    std::vector<std::string>* log = nullptr;
    std::string name;
    EventDispatcher* bus = nullptr;
    std::function<void()> also;

    Hearer(std::vector<std::string>& log, std::string name) : log(&log), name(std::move(name)) {}
    void bus_onSpin() {
        log->push_back(name);
        if (also) also();
    }
};

}

class Events : public testing::Test {
protected:
    std::vector<std::string> log;
    EventDispatcher bus;
    Ref<Hearer> a = make<Hearer>(log, "a"), b = make<Hearer>(log, "b"), c = make<Hearer>(log, "c");

    std::string spin() {
        log.clear();
        bus.dispatch("spin");
        std::string heard;
        for (const auto& name : log) heard += name;
        return heard;
    }
};

TEST_F(Events, ListenersAreCalledOnceAndInOrder) {
    // The second request for b changes nothing: b is heard once and keeps its first place. Only
    // removing and adding it again moves it behind a.
    for (auto& hearer : {b, a, b}) bus.on("spin", hearer.get(), &Hearer::bus_onSpin);
    EXPECT_EQ(spin(), "ba");
    bus.off("spin", b.get(), &Hearer::bus_onSpin);
    bus.on("spin", b.get(), &Hearer::bus_onSpin);
    EXPECT_EQ(spin(), "ab");
    a = nullptr;
    EXPECT_EQ(spin(), "b") << "a listener is removed with its owner";
}

TEST_F(Events, ListenersAddedDuringADispatchWaitForTheNext) {
    for (auto& hearer : {a, b}) bus.on("spin", hearer.get(), &Hearer::bus_onSpin);
    a->also = [&] {
        bus.off("spin", b.get(), &Hearer::bus_onSpin);
        bus.on("spin", c.get(), &Hearer::bus_onSpin);
    };
    EXPECT_EQ(spin(), "a") << "a removed listener gets no event, an added one gets the next";
    EXPECT_EQ(spin(), "ac");
}

TEST_F(Events, AListenerCanDestroyItsOwner) {
    bus.on("spin", a.get(), &Hearer::bus_onSpin);
    bus.on("spin", b.get(), &Hearer::bus_onSpin);
    // Both owners die while a's listener runs, so b must be skipped although it was registered
    // when the dispatch began.
    a->also = [&] {
        a = nullptr;
        b = nullptr;
    };
    EXPECT_EQ(spin(), "a");
}

TEST_F(Events, AListenerCanDestroyTheDispatcher) {
    auto short_lived = make<EventDispatcher>();
    short_lived->on("spin", a.get(), &Hearer::bus_onSpin);
    short_lived->on("spin", b.get(), &Hearer::bus_onSpin);
    // Drops the last reference to the dispatcher while it is dispatching. Unlike a destroyed
    // listener, b still lives and must get the event.
    a->also = [&] { short_lived = nullptr; };
    short_lived->dispatch("spin");
    EXPECT_EQ(log, (std::vector<std::string>{"a", "b"}));
}

}
