/*
 * Checks the services behind the game's screens: texts, back key, clicks, shared links, console,
 * local files, sounds and gifts. One fixture pushes input into the window and turns the engine
 * itself. The other starts a client against a scripted casino and holds it at an early step, so
 * that each test can set the replies it needs. There, time passes in client.wait(), and
 * casino.took() returns the requests noted since it was last called.
 */
#include "CustomResourceLoaders.h"
#include "SNSData.h"
#include "UtilityProcess.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/SNSId.h"
#include "net/SlotConnection.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/sound/BaseSound.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "tests/rules/TestMachine.h"
#include "tests/support/Casino.h"
#include "views/scene/SceneRoot.h"

using namespace dunmire;

namespace {

struct ApplicationTest : Game {
    /// A square that can be touched, at the given x.
    DisplayObject& square(float x) {
        // It covers x to x + 50 and lies above the squares added before it, so a tap at x + 10
        // meets the newest one there.
        auto& quad = Qel::uiManager()->topLayer().add<Quad>(50, 50);
        quad.setX(x);
        return quad;
    }
    void touch(Input::Kind kind, float x, float y) {
        platform.window->push({.kind = kind, .x = x, .y = y});
        // The pushed input is handled in a turn of the engine. Each event gets its own, so a press
        // and its release don't fall into the same one.
        engine.turn(0.01);
    }
    void tap(float x, float y) {
        touch(Input::Kind::down, x, y);
        touch(Input::Kind::up, x, y);
    }
};

/// A client that starts; its server answers as the test has set.
struct Online : testing::Test {
    // Declared in this order because the client uses the other two: it is created last and
    // destroyed first.
    Casino casino;
    Handset handset;
    Client client{casino, handset};

    void SetUp() override {
        casino.reply(2, "0", 1); // refuse the user data, so that the client stays at this step
        ASSERT_TRUE(client.until([] { return Qel::hasContextManager(); }));
        // The refusal raises an alert, which has to be answered before a test can expect alerts of
        // its own.
        client.alert();
        client.press(0);
        // Drops the requests of the start, so that a test sees its own ones only.
        casino.took();
    }
};

}

TEST_F(ApplicationTest, TextsComeFromTheTable) {
    // In the raw string, \\n is JSON for a backslash and an n, not for a line break; getString()
    // makes the break of it. Entry 3 has no text and must give an empty string.
    put("string", R"({"1": {"text": "one\\ntwo\\nthree"}, "2": {"text": "{0} and {0} and {1}"}, "3": {}})");
    EXPECT_EQ(Qel::getString(1), "one\ntwo\nthree");
    EXPECT_EQ(Qel::getString(3), "");
    EXPECT_EQ(Qel::getStringAndCombine(2, {"A"}), "A and A and {1}");
    // A list is spread over the places. What has been put in isn't searched again, or the first
    // "{1}" would turn into 5.
    EXPECT_EQ(Qel::getStringAndCombine(2, {Value::list({"{1}", 5})}), "{1} and {1} and 5")
        << "a player may be named like a place";
    EXPECT_EQ(Qel::getStringAndCombine(3, {"A"}), "");
}

TEST_F(ApplicationTest, TheHighestLayerWithACallbackGetsTheBackKey) {
    std::string heard;
    auto press = [&] {
        platform.window->push({.kind = Input::Kind::back});
        engine.turn(0.01);
        // Returns what was heard and empties it, so each press is judged alone.
        return std::exchange(heard, "");
    };
    auto say = [&](const char* what) { return [&heard, what] { heard += what; }; };
    Qel::setBackButton(0, false, say("exit?"));
    EXPECT_EQ(press(), "exit?");
    Qel::setBackButton(2, false, say("close"));
    EXPECT_EQ(press(), "close");
    Qel::setBackButton(3);
    EXPECT_EQ(press(), "") << "an empty layer takes it too";
    // Removing layer 2 takes the empty layer 3 above it away as well; if that stayed, it would
    // still swallow the key.
    Qel::setBackButton(2, true);
    EXPECT_EQ(press(), "exit?");
    EXPECT_FALSE(platform.device->exiting());
}

TEST_F(ApplicationTest, NativeClicksReachCoveredObjects) {
    std::string heard;
    DisplayObject &left = square(0), &right = square(100);
    square(0); // covers the first square
    Qel::addNativeMouseEvent(&left, [&] { heard += "left "; });
    Qel::addNativeMouseEvent(&right, [&] { heard += "right "; });
    tap(10, 10);
    tap(110, 10);
    touch(Input::Kind::down, 300, 10); // the finger slides onto the square after the touch has begun
    touch(Input::Kind::up, 110, 10);
    Qel::removeNativeMouseEvent(&left);
    tap(10, 10);
    tap(110, 10);
    // The two taps on the right square are heard. The slide isn't, as its touch began elsewhere,
    // and the left square is silent after its removal.
    EXPECT_EQ(heard, "left right right ");

    put("ui_pop_common", R"({"window": {"_layer": 7, "_child": []}})");
    auto open = [&](PopUpManager& popups) {
        popups.push(make<PopUpCommand>("ui_pop_common", "window"));
        engine.advance(1);
        return popups.current()->root();
    };
    ASSERT_TRUE(open(Qel::systemPopupManager()));
    tap(110, 10);
    EXPECT_EQ(heard, "left right right ") << "a question has to be answered first";
    // The question has to be gone before the next part, since it keeps clicks from everything
    // behind it.
    Qel::systemPopupManager().current()->complete();

    Sprite* window = open(Qel::popupManager());
    tap(110, 10);
    EXPECT_EQ(heard, "left right right right ") << "beside the window";
    // Lies exactly over the right square, so the same tap now belongs to the window and must not
    // reach the square as well.
    window->add<Quad>(50, 50).setX(100);
    tap(110, 10);
    EXPECT_EQ(heard, "left right right right ") << "the window's own button was meant";
}

TEST_F(ApplicationTest, RisingTextsStayOnTheScreen) {
    struct Case {
        float start, end;
    };
    // From 61 the text rises by 60 and ends at 1. From 60 it would end at 0, so it moves down
    // instead, to 120 and further by its own height.
    for (const Case& test : {Case{61, 1}, {60, 120}}) {
        Qel::fadeOutMessageAt("+5", {480, test.start}, {.fontSize = 20});
        Sprite& layer = Qel::uiManager()->topLayer();
        // The message just created is the last child of the layer.
        DisplayObject* text = layer.child(layer.childCount() - 1);
        float height = test.end > test.start ? text->height() : 0;
        // At 0.75 seconds the movement is over but the text is still there; it is removed in the
        // 0.6 seconds that follow.
        engine.advance(0.75);
        EXPECT_FLOAT_EQ(text->y(), test.end + height);
        const size_t count = layer.childCount();
        engine.advance(0.6);
        EXPECT_EQ(layer.childCount(), count - 1);
    }
}

TEST_F(ApplicationTest, ASharedLinkContainsMachineAndGift) {
    TestMachine machine(R"({"name": "zombie"})");
    put("string",
        R"({"1": {"text": "{0} coins for you"}, "2": {"text": "{0}, {1}: {2}"}, "5105": {"text": "Crypt"}})");
    put("sns", R"({"102": {"id": 102, "title": 1, "description": 2, "reward": 2500},
                   "103": {"id": 103, "title": 1, "description": 2, "reward": 1},
                   "107": {"id": 107, "title": 1, "description": 2, "reward": 1}})");
    put("sns_picture", R"({"102": {"image": "big.png"}, "3105": {"image": "own.png"}})");
    Qel::userData().name = "Ann";
    Qel::userData().setUID("7");
    SNSData& share = Qel::snsData();
    share.setSNS(SNSId::BIG_WIN);
    EXPECT_EQ(share.getTitleString(), "$2,500 coins for you");
    // No machine is set yet, so its place in the text stays empty.
    EXPECT_EQ(share.getDescriptionString("9"), "Ann, : 9");
    EXPECT_EQ(share.picture(), "big.png");
    share.setSlot(machine.setting);
    EXPECT_EQ(share.getDescriptionString("9"), "Ann, Crypt: 9");
    // With a machine set, BONUS finds its picture under 3105. SCATTER has no such entry, so the
    // path is made from the machine's number, 105.
    share.setSNS(SNSId::BONUS);
    EXPECT_EQ(share.picture(), "own.png");
    share.setSNS(SNSId::SCATTER);
    EXPECT_EQ(share.picture(), "image/sns/scatter105.png");

    share.url = "https://app/";
    ExternalAPI& api = Qel::externalAPI();
    // An empty title and a missing description add no parameter. Below, title and description are
    // percent-encoded, ü as its two UTF-8 bytes C3 BC, while the gift is appended as it stands.
    EXPECT_EQ(api.getApplink("", "a b.png"), "https://app/?previewImage=a%20b.png&invite_id=7");
    EXPECT_EQ(api.getApplink("Hi & you", "x", "ü", "g=1"),
              "https://app/?previewImage=x&invite_id=7&title=Hi%20%26%20you&description=%C3%BC&share_gift=g=1");
}

TEST_F(ApplicationTest, TapsOnTheCornersOpenTheConsole) {
    // Corners are numbered 0 top left, 1 top right, 2 bottom left and 3 bottom right. The order
    // here is the one in which sequence() taps. It is set before the process that uses it is
    // created.
    app.settings.set("consoleTaps", Value::list({2, 0, 3, 1}));
    auto main = make<UtilityProcess>(app);
    const float right = engine.nativeStage().stageWidth() - 10,
                bottom = engine.nativeStage().stageHeight() - 10;
    auto sequence = [&](double pause) {
        for (Point corner : {Point{10, bottom}, {10, 10}, {right, bottom}, {right, 10}}) {
            tap(corner.x, corner.y);
            engine.advance(pause);
        }
    };
    sequence(3.1);
    EXPECT_FALSE(Console::visible()) << "too slow";
    tap(10, bottom);
    tap(480, 320); // a tap outside the corners changes nothing
    // The pause makes the first tap lapse, so that the sequence after it starts from the
    // beginning.
    engine.advance(3.1);
    sequence(0.5);
    EXPECT_TRUE(Console::visible());
    EXPECT_TRUE(Qel::contextManager().isMasked());
    Console::hide(); // as a test command does
    // Hiding the console by any way has to lift the mask too, or the game would stay blocked.
    EXPECT_FALSE(Qel::contextManager().isMasked());
}

TEST_F(ApplicationTest, WithoutASequenceNoTapOpensTheConsole) {
    auto main = make<UtilityProcess>(app);
    tap(10, 10);
    EXPECT_FALSE(Console::visible());
}

TEST_F(ApplicationTest, LocalFilesReplaceDownloads) {
    // Sets by hand the two fields that getFullPath() works with, so the path can be checked
    // without loading anything.
    struct Loader : CustomMp3ResourceLoader {
        std::string path(const std::string& address) {
            url = address;
            resourceManager = &ORVO::resourceManager();
            return getFullPath();
        }
    };
    const std::string package = platform.files->package();
    ASSERT_TRUE(platform.files->write(package + "/slots/online/farm/bg.mp3", "x"));
    ASSERT_TRUE(platform.files->write(package + "/secret", "x"));
    Loader loader;
    // The query "?v=2" is left out when the file is looked up.
    EXPECT_EQ(loader.path("slots/online/farm/bg.mp3?v=2"), Files::url(package + "/slots/online/farm/bg.mp3"));
    for (const char* address :
         {"slots/online/farm/other.mp3", "other/slots/online/farm/bg.mp3", "slots/online/farm/../../../secret"})
        EXPECT_EQ(loader.path(address), address);
}

TEST_F(Online, NamesAndPicturesAreRequestedOnce) {
    ExternalAPI& api = Qel::externalAPI();
    std::string shown;
    auto show = [&](const std::string& name) { shown += name + " "; };
    Ref<Object> owner = make<EventDispatcher>();
    casino.reply(52, R"({"id": "7", "name": "Ann"})");
    api.queryUserName("7", owner.get(), show);
    api.queryUserName("7", owner.get(), show);
    auto first = api.queryUserPicture("7"), second = api.queryUserPicture("7");
    client.wait(0.3);
    api.queryUserName("7", owner.get(), show);
    // Each call shows dots or a name at once. The first two share one request and both get its
    // answer; the third finds the name already known and shows no dots.
    EXPECT_EQ(shown, "... ... Ann Ann Ann ");
    EXPECT_EQ(casino.took(), "52 53 ");

    shown.clear();
    casino.reply(52, R"({"id": "8", "error": 1})");
    api.queryUserName("8", owner.get(), show);
    api.queryUserName("8", owner.get(), show);
    // The callbacks are tied to this object. Once it is gone, the answer that arrives later must
    // not call them.
    owner = nullptr;
    client.wait(0.3);
    EXPECT_EQ(shown, "... ... ") << "nobody is there to read it";
}

TEST_F(Online, AShareShowsItsButtonsEvenIfItsPreparationFails) {
    ORVO::resourceManager().setData("sns", *parseJson(R"({"102": {"id": 102}})"));
    ORVO::resourceManager().setData("sns_picture", *parseJson(R"({"102": {"image": "x"}})"));
    struct Case {
        const char* name;
        std::function<void()> prepare;
        // Work that the caller still has to report with finishPrepareJob() before the collect
        // button may appear.
        int extraJobs = 0;
    };
    // The last case cuts the connection, so those that need an answer come before it.
    for (const Case& test : {
             Case{"a token", [&] { casino.reply(23, "\"gift\""); }},
             {"refused", [&] { casino.reply(23, "null", 21001); }},
             {"its own work and more", [&] { casino.reply(23, "\"gift\""); }, 1},
             {"no reply", [&] { Qel::conn().disconnect(); }},
         }) {
        SCOPED_TRACE(test.name);
        test.prepare();
        auto share = make<Quad>(10, 10), collect = make<Quad>(10, 10);
        bool ended = false;
        Ref<IProcess> job = Qel::externalAPI().createSnsShare({.snsId = SNSId::BIG_WIN,
                                                               .shareButton = share.get(),
                                                               .collectButton = collect.get(),
                                                               .onComplete = [&] { ended = true; },
                                                               .extraJobs = test.extraJobs});
        EXPECT_FALSE(collect->visible());
        // Long enough for the case without a reply to give up waiting by itself.
        client.wait(11);
        EXPECT_EQ(collect->visible(), test.extraJobs == 0);
        // The share's own work is done by now; this last report is what brings the button.
        if (test.extraJobs) job->finishPrepareJob();
        client.wait(1);
        EXPECT_TRUE(collect->visible());
        EXPECT_FLOAT_EQ(collect->alpha(), 1);
        collect->dispatch(SceneEvent::TRIGGERED);
        EXPECT_TRUE(ended);
    }
    auto button = make<Quad>(10, 10);
    // Only a weak reference is kept, so the job lives as long as the scheduler needs it. purge()
    // has to let go of the last strong one.
    const WeakRef<IProcess> job(Qel::externalAPI().createSnsShare(
        {.snsId = SNSId::BIG_WIN, .shareButton = button.get(), .collectButton = button.get()}));
    client.wait(1);
    EXPECT_TRUE(job);
    Qel::scheduler().purge();
    EXPECT_FALSE(job) << "who quits the game meanwhile leaves nothing behind";
}

TEST_F(Online, ASoundReplacesTheLastOneOfItsTrack) {
    const std::string quiet(8000, '\0');
    // The name ends in mp3, but the content is a WAV: 8000 bytes at 2 bytes a sample and 8000
    // samples a second last 0.5 seconds. The times below depend on that.
    casino.files["a.mp3"] = std::string("RIFF\x64\x1f\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0"
                                        "\2\0\x10\0data\x40\x1f\0\0",
                                        44) +
                            quiet;
    ORVO::resourceManager().setData(
        "sound", *parseJson(R"({"song": {"track": "bg", "path": "a.mp3", "loop": true, "volume": 0.5},
        "tune": {"track": "bg", "path": "a.mp3", "loop": true},
        "bell": {"track": "bell", "path": "a.mp3"}, "late": {"track": "late", "path": "a.mp3"},
        "click": {"track": "button", "path": "b.mp3"}, "zap": {"track": "button", "path": "c.mp3"}})"));
    SoundManager& sounds = Qel::soundManager();
    EXPECT_FALSE(sounds.play("unknown"));
    // "click" and "zap" share the track "button", so the second ends the first, whereas the song
    // on "bg" goes on.
    Ref<BaseSound> song = sounds.play("song"), click = sounds.play("click"), zap = sounds.play("zap");
    EXPECT_FALSE(click->isPlaying()) << "one sound on a track";
    // The song's own 0.5 is multiplied by 0.8.
    EXPECT_DOUBLE_EQ(song->volume(), 0.4);
    client.wait(0.2);

    sounds.pause("song");
    client.wait(0.6);
    EXPECT_TRUE(song->isPlaying());
    // After 0.6 seconds the fade-out is under way but not finished. Playing the song again must
    // cancel it, or the song would fall silent later.
    EXPECT_LT(song->volume(), 0.3);
    sounds.play("song"); // before the fade-out has ended
    client.wait(2);
    EXPECT_TRUE(song->isPlaying());
    EXPECT_DOUBLE_EQ(song->volume(), 0.4);

    // into the background, twice
    Ref<BaseSound> bell = sounds.play("bell");
    // The bell has sounded for 0.3 of its 0.5 seconds. The background must not use up the rest:
    // 0.1 after the return it still plays, and another 0.3 later it has ended.
    client.wait(0.3);
    sounds.pause("song", false); // as during a celebration
    sounds.pauseAll();
    // The second call finds nothing playing and must not overwrite what the first one noted for
    // the return.
    sounds.pauseAll();
    // Requested in the background: the looped tune waits and starts at the return, the short sound
    // is dropped.
    Ref<BaseSound> late = sounds.play("late"), next = sounds.play("tune");
    client.wait(2);
    EXPECT_TRUE(bell->isPlaying()) << "it stands still";
    sounds.resumeAll();
    client.wait(0.1);
    EXPECT_TRUE(bell->isPlaying());
    EXPECT_TRUE(next->isPlaying());
    EXPECT_FALSE(song->isPlaying()) << "only what has sounded comes back";
    EXPECT_FALSE(late->isPlaying()) << "a short sound comes too late";
    client.wait(0.3);
    EXPECT_FALSE(bell->isPlaying());
    sounds.stop("tune");

    // A request for the first name now plays the second. With a second name that the table doesn't
    // know, the first is played itself.
    sounds.prefer("click", "zap");
    EXPECT_EQ(sounds.play("click"), zap);
    sounds.prefer("click", "unknown");
    EXPECT_EQ(sounds.play("click"), click);
    // A muted effect is lost and doesn't start when sound returns. Music differs, as the next part
    // shows: it is remembered and starts then.
    sounds.setEffectMute(true);
    sounds.play("zap");
    sounds.setEffectMute(false);
    EXPECT_FALSE(zap->isPlaying()) << "not even later";

    // music that a screen has requested while muted
    sounds.setBackgroundMute(true);
    Ref<BaseSound> tune = sounds.play("tune");
    EXPECT_FALSE(tune->isPlaying());
    sounds.setBackgroundMute(false);
    EXPECT_TRUE(tune->isPlaying());
    EXPECT_FALSE(song->isPlaying());
    sounds.setBackgroundMute(true);
    // Going into the background and back while muted must not lose the music that is waiting.
    sounds.pauseAll();
    sounds.resumeAll();
    sounds.setBackgroundMute(false);
    EXPECT_TRUE(tune->isPlaying()) << "put away meanwhile";
    sounds.setBackgroundMute(true);
    // Stopped while muted, so the wish is forgotten and lifting the mute starts nothing.
    sounds.stop("tune");
    sounds.setBackgroundMute(false);
    EXPECT_FALSE(tune->isPlaying());
}

TEST_F(Online, AGiftIsRedeemedOnce) {
    ORVO::resourceManager().setData("string", *parseJson(R"({"101": {"text": "You have won {0}"}})"));
    struct Case {
        const char* reply;
        int error;
        double coins;
        const char* message;
    };
    // A gift of 0 coins and a refused gift show no message, but in both cases the welcome has to
    // go on.
    for (const Case& test :
         {Case{"1500", 0, 1500, "You have won 1,500"}, {"0", 0, 0, ""}, {"null", 22099, 0, ""}}) {
        casino.reply(22, test.reply, test.error);
        Qel::snsData().shareGift = {"abc"};
        Qel::userData().coin = 0;
        int goneOn = 0;
        Qel::sceneRoot()->showShareGift([&] { ++goneOn; });
        // The gift is taken out of the shared data at once, not when the answer comes, so a second
        // call can't send it again.
        EXPECT_TRUE(Qel::snsData().shareGift.empty());
        if (*test.message) {
            EXPECT_EQ(client.alert(), test.message);
            client.press(0);
        }
        // After an error the welcome goes on later than after an answer, hence the longer wait.
        client.wait(test.error ? 11 : 1);
        EXPECT_EQ(goneOn, 1) << "whatever the server says, the welcome goes on";
        EXPECT_EQ(Qel::userData().coin, test.coins);
    }

    // two requests at once; the answers arrive after the welcome has ended
    casino.reply(22, "5");
    casino.latency = 660;
    int goneOn = 0;
    for (const char* gift : {"one", "two"}) {
        Qel::snsData().shareGift = {gift};
        Qel::sceneRoot()->showShareGift([&] { ++goneOn; });
    }
    // Both welcomes have given up waiting by now. The late answers still bring 5 coins each, 10 in
    // all, but must not call the callbacks again, so the count stays at 2.
    client.wait(10.7);
    EXPECT_EQ(goneOn, 2);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(client.alert(), "You have won 5");
        client.press(0);
    }
    client.wait(1);
    EXPECT_EQ(goneOn, 2);
    EXPECT_EQ(Qel::userData().coin, 10);

    // the welcome comes to a gift that was redeemed when a notification arrived
    casino.took();
    // No gift is left from the calls above, so this goes straight on without a request.
    Qel::sceneRoot()->showShareGift([&] { ++goneOn; });
    client.wait(1);
    EXPECT_EQ(goneOn, 3);
    EXPECT_EQ(casino.took(), "") << "the server would call the gift expired";
}
