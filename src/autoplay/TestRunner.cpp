/*
 * Turns the arguments into queues of test cases and cleans up when they end. The outer queue signs
 * in, then runs a whole TestRunner as its second entry, and quits the game at the end. The inner
 * queue leaves an open machine and handles the first windows before it plays single machines or
 * halls, which share one SlotTest. Running out of coins empties the inner queue through the event
 * bus, and its complete() then neither loops nor shows the message.
 */
#include "autoplay/TestRunner.h"

#include "Application.h"
#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "autoplay/TestSlot.h"
#include "autoplay/TestSteps.h"
#include "base/Loose.h"
#include "events/SlotEvent.h"
#include "orvo/engine/debug/Profiler.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {

constexpr const char* HALLS[] = {"classic", "online", "quest", "vip"};

void setStageTouchable(bool value) { Qel::application().engine.stage().setTouchable(value); }

/// Reads "229,231" or a single number as a list; anything else is an empty list.
std::vector<int> ids(const Value& selection) {
    std::vector<int> found;
    std::string text = toText(selection);
    // The end of the text counts as a comma: "229,231" has pieces at 0 and 4, then `at` becomes 8,
    // past the size of 7, and the loop ends.
    for (size_t at = 0; at <= text.size();) {
        size_t comma = std::min(text.find(',', at), text.size());
        if (int id = toInt32(Value(text.substr(at, comma - at))); id > 0) found.push_back(id);
        at = comma + 1;
    }
    return found;
}

}

TestRunner::TestRunner(Value args) : _args(std::move(args)) {
    if (!truthy(_args["autoTest"])) return;
    setStageTouchable(false);
    setup();
}

void TestRunner::setup() {
    addTest(make<TestExitSlot>());
    addTest(make<TestDailyBonus>());
    SlotTest how;
    how.mode = toInt32(_args["autoTest"]);
    if (int count = toInt32(_args["spinCount"])) how.spinCount = count;
    if (_args.has("bet")) how.bet = toNumber(_args["bet"]);
    std::set<int> excluded;
    for (const Value& id : _args["excludeSlotId"].items()) excluded.insert(toInt32(id));

    const Value& selection = _args["slotId"];
    auto chosen = ids(selection);
    bool isHall = std::ranges::find(HALLS, selection.text()) != std::end(HALLS);
    for (int id : chosen) {
        // a machine that is the only one in "slotId" is played even if "excludeSlotId" names it
        if (chosen.size() == 1 || !excluded.contains(id)) addTest(make<TestSlot>(id, -1, how));
    }
    for (const char* hall : HALLS) {
        // A hall name queues that hall alone. With neither ids nor a hall name, each hall is
        // queued.
        if (isHall ? selection.text() == hall : chosen.empty()) addTest(make<TestSlots>(hall, excluded, how));
    }

    if (_args.has("mute")) {
        Qel::soundManager().setBackgroundMute(true);
        Qel::soundManager().setEffectMute(true);
    }
    _loop = _args.has("loop");
    Qel::eventBus().on(SlotEvent::MONEY_NOT_ENOUGH, this, &TestRunner::bus_onMoneyNotEnough);
}

void TestRunner::complete() {
    if (_loop && !_testArray.empty()) {
        _index = 0;
        removeTests();
        setup();
        return nextTest();
    }
    // Keeps this object alive to the end of the method, because completing can make its owner drop
    // it while members are still read below.
    Ref<TestRunner> self(this);
    Qel::eventBus().off(SlotEvent::MONEY_NOT_ENOUGH, this, &TestRunner::bus_onMoneyNotEnough);
    TestQueue::complete();
    if (!_testArray.empty()) {
        removeTests();
        Qel::showMessage("All Tests are completed!!");
    }
    setStageTouchable(true);
    Profiler::report();
}

// --- the outer driver

AndroidTestRunner::AndroidTestRunner(const Value& args) {
    // Set before the early return, because complete() calls it even if no test was queued.
    exit = [] { Qel::externalAPI().exitApp(); };
    if (!truthy(args["autoTest"])) return;
    addTest(make<TestLogin>(args));
    addTest(make<TestRunner>(args));
}

void AndroidTestRunner::test(std::function<void()> onComplete) {
    setStageTouchable(false);
    TestQueue::test(std::move(onComplete));
}

void AndroidTestRunner::complete() {
    Ref<AndroidTestRunner> self(this);
    TestQueue::complete();
    setStageTouchable(true);
    exit();
}

}
