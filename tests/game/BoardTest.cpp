/*
 * Drives a Board against a fake socket whose server side is played by the test, and samples what
 * the ticker strip shows second by second. Each test begins with a board that is connected and
 * greeted. Announcements go in as Socket.IO text through say(), the board queues them, and
 * engine.advance() moves the clock on so that they appear and end. What the board sends back
 * gathers in one string, which took() empties, so a check sees just the traffic since the previous
 * one.
 */
#include "Board.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/ImageLoader.h"
#include "net/SocketIoClient.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Text.h"
#include "tests/support/Content.h"
#include "tests/support/GameFixture.h"
#include "views/scene/popups/MessagePopUp.h"

using namespace dunmire;

namespace {

/// WebSockets whose server is the test.
struct TestSockets : WebSockets {
    struct Socket : WebSocket {
        Socket(TestSockets& owner, WebSocketEvents events) : owner(owner), events(std::move(events)) {}
        // A reconnect may already have put a newer socket into last, so the pointer is cleared
        // only if it still means this one.
        ~Socket() override {
            if (owner.last == this) owner.last = nullptr;
        }
        void send(std::string text) override { owner.sent += text + "\n"; }
        // Without its handlers a closed socket is deaf: later calls of say() or drop() reach
        // nobody.
        void close() override { events = {}; }
        bool open() const override { return true; }
        TestSockets& owner;
        WebSocketEvents events;
    };
    Ref<WebSocket> connect(const std::string& url, WebSocketEvents events) override {
        ++connections;
        address = url;
        auto socket = make<Socket>(*this, std::move(events));
        last = socket.get();
        return socket;
    }
    void poll() override {}

    void say(const std::string& text) {
        // The handler is copied before the call, because it may close or destroy the socket that
        // holds it.
        if (auto call = last ? last->events.onText : nullptr) call(text);
    }
    // Plays both opening packets, "0" for the transport and "40" for the namespace. The two times
    // add up to 45 seconds, the silence after which the client gives up.
    void greet() {
        say(R"(0{"sid":"x","pingInterval":25000,"pingTimeout":20000})");
        say(R"(40{"sid":"y"})");
    }
    void drop() {
        if (auto call = last ? last->events.onClose : nullptr) call("lost");
    }
    std::string took() { return std::exchange(sent, {}); }

    Socket* last = nullptr;
    int connections = 0;
    std::string address, sent;
};

struct Ticker : Game {
    TestSockets* sockets = new TestSockets;
    Ref<Board> board;

    void SetUp() override {
        platform.sockets.reset(sockets);
        app.settings.set("boardUrl", "wss://board:3000/");
        Game::SetUp();
        // the loading mask reports its missing picture once, before the test begins
        engine.advance(0.2);
        useContent("main", {"ui_common", "ui_announcment", "ui_pop_common"});
        Assets::push("common_ui::ticker", Texture::create({1, 1, {0, 0, 0, 255}}));
        Qel::userData().setUID("u1");
        Qel::userData().setToken("t1");
        board = make<Board>();
        board->connect();
        sockets->greet();
    }
    void TearDown() override { board = nullptr; }

    // Sends one announcement of type 8; delay is in milliseconds. The empty string before it is
    // the place of the picture's address.
    void announce(const std::string& name, double delay, const std::string& color = "#F8C0BF") {
        sockets->say("42" + toJson(Value::list({"msg", Value::list({8, "", color, name, " won", "", delay})})));
    }
    // Finds the strip by its child name in the top layer, or returns null if no banner has been
    // made. text() and watch() need it to exist.
    Sprite* strip() {
        for (const auto& child : Qel::uiManager()->topLayer().children()) {
            auto* banner = dynamic_cast<Sprite*>(child.get());
            if (auto* found = banner ? banner->child<Sprite>("announcemnet") : nullptr) return found;
        }
        return nullptr;
    }
    std::string text() { return strip()->child<TextField>("text")->text(); }
    /// What the ticker shows in each of the next seconds: first letter of the name, or "-".
    std::string watch(int seconds) {
        std::string seen;
        // Half a second of offset puts each sample in the middle of a second, away from the
        // moments when announcements change. A call therefore takes seconds + 0.5 in all.
        engine.advance(0.5);
        for (int i = 0; i < seconds; ++i) {
            seen += strip()->alpha() > 0 ? text()[text().find("<B>") + 3] : '-';
            engine.advance(1);
        }
        return seen;
    }
};

}

TEST_F(Ticker, SignsInAfterEachConnection) {
    EXPECT_EQ(sockets->address, "wss://board:3000/socket.io/?EIO=4&transport=websocket");
    // Each half of the greeting draws one reply: "0" is answered by "40", and "40" by the login.
    EXPECT_EQ(sockets->took(), "40\n42[\"login\",{\"uid\":\"u1\",\"token\":\"t1\"}]\n");
    EXPECT_TRUE(board->isConnected());
    sockets->say("2");
    EXPECT_EQ(sockets->took(), "3\n");

    // The token changes while connected, so the next login shows whether it is read afresh.
    Qel::userData().setToken("t2");
    sockets->drop();
    EXPECT_FALSE(board->isConnected());
    engine.advance(1.1);
    sockets->greet();
    EXPECT_EQ(sockets->took(), "40\n42[\"login\",{\"uid\":\"u1\",\"token\":\"t2\"}]\n");
    // 44 seconds of silence are still within the 45 allowed; 1.5 more are not.
    engine.advance(44);
    EXPECT_TRUE(board->isConnected());
    engine.advance(1.5);
    EXPECT_FALSE(board->isConnected()) << "a server that says nothing any more has gone";
    // The greeting had set the retry pause back to one second, so a new socket exists by now and
    // the loop can drop it.
    engine.advance(1);

    // No greeting follows these connections, so the pause doubles from 2 to 4 and then stays at 5.
    // Each is checked 0.1 seconds before and after it is due.
    for (int pause : {2, 4, 5, 5}) {
        const int before = sockets->connections;
        sockets->drop();
        engine.advance(pause - 0.1);
        EXPECT_EQ(sockets->connections, before);
        engine.advance(0.2);
        EXPECT_EQ(sockets->connections, before + 1);
    }
    const int before = sockets->connections;
    // "44" is the server's refusal of the namespace. Unlike a lost connection it ends the retries
    // until connect() is called.
    sockets->say("44{\"message\":\"no\"}");
    engine.advance(60);
    EXPECT_EQ(sockets->connections, before) << "it is not wanted there";
    board->connect();
    EXPECT_EQ(sockets->connections, before + 1) << "unless the player switches it on";
}

TEST_F(Ticker, ShowsAnnouncementsOneAfterAnother) {
    struct Case {
        std::vector<std::pair<const char*, double>> announcements;
        const char* seen;
    };
    // Each announcement stays for three seconds. In the second case A waits 5 seconds and B
    // follows directly; C comes 3 seconds after B has ended, the difference between their delays
    // (8000 - 5000), so it starts at second 14. In the third case B's delay is shorter than A's
    // and adds no wait.
    for (const Case& test : {Case{{{"A", 0}}, "AAA--"},
                             {{{"A", 5000}, {"B", 5000}, {"C", 8000}}, "-----AAABBB---CCC---"},
                             {{{"A", 4000}, {"B", 1000}}, "----AAABBB--"}}) {
        for (auto [name, delay] : test.announcements) announce(name, delay);
        EXPECT_EQ(watch(int(strlen(test.seen))), test.seen);
        engine.advance(5);
        EXPECT_EQ(strip()->childCount(), 2u) << "pictures have gone";
    }
}

TEST_F(Ticker, WaitsDuringABonusGame) {
    announce("A", 0);
    announce("B", 0);
    Qel::eventBus().dispatch(SlotEvent::ENTER_BONUS_GAME);
    // A may finish its three seconds, but B has to wait for the end of the bonus game.
    EXPECT_EQ(watch(6), "AAA---");
    announce("C", 0);
    sockets->say(R"(42["msg",[2,"a notice"]])");
    engine.advance(0.2);
    EXPECT_TRUE(Qel::systemPopupManager().current()) << "whatever the ticker does";
    Qel::eventBus().dispatch(SlotEvent::BONUS_COMPLETE);
    EXPECT_EQ(watch(8), "BBBCCC--");

    // if an announcement is cut short, its pending end must not end the next one
    announce("D", 0);
    announce("E", 0);
    engine.advance(1.5);
    Qel::eventBus().dispatch(SlotEvent::ENTER_BONUS_GAME);
    Qel::eventBus().dispatch(SlotEvent::BONUS_COMPLETE);
    // D had 1.5 seconds left when E took its place. If that timer still ran, E would vanish after
    // 1.5 seconds and the samples at 2.5 would show "-".
    EXPECT_EQ(watch(4), "EEE-");
}

TEST_F(Ticker, TellsNoOldNewsAfterANightInTheBackground) {
    announce("A", 0);
    announce("B", 0);
    engine.advance(2);
    engine.stop(true);
    for (int i = 0; i < 100; ++i) announce("C", 5000);
    sockets->say(R"(42["msg",[2,"a notice"]])");
    engine.advance(40);
    engine.start();
    announce("D", 0);
    // A had been up for two seconds and gets its third one after the return. B and the hundred C
    // are dropped, so D follows at once.
    EXPECT_EQ(watch(5), "ADDD-");
    EXPECT_TRUE(Qel::systemPopupManager().current()) << "notices are for this player";
}

TEST_F(Ticker, MakesWayAtOnce) {
    announce("A", 0);
    EXPECT_EQ(watch(1), "A");
    board->makeWay();
    EXPECT_EQ(watch(2), "--");

    announce("B", 0);
    EXPECT_EQ(watch(1), "B");
    Qel::popupManager().push(make<MessagePopUp>());
    EXPECT_EQ(watch(1), "-") << "the popup's title stands there";
    announce("C", 0);
    EXPECT_EQ(watch(1), "-");
}

/// The loading screen closes a second after the move has ended.
TEST_F(Ticker, LeavesTheLoadingScreensTitleFree) {
    // An open loading screen holds the ticker back, even half a second after it was opened.
    Qel::contextManager().addContext(ContextName::LOADING_BAR, make<Context>());
    Qel::contextManager().open(ContextName::LOADING_BAR);
    engine.advance(0.5);
    announce("A", 0);
    EXPECT_EQ(watch(1), "-");
}

TEST_F(Ticker, EscapesMarkupInNames) {
    announce("<B>&", 0, "#F8C0BF");
    EXPECT_EQ(text(), "<font color='#F8C0BF'><B>&lt;B&gt;&amp;</B> won");
    engine.advance(4);
    // A colour that is not a plain hex value would break out of the attribute, so white takes its
    // place.
    announce("x", 0, "'><font size='900");
    EXPECT_EQ(text(), "<font color='#FFFFFF'><B>x</B> won");
    // Payloads that are absent, too short, of another type, not a list, cut off or not an array:
    // the board must survive them all, also while time goes on.
    for (const char* odd :
         {"42[\"msg\"]", "42[\"msg\",[8]]", "42[\"msg\",[9,1]]", "42[\"msg\",7]", "42[\"msg", "42{}"})
        sockets->say(odd);
    engine.advance(8);
}

TEST_F(Ticker, ReconnectingKeepsTheBanner) {
    announce("A", 0);
    announce("B", 0);
    board->disconnect();
    // Disconnecting lets A finish but drops B, which was still waiting.
    EXPECT_EQ(watch(5), "AAA--");
    board->connect();
    sockets->greet();
    int banners = 0;
    for (const auto& child : Qel::uiManager()->topLayer().children()) {
        auto* sprite = dynamic_cast<Sprite*>(child.get());
        banners += sprite && sprite->child("announcemnet");
    }
    EXPECT_EQ(banners, 1);
}

TEST_F(Ticker, ATouchEnlargesThePicture) {
    sockets->say(R"(42["msg",[8,"","#F8C0BF","A"," won","https://content/jackpot.png",0]])");
    engine.advance(1);
    // The picture is the last child, behind the two that stay in the strip.
    auto* image = dynamic_cast<kit::ImageLoader*>(strip()->child(strip()->childCount() - 1));
    ASSERT_TRUE(image);
    // The texture is set by hand, so the test needs no download; validate() then does the layout
    // at once, before the bounds are read.
    image->setSource(Texture::create({1, 1, {0, 0, 0, 255}}));
    image->validate();
    const Rect place = image->bounds(nullptr);
    EXPECT_NEAR(place.right(), 184 + 0.78 * 760, 0.1) << "at the end of the strip";
    const size_t before = Qel::uiManager()->topLayer().childCount();
    // Returns how many children the top layer has gained since before: 1 while the enlarged
    // picture is open, 0 after the next touch has closed it.
    auto touch = [&] {
        engine.stage().touch({.phase = TouchEvent::Phase::began, .global = place.center()});
        engine.stage().touch({.phase = TouchEvent::Phase::ended, .global = place.center()});
        return Qel::uiManager()->topLayer().childCount() - before;
    };
    EXPECT_EQ(touch(), 1u);
    EXPECT_EQ(touch(), 0u);
    EXPECT_EQ(touch(), 1u);
    engine.advance(3);
    EXPECT_EQ(Qel::uiManager()->topLayer().childCount(), before) << "it goes with the announcement";
}
