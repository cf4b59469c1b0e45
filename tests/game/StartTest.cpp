#include "tests/support/Casino.h"

#include "datas/UserData.h"
#include "net/SlotConnection.h"
#include "resource/PreferencesSetting.h"
#include "tests/game_data/TestMachine.h"
#include "views/scene/contexts/LoginContext.h"

using namespace dunmire;

namespace {

constexpr const char* PLAYER = R"({"name":"Guest","icon":"","coin":1000000,"exp":0,"level":0,"vp":0,"lucky":[],
 "items":{},"jp_symbols":{},"mail":"{}","mailto":"[]","weeklyQuest":{},"weeklyQuestTime":86400,"dailyQuest":{},
 "dailyQuestTime":3600,"bonus_time":60,"onsale":0,"trial":0,"activityId":0,"offer":-1,"deal":"","day_bonus":0,
 "day":0,"adreward":0,"enterSlot":0,"firstSlot":105,"retention":0})";

/// A machine that opens and can be left.
struct MachineScreen : Context {
    void open(const Value& args) override {
        opened = args.clone();
        Context::open(args);
    }
    static inline Value opened;
};

struct Start : testing::Test {
    Casino casino;
    Handset handset;

    Start() {
        TestMachine machine(R"({"name": "zombie", "index": 1, "mode": 2, "type": 1,
             "bundle": "machines/zombie.bundle", "background": "zombie.jpg"})");
        casino.bundle("7.26.0/bundle/preload.bundle", "preload", machine.services.tables);
        casino.bundle("7.26.0/bundle/main.bundle", "main");
        casino.bundle("7.26.0/bundle/casino.bundle", "lobby");
        casino.bundle("7.26.0/bundle/slots/online_slots.bundle", "online");
        casino.bundle("7.26.0/machines/zombie.bundle", "");
        casino.reply(1, R"({"uid": "u1", "ssid": "s1", "token": "t1", "new": 1})");
        casino.reply(51, PLAYER);
        casino.reply(108, R"({"online": {"105": {"type": 1, "jp": 0}}})");
        casino.reply(102, R"({"bet": 1, "jp": 0})");
        MachineScreen::opened = {};
    }
};

void useScreen(Application& app) {
    app.runtime.classes.add<MachineScreen>("views.scene.contexts.casino.slots.games.SlotGame");
}

}

TEST_F(Start, AGuestSignsInPlaysAndComesBackTheNextDay) {
    {
        Client client(casino, handset, useScreen);
        ASSERT_TRUE(client.opened("login"));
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
        EXPECT_EQ(toJson(MachineScreen::opened), R"({"mode":2,"data":{"bet":1,"jp":0}})");
        EXPECT_FALSE(Qel::contextManager().hasContext("lobby"));

        Qel::gameManager().loadCasinoLobby();
        ASSERT_TRUE(client.opened("lobby"));
        EXPECT_EQ(Qel::gameManager().slotSetting(), nullptr);
        client.wait(2);
        EXPECT_FALSE(Qel::contextManager().getContext<Context>("loadingBar")->isOpened());
    }
    casino.took();
    Client client(casino, handset, useScreen);
    ASSERT_TRUE(client.opened("lobby"));
    EXPECT_EQ(toJson(casino.received[1]["data"]["uid"]), "\"u1\"") << "with the session of yesterday";
}
