/*
 * Plays the client from start-up through sign-in and lobby into a machine against a scripted
 * server, and checks what the player sees, which commands and files were asked for, and what the
 * device remembers. The fixture loads the server with bundles, pictures and replies keyed by
 * command number; a test then alters replies, files or latency and constructs a client, whose
 * scope is one session. The server lives as long as the test, so changes made for one client still
 * hold for the next unless they are put back. Clients that share a handset share the stored
 * session, while a fresh handset begins at the login screen.
 */
#include "tests/support/Casino.h"

#include "ExternalAPI.h"
#include "LoginGame.h"
#include "app/AnalyticsEvent.h"
#include "bridges/purchase/InAppBillingService.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "resource/PreferencesSetting.h"
#include "scene/Text.h"
#include "tests/rules/TestMachine.h"
#include "views/scene/contexts/LoginContext.h"
#include "views/scene/popups/MessagePopUp.h"

using namespace dunmire;

namespace {

// Serves both as the server's answer to command 51 and as the offline player. The enterSlot of 0
// leads to the lobby; the test that starts inside a machine sets it to 105.
constexpr const char* PLAYER = R"({"name":"Guest","icon":"","coin":1000000,"exp":0,"level":0,"vp":0,"lucky":[],
 "items":{},"jp_symbols":{},"mail":"{}","mailto":"[]","weeklyQuest":{},"weeklyQuestTime":86400,"dailyQuest":{},
 "dailyQuestTime":3600,"bonus_time":60,"onsale":0,"trial":0,"activityId":0,"offer":-1,"deal":"","day_bonus":0,
 "day":0,"adreward":0,"enterSlot":0,"firstSlot":105,"retention":0})";

/// A machine that records its opening, and can be left.
struct RecordingMachine : Context {
    // Keeps its own copy of the arguments before the base class handles them, so the record shows
    // what was passed in.
    void open(const Value& args) override {
        opened = args.clone();
        Context::open(args);
    }
    // Static, so a test can read it without finding the context. It is shared by all tests in the
    // process, which is why the fixture empties it.
    static inline Value opened;
};

struct Start : testing::Test {
    Casino casino;
    Handset handset;

    Start() {
        // Needed only in this constructor, as the source of the tables that go into the preload
        // bundle.
        TestMachine machine(R"({"name": "zombie", "index": 1, "mode": 2, "type": 1,
             "bundle": "machines/zombie.bundle", "background": "zombie.jpg"})");
        machine.services.add(R"({"offline": {"1": {"uid": "1", "ssid": "offline", "token": "offline"},
                                             "108": {"online": {"105": {"type": 1, "jp": 0}}}}})");
        // The offline answers use the same command numbers as the server's replies below. The
        // player has to be added under 51 before the tables are bundled.
        Value offline = machine.services.tables["offline"];
        offline.set("51", *parseJson(PLAYER));
        casino.bundle("7.26.0/bundle/preload.bundle", "preload", machine.services.tables);
        casino.bundle("7.26.0/bundle/main.bundle", "main");
        casino.bundle("7.26.0/bundle/casino.bundle", "lobby");
        casino.bundle("7.26.0/bundle/slots/online_slots.bundle", "online");
        casino.bundle("7.26.0/machines/zombie.bundle", "");
        // One pixel per picture is enough for these tests, and the data is PNG under the .jpg
        // names too.
        for (const char* picture : {"image/loading.png", "image/lobby/load_lobbybg.jpg", "zombie.jpg"})
            casino.files[picture] = *encodePng({.width = 1, .height = 1, .pixels = {0, 0, 0, 255}});
        // The login reply carries the session: the tests look for its token in later envelopes and
        // for its uid in the next start's login.
        casino.reply(1, R"({"uid": "u1", "ssid": "s1", "token": "t1", "new": 1})");
        casino.reply(51, PLAYER);
        casino.reply(108, R"({"online": {"105": {"type": 1, "jp": 0}}})");
        casino.reply(102, R"({"bet": 1, "jp": 0})");
        RecordingMachine::opened = {};
    }
};

// Registers the recording machine under the class name of the game screen. Tests that enter a
// machine pass this function to the client as its set-up.
void useScreen(Application& app) {
    app.runtime.classes.add<RecordingMachine>("views.scene.contexts.casino.slots.games.SlotGame");
}

}

// Three sessions run in turn on one handset: a guest's first day, an offline session, and the next
// day with the stored login.
TEST_F(Start, AGuestSignsInAndContinuesTheNextDay) {
    {
        Client client(casino, handset, useScreen);
        ASSERT_TRUE(client.opened("login"));
        // Reading the list of commands also empties it, so the check after the login no longer
        // contains this 2.
        EXPECT_EQ(casino.took(), "2 ");
        Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
        ASSERT_TRUE(client.opened("lobby"));
        EXPECT_EQ(casino.took(), "1 51 30 108 ");
        EXPECT_EQ(casino.envelope["token"].text(), "t1");
        EXPECT_FALSE(Qel::contextManager().hasContext("login"));
        EXPECT_EQ(Qel::gameManager().schedule(), "lobby");

        Qel::gameManager().loadSlot(105);
        ASSERT_TRUE(client.opened("slot_game"));
        EXPECT_EQ(Qel::gameManager().schedule(), "online");
        // The mode comes from the machine's settings in the fixture, and the data is the server's
        // reply to command 102.
        EXPECT_EQ(toJson(RecordingMachine::opened), R"({"mode":2,"data":{"bet":1,"jp":0}})");
        EXPECT_FALSE(Qel::contextManager().hasContext("lobby"));

        Qel::gameManager().loadCasinoLobby();
        ASSERT_TRUE(client.opened("lobby"));
        EXPECT_EQ(Qel::gameManager().slotSetting(), nullptr);
        client.wait(2);
        EXPECT_FALSE(Qel::contextManager().getContext<Context>("loadingBar")->isOpened());
    }
    {
        // a session without the server leaves no trace
        Client client(casino, handset, [](Application& app) { app.settings.set("offline", true); });
        // No login screen is passed here. The uid 1 comes from the offline table, not from the
        // server's u1.
        ASSERT_TRUE(client.opened("lobby"));
        EXPECT_EQ(Qel::userData().uid(), "1");
    }
    // Drops what the earlier sessions sent and fetched, so that the checks below see the third
    // session alone.
    casino.took();
    casino.fetched.clear();
    Client client(casino, handset, useScreen);
    ASSERT_TRUE(client.opened("lobby"));
    // Bundles may be fetched again, and so may files the server doesn't have. A picture it does
    // have was stored on the first day and must not be requested twice.
    for (const std::string& file : casino.fetched)
        EXPECT_TRUE(file.ends_with(".bundle") || !casino.files.contains(file)) << file << " is on the device";
    EXPECT_EQ(toJson(casino.received[1]["data"]["uid"]), "\"u1\"") << "with the session of yesterday";
}

/// Signs in as a guest, and goes on to the lobby.
static void signIn(Client& client) {
    // A failed assertion in a helper leaves only the helper, so the calling test carries on after
    // it.
    ASSERT_TRUE(client.opened("login"));
    Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
    ASSERT_TRUE(client.opened("lobby"));
    client.wait(1.5);
}

TEST_F(Start, EachStepIntoTheGameIsCounted) {
    // Declared before the clients because the listeners hold a reference to it and must not
    // outlive it.
    std::string steps;
    auto count = [&steps](Application& app) {
        for (const char* type : {"progress_complete", "progress_fail"}) {
            app.eventBus().listen(type, [&steps](Event& event) {
                // Cuts off the nine characters of "progress_", so progress_complete for the step
                // preload is noted as "complete:preload ". The cast relies on both event types
                // being sent as AnalyticsEvent.
                steps += event.type().substr(9) + ":" + static_cast<AnalyticsEvent&>(event).name() + " ";
            });
        }
    };
    {
        Client client(casino, handset, count);
        ASSERT_TRUE(client.opened("login"));
        // Empties the record while comparing it, so the second start below is counted from
        // nothing.
        EXPECT_EQ(std::exchange(steps, ""),
                  "complete:renderer complete:initialize complete:checkServerStatus complete:preload ");
    }
    // This start is put together by hand instead of through a client, because the main object has
    // to be given a display error. The failed renderer must be the only step counted.
    Platform platform = Platform::silent();
    Engine engine(platform);
    Application app(engine);
    count(app);
    auto main = make<AndroidMain>(app, "no display");
    engine.advance(1);
    EXPECT_EQ(steps, "fail:renderer ");
}

TEST_F(Start, TheServersStatusCanRefuseTheStart) {
    struct Case {
        int error, data;
        const char* message;
        // Stays empty where pressing the button must not open a page; only the update case expects
        // the store.
        const char* opened = "";
    };
    for (const Case& test : {
             // The data is the remaining time in seconds, rounded up to whole minutes: 7260 is 2
             // hours and 60 seconds, hence 2 hours and 1 minute, and 59 still gives 1 minute. An
             // error without a message of its own, such as 7, is shown as code 2000.
             Case{2001, 7260,
                  "We're working on the game right now. It should be back in 2 hours and 1 minute."},
             {2001, 59, "We're working on the game right now. It should be back in 1 minute."},
             {2002, 0, "New update available in Google Play!\nUpdate Now.", "https://store/game"},
             {7, 0, "Something went wrong (code 2000).\n\nPlease restart the game."},
         }) {
        casino.reply(2, std::to_string(test.data), test.error);
        Client client(casino, handset,
                      [](Application& app) { app.settings.set("storeUrl", "https://store/game"); });
        EXPECT_EQ(client.alert(), test.message);
        client.press(0);
        EXPECT_TRUE(client.exited());
        EXPECT_EQ(client.platform.device->lastOpened(), test.opened);
    }
}

/// The server answers the packet, but leaves out the command on which the next step depends.
TEST_F(Start, AStepWithoutAnAnswerEndsWithAMessage) {
    for (const auto& [command, message] : {std::pair(2, "code 2000"),
                                           {1, "Sign-in failed"},
                                           {51, "51200"},
                                           {108, "108200"},
                                           {102, "102200"},
                                           {900, "lost connection"}}) {
        SCOPED_TRACE(command);
        // Without a stored session the client stops at the login screen, where the cases for 1, 51
        // and 108 begin.
        Handset own;
        casino.unanswered = command;
        Client client(casino, own, useScreen);
        // Each branch brings the client to the point where the silent command is sent. Command 2
        // needs no branch, since it belongs to the start itself.
        if (command == 102) {
            signIn(client);
            Qel::gameManager().loadSlot(105);
        } else if (command == 900) {
            signIn(client);
            // Lets the store side of the purchase succeed, so that it gets as far as command 900,
            // which then stays unanswered.
            Console::callCommand("standIn", "store", "bought");
            Qel::externalAPI().inAppPurchase().init({"coins_1"});
            Qel::externalAPI().inAppPurchase().purchase("coins_1");
        } else if (command != 2) {
            ASSERT_TRUE(client.opened("login"));
            Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
        }
        // Longer than the client waits for an answer; a login, for instance, has failed by 76.
        client.wait(80);
        // The message can be a platform alert or a popup inside the game, depending on how far the
        // start came. The context manager may not exist yet, so it is checked before the popups
        // are asked for.
        std::string text;
        if (const Alert* alert = client.platform.alerts->current()) text = alert->text;
        const auto* popup = Qel::hasContextManager()
                                ? dynamic_cast<MessagePopUp*>(Qel::systemPopupManager().current())
                                : nullptr;
        if (popup && popup->msgText()) text = popup->msgText()->text();
        EXPECT_NE(text.find(message), std::string::npos) << text;
    }
    casino.unanswered = 0;
}

TEST_F(Start, ALostConnectionShowsOneMessageAtAnyStep) {
    // Each entry is applied to a client already constructed. The first three strike during the
    // start, the last one in the lobby, where the next command sent finds no server.
    const std::function<void(Client&)> LOSSES[] = {
        [&](Client&) { casino.away = true; },                                 // no answer to any command
        [&](Client&) { casino.files.erase("7.26.0/bundle/preload.bundle"); }, // the first bundle is missing
        // the first bundle is incomplete
        [&](Client&) { casino.files["7.26.0/bundle/preload.bundle"] = "{\"a"; },
        [&](Client& client) {
            signIn(client);
            casino.away = true;
            Qel::conn().exitSlotService().send();
        },
    };
    // Two of the losses damage the files, so every round starts from this copy.
    const auto files = casino.files;
    for (const auto& lose : LOSSES) {
        casino.away = false;
        casino.files = files;
        Handset fresh;
        Client client(casino, fresh);
        lose(client);
        EXPECT_TRUE(client.alert().starts_with("Connection error! You have lost connection"));
        // Leaves time for further failures to report themselves. After one press no second alert
        // may be waiting.
        client.wait(15);
        client.press(0);
        EXPECT_TRUE(client.exited());
        EXPECT_EQ(client.platform.alerts->current(), nullptr);
    }
}

TEST_F(Start, AFailedLoginReturnsToTheLoginScreen) {
    struct Case {
        int error;
        const char* message;
    };
    // Error 3004 has a message of its own, while 99 stands for the errors that get the general
    // one. Neither ends the game.
    for (const Case& test : {Case{3004, "Your sign-in has expired. You can continue as a guest."},
                             {99, "Sign-in failed. Please try again."}}) {
        casino.reply(1, "{}", test.error);
        Handset fresh;
        Client client(casino, fresh);
        ASSERT_TRUE(client.opened("login"));
        auto* login = Qel::contextManager().getContext<LoginContext>("login");
        login->enterGuest();
        // The button is hidden while the login runs and returns only once the alert is dismissed,
        // so a second login can't be started in between.
        EXPECT_FALSE(login->root()->child("guestButton")->visible());
        EXPECT_EQ(client.alert(), test.message);
        client.press(0);
        EXPECT_TRUE(login->root()->child("guestButton")->visible());
        EXPECT_FALSE(client.exited());
    }
}

/// The login screen has no buttons while the device's service asks the player.
TEST_F(Start, ASignInThatIsNeverAnsweredReturnsToTheLoginScreen) {
    for (const char* way : {"facebookButton", "googleButton"}) {
        Handset fresh;
        Client client(casino, fresh, [](Application& app) {
            app.settings.set("standIns", *parseJson(R"({"social": "never", "google": "never"})"));
        });
        ASSERT_TRUE(client.opened("login"));
        auto* button = Qel::contextManager().getContext<LoginContext>("login")->root()->child<kit::Button>(way);
        button->trigger();
        // Brackets the time-out: at 110 the client must still be waiting, and by 122 it must have
        // given up.
        client.wait(110);
        EXPECT_FALSE(button->visible());
        client.wait(12);
        EXPECT_NE(client.alert().find("sign-in failed"), std::string::npos) << client.alert();
        client.press(0);
        EXPECT_TRUE(button->visible()) << way;
    }
}

/// The answer to a login arrives after the time-out, while the player tries another way to sign in.
TEST_F(Start, ALateAnswerIsNotTakenForTheNextLogin) {
    // Returns the login type as the uid, so the uid shows which of the two logins the client
    // accepted.
    casino.commands[1] = [](const Value& data) {
        return Casino::Reply{0, Value::object({{"uid", data["type"]}, {"ssid", "s1"}, {"token", "t1"}})};
    };
    Client client(casino, handset);
    ASSERT_TRUE(client.opened("login"));
    auto* login = Qel::contextManager().getContext<LoginContext>("login");
    // Corresponds to 80 in the units of wait. The guest login has failed by 76, and its answer
    // comes during the 10 after enterFacebook, at a total of about 86, while the second login is
    // pending.
    casino.latency = 80 * 60;
    login->enterGuest();
    client.wait(76);
    EXPECT_EQ(client.alert(), "Sign-in failed. Please try again.");
    client.press(0);
    login->enterFacebook();
    client.wait(10);
    casino.latency = 0;
    ASSERT_TRUE(client.opened("lobby"));
    EXPECT_EQ(Qel::userData().uid(), std::to_string(LoginGame::TYPE_FACEBOOK));

    // the server may have bound the account, and ended this session
    casino.latency = 80 * 60;
    // A session is running this time, so the time-out is reported as a lost connection and not as
    // a failed sign-in.
    Qel::application().loginGame->loginWithFacebook();
    client.wait(76);
    EXPECT_TRUE(client.alert().starts_with("Connection error! You have lost connection"));
}

TEST_F(Start, ARememberedLoginOutlivesASlowServer) {
    // The value is the command left unanswered in each of three starts on one handset. The first
    // has no token and signs in, the second has one but gets no answer to command 1, and the third
    // is answered again.
    for (const int unanswered : {0, 1, 0}) {
        casino.unanswered = unanswered;
        Client client(casino, handset);
        if (Qel::preferences().token().empty()) {
            signIn(client);
        } else if (unanswered) {
            client.wait(80);
            EXPECT_TRUE(client.alert().starts_with("Connection error! You have lost connection"));
        } else {
            EXPECT_TRUE(client.opened("lobby"));
        }
    }
}

TEST_F(Start, ARefusedStoredSessionEndsTheGameOnce) {
    for (int error : {99, 3004}) {
        Handset own;
        { // store a session for the next start
            // Set anew in each round, because the round before left command 1 refusing.
            casino.reply(1, R"({"uid": "u1", "ssid": "s1", "token": "t1"})");
            Client client(casino, own);
            signIn(client);
        }
        casino.reply(1, "{}", error);
        {
            Client client(casino, own);
            EXPECT_FALSE(client.alert().empty());
            client.press(0);
            EXPECT_TRUE(client.exited());
            // Both refusals reset the login mode, but only 99 clears the token; after 3004 the
            // stored t1 remains.
            EXPECT_EQ(Qel::preferences().loginMode(), 0);
            EXPECT_EQ(Qel::preferences().token(), error == 3004 ? "t1" : "");
        }
    }
}

TEST_F(Start, AFailedBindingKeepsTheSession) {
    Client client(casino, handset, [](Application& app) {
        app.settings.set("standIns", *parseJson(R"({"socialProfile": {"id": "7", "name": "Ann"}})"));
    });
    signIn(client);
    // Tries to bind the Facebook identity through command 3, then sends an unrelated command. The
    // envelope of that command shows which token the client uses after the attempt.
    auto bind = [&](int error, const char* reply) {
        casino.reply(3, reply, error);
        Qel::application().loginGame->loginWithFacebook();
        client.wait(1);
        casino.took();
        Qel::conn().exitSlotService().send();
        client.wait(0.5);
    };
    bind(5, "{}");
    EXPECT_EQ(client.alert(), "Sign-in failed. Please try again.");
    client.press(0);
    EXPECT_EQ(casino.envelope["token"].text(), "t1") << "the session goes on";
    EXPECT_EQ(Qel::preferences().loginMode(), LoginGame::TYPE_DEVICE);
    EXPECT_EQ(Qel::userData().name, "Guest");
    EXPECT_FALSE(client.exited());

    // The uid is the player's own, so the binding succeeds: the session continues with the new
    // token and the lobby stays open.
    bind(0, R"({"uid": "u1", "ssid": "s2", "token": "t2"})");
    EXPECT_EQ(casino.envelope["token"].text(), "t2");
    EXPECT_TRUE(Qel::contextManager().getContext<Context>("lobby")->isOpened());

    // the identity belongs to another player, who is signed in now
    casino.reply(1, R"({"uid": "u9", "ssid": "s9", "token": "t9"})");
    Qel::application().loginGame->loginWithFacebook();
    // The uid differs from u1, so the client signs in again through command 1. That is why the
    // final token is t9 and not the t8 given here.
    casino.reply(3, R"({"uid": "u9", "ssid": "s8", "token": "t8"})");
    // The lobby of the old session is still open, so waiting for the lobby alone could succeed
    // before the player has changed.
    client.until([] { return Qel::userData().uid() == "u9"; });
    ASSERT_TRUE(client.opened("lobby"));
    EXPECT_EQ(casino.envelope["token"].text(), "t9");
}

TEST_F(Start, AMachineWithMissingContentShowsAMessage) {
    // Keeps the intact bundle, which is put back before each case because the first one erases it.
    const std::string machine = "7.26.0/machines/zombie.bundle", own = casino.files[machine];
    struct Case {
        // Runs after the sign-in, so the lobby is reached normally and only entering the machine
        // fails.
        std::function<void()> spoil;
        const char* message; ///< expected message; empty: the lobby opens
        int slotId = 105;
    };
    for (const Case& test : {
             // The last case asks for slot 999, which the server's list doesn't contain: it names
             // only 105. The player then stays in the lobby without a message.
             Case{[&] { casino.files.erase(machine); }, "The game couldn't load."},
             {[&] { casino.reply(102, "{}", 77); }, "Something went wrong (code 77)."},
             {[] {}, "", 999},
         }) {
        casino.files[machine] = own;
        casino.reply(102, "{}");
        Handset fresh;
        Client client(casino, fresh, useScreen);
        signIn(client);
        test.spoil();
        Qel::gameManager().loadSlot(test.slotId);
        if (*test.message) {
            MessagePopUp* message = nullptr;
            // The popup can be current before its text is filled in, so the wait covers both.
            client.until([&] {
                message = dynamic_cast<MessagePopUp*>(Qel::systemPopupManager().current());
                return message && message->msgText() && !message->msgText()->text().empty();
            });
            ASSERT_TRUE(message) << test.message;
            EXPECT_NE(message->msgText()->text().find(test.message), std::string::npos)
                << message->msgText()->text();
            message->okButton()->trigger();
            client.wait(0.1);
            EXPECT_TRUE(client.exited());
        } else {
            client.wait(1);
            EXPECT_TRUE(client.opened("lobby"));
        }
    }
}

TEST_F(Start, ASessionStartsInAMachineAndSurvivesTheBackground) {
    Value player = *parseJson(PLAYER);
    // Sends the player straight into the machine after the login, without passing the lobby.
    player.set("enterSlot", 105);
    casino.reply(51, toJson(player));
    Client client(casino, handset, useScreen);
    ASSERT_TRUE(client.opened("login"));
    Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
    // Forgets the files fetched up to the login screen, among them the preload bundle, so the list
    // below covers only the way into the machine.
    casino.fetched.clear();
    // the game goes to the background and returns at every moment of the start
    for (int i = 0; i < 200 && !Qel::contextManager().hasContext("slot_game"); ++i) {
        client.wait(0.03);
        client.platform.window->push({.kind = Input::Kind::deactivate});
        client.wait(0.1);
        client.platform.window->push({.kind = Input::Kind::activate});
        client.wait(0.03);
    }
    ASSERT_TRUE(client.opened("slot_game"));
    std::string bundles;
    for (const std::string& file : casino.fetched) {
        if (file.ends_with(".bundle")) bundles += file.substr(file.rfind('/') + 1) + " ";
    }
    // Each bundle appears once and in loading order, so the interruptions caused no second
    // download. The lobby's casino.bundle is absent because the lobby was skipped.
    EXPECT_EQ(bundles, "main.bundle online_slots.bundle zombie.bundle ");
    // The request to enter a machine is used up: the 105 from the server has become 0.
    EXPECT_EQ(Qel::userData().enterSlot, 0);
}
