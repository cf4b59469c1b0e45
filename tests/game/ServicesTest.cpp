/*
 * Checks how the services of a SlotConnection turn commands into packets and answers into events
 * or messages. Most tests follow one path: call a service, read the packet with sent(), reply with
 * answer() and compare what hear() has written down. sent() has to come before answer(), because
 * it turns the frame that sends the packet and keeps the number that the reply must carry. Time
 * passes only when a test advances a clock, so time limits and collected commands can be checked
 * to the second. Two tests replace the server by the offline mode.
 */
#include "events/ServiceEvent.h"
#include "tests/game/Session.h"
#include "tests/rules/TestMachine.h"

namespace dunmire {

struct Services : Session {
    /// Records the dispatcher's events as "event error data".
    void hear(EventDispatcher& dispatcher, std::initializer_list<const char*> events, std::string who = "") {
        for (const char* name : events)
            dispatcher.listen(name, [this, who](Event& event) {
                // Null for events of other kinds, which are then noted without an error.
                auto* answer = dynamic_cast<ServiceEvent*>(&event);
                Value data = event.data();
                // A ServiceResult is an object, not plain data, so it is unpacked into a list of
                // error and data.
                if (auto* result = data.handle<ServiceResult>())
                    data = Value::list({result->error, result->data});
                // The error is left out when it is 0: "server_status [7]" for a success,
                // "server_status 9 [7]" for error 9.
                heard += fmt::format("{}{}{} {}\n", who, event.type(),
                                     answer && answer->error() ? fmt::format(" {}", answer->error()) : "",
                                     toJson(data));
            });
    }
    // Empties the record, so each check sees only what came since the last one.
    std::string take() { return std::exchange(heard, ""); }
    std::string heard;
};

// Sends each command twice, answered first with error 0 and then with error 9. The data [7] comes
// with both, as some services pass it on even with an error.
TEST_F(Services, AnswersAreDispatchedAsEvents) {
    struct Case {
        std::function<Service&()> send;
        const char* request; ///< number and data of the command
        const char* event;
        const char *success, *failure; ///< expected events; "bus:" stands before those of the application's bus
        // Error 9 then brings one refresh message instead of an event.
        bool endsGame = false;
    };
    SlotConnection& c = *connection;
    // This value comes back in the packet of command 203.
    user.coin = 500;
    for (const Case& test : std::initializer_list<Case>{
             {[&]() -> Service& { return c.checkServerStatusService().send("1.2"); }, "2 \"1.2\"\n",
              "server_status", "server_status [7]\n", "server_status 9 [7]\n"},
             {[&]() -> Service& { return c.queryUserDataService().send(); }, "51 0\n", "query_user_data",
              "bus:query_user_data [7]\n", "bus:query_user_data 9 [7]\n"},
             {[&]() -> Service& { return c.queryUserNameService().send("u1"); }, "52 \"u1\"\n",
              "query_user_name", "bus:query_user_name {}\n", "bus:query_user_name 9 {}\n"},
             {[&]() -> Service& { return c.queryUserFriendService().send(); }, "54 0\n", "query_user_friends",
              "query_user_friends [7]\n", "query_user_friends 9 [7]\n"},
             {[&]() -> Service& { return c.tournamentService().send(); }, "105 0\n", "query_tournament",
              "query_tournament [0,[7]]\n", "query_tournament 9 [9,[7]]\n"},
             {[&]() -> Service& { return c.exchangJackpotService().send(301, 4); },
              "27 {\"slotId\":301,\"jpId\":4}\n", "exchange_jackpot_complete", "exchange_jackpot_complete 0\n",
              "exchange_jackpot_complete 9 9\n"},
             {[&]() -> Service& { return c.exitBonusGameService().send(12); },
              "203 {\"score\":12,\"coin\":500}\n", "exit_bonus_game", "exit_bonus_game [7]\n", "", true},
             {[&]() -> Service& { return c.permanentQuestRewardService().send(); }, "204 0\n",
              "permanent_quest_reward", "permanent_quest_reward [7]\n", "", true},
             {[&]() -> Service& { return c.queryMailTo().send(); }, "14 0\n", "query_mail_to",
              "query_mail_to [7]\n", ""},
             {[&]() -> Service& { return c.exitSlotService().send(); }, "103 0\n", "exit_slot", "", ""},
         }) {
        SCOPED_TRACE(test.request);
        // Removes the listeners of the previous case, which could otherwise note an event of this
        // one.
        services.bus.removeListeners();
        hear(services.bus, {test.event}, "bus:");
        // Reading stops at the space, so "27 {...}" gives 27.
        int cmdId = std::atoi(test.request);
        for (int error : {0, 9}) {
            Service& service = test.send();
            // The second turn can get the same service again, and with the old listener still
            // there its event would be noted twice.
            service.removeListeners();
            hear(service, {test.event});
            EXPECT_EQ(sent(), test.request);
            answer(cmdId, error, "[7]");
            EXPECT_EQ(take(), error == 0 ? test.success : test.failure);
        }
        // Takes the messages out as well, so that the next case starts with none.
        EXPECT_EQ(std::exchange(services.refreshMessages, {}).size(), size_t(test.endsGame));
    }
}

TEST_F(Services, TheLoginIsDispatchedOnTheBus) {
    Service* first = &connection->loginService();
    // A weak reference, since a Ref would keep the service alive and the check below could not
    // succeed.
    WeakRef<Service> old(first);
    connection->loginService().login({.type = 8, .id = "device", .picture = "p.png"});
    // Fields that the caller left out are sent as null, whereas loginUID below sends a shorter
    // command without them.
    EXPECT_EQ(
        sent(),
        R"(1 {"type":8,"id":"device","name":null,"icon":"p.png","inviter":null,"email":null,)"
        R"("password":"client-password","version":"1.2","platform":"android","from":"android_guest_android"})"
        "\n");
    hear(services.bus, {"login"});
    answer(1, 3004);
    EXPECT_EQ(take(), "login 3004 null\n");
    EXPECT_FALSE(old); // the service is gone, and so are its listeners
    // Asks for the service again instead of using first, which points to an object that no longer
    // exists.
    connection->loginService().loginUID("u1", "t1");
    EXPECT_EQ(sent(), R"(1 {"type":1,"uid":"u1","token":"t1","version":"1.2","platform":"android"})"
                      "\n");
}

// Both commands have the number 20, so only their order tells which answer belongs to which. The
// first answer, error 5, goes to reward 1 and becomes a message; the second goes to reward 8 and
// becomes an event, at the service first and then on the bus.
TEST_F(Services, RewardsAreAnsweredInOrder) {
    connection->systemRewardService().sendDailyMail();
    connection->systemRewardService().sendDailyBonus();
    hear(connection->systemRewardService(), {"system_reward1", "system_reward8"});
    hear(services.bus, {"system_reward1", "system_reward8"}, "bus:");
    EXPECT_EQ(sent(), "20 1\n20 8\n");
    // Written by hand, because answer() can put only one command into a reply.
    http->answer(
        {.status = 200, .body = R"({"sn":1,"cmds":[{"cid":20,"error":5},{"cid":20,"error":0,"data":{}}]})"});
    EXPECT_EQ(take(), "system_reward8 {}\nbus:system_reward8 {}\n");
    EXPECT_EQ(services.refreshMessages, std::vector<std::string>{"code 5"});
}

TEST_F(Services, GiftErrorsAreShownOrDispatched) {
    hear(connection->shareGiftService(), {"query_gift_success", "query_gift_error"});
    connection->shareGiftService().send("gift");
    EXPECT_EQ(sent(), "22 \"gift\"\n");
    answer(22, 0, "5000");
    EXPECT_EQ(take(), "query_gift_success 5000\n");
    connection->shareGiftService().send("gift");
    // The text isn't needed, but the call is: it sends the command and stores the packet's number
    // for answer().
    sent();
    answer(22, 21001); // error code of another command
    EXPECT_EQ(services.messages.size(), 0u);
    connection->shareGiftService().send("gift");
    sent();
    answer(22, 22001);
    EXPECT_EQ(services.messages, std::vector<std::string>{"late"});
    // The error event is held back until the player has confirmed the message.
    EXPECT_EQ(take(), "");
    services.confirm();
    EXPECT_EQ(take(), "query_gift_error null\n");

    // the share waits for the token, so the event must also come if there is none
    hear(connection->createShareGiftService(), {"query_create_share_gift"});
    // Unlike above, the event comes at once, without a confirmation. Error 21001 also shows a
    // message, error 99 doesn't.
    for (auto [error, event] : {std::pair(0, "query_create_share_gift \"t\"\n"),
                                {21001, "query_create_share_gift 21001 null\n"},
                                {99, "query_create_share_gift 99 null\n"}}) {
        connection->createShareGiftService().send(103);
        sent();
        answer(23, error, "\"t\"");
        EXPECT_EQ(take(), event);
    }
    // The list was not emptied in between: "late" is from the gift above, "used" from error 21001.
    EXPECT_EQ(services.messages, (std::vector<std::string>{"late", "used"}));
}

// The requests come at 0, 1 and 2 seconds. At 4.9 seconds nothing has been sent, at 5.1 all three
// go out in one packet.
TEST_F(Services, RemovedFriendsAreSentInOneCommand) {
    for (const char* id : {"a", "b", "c"}) {
        connection->deleteFriendService().send(id);
        services.clock.advance(1);
    }
    services.clock.advance(1.9);
    EXPECT_EQ(sent(), "");
    services.clock.advance(0.2);
    EXPECT_EQ(sent(), "57 [\"a\",\"b\",\"c\"]\n");
}

TEST_F(Services, ASpinWithoutAnAnswerTimesOut) {
    user.coin = 900;
    hear(connection->spinService(), {"spin_result"});
    connection->spinService().send(10, 20);
    EXPECT_EQ(sent(), "201 {\"bet\":10,\"line\":20,\"slot\":1,\"coin\":900,\"exp\":0}\n");
    services.clock.advance(2);
    answer(201, 0, "{}");
    // The answer must also have stopped the time limit, or a second event with an error would
    // follow here.
    services.clock.advance(60);
    EXPECT_EQ(take(), "spin_result {}\n");

    connection->spinService().sendVipSpin(4, 3);
    EXPECT_EQ(sent(), "201 {\"slotCount\":4,\"betLevel\":3,\"coin\":900,\"exp\":0}\n");
    // The limit lies between 29 and 30.1 seconds after the spin.
    services.clock.advance(29);
    EXPECT_EQ(take(), "");
    services.clock.advance(1.1);
    EXPECT_EQ(take(), "spin_result 201200 null\n");
}

TEST_F(Services, OfflineModeGeneratesSpins) {
    TestMachine machine;
    // Has its own tables, those of the machine, but shares the fixture's user. No gateway is
    // given.
    auto offline = make<SlotConnection>(SlotConnection::Setup{.debugMode = true},
                                        ServiceSurroundings{machine.services, user});
    offline->connect();
    SpinService& spins = offline->spinService();
    spins.setSlotSetting(machine.setting);
    spins.setDebugData(nullptr, 100);
    size_t cells = 0;
    spins.listen("spin_result", [&](Event& event) { cells = event.data()["result"].size(); });
    spins.send(10, 4);
    engine.advance(0.6);
    // Five reels with three symbols each.
    EXPECT_EQ(cells, 15u);
    EXPECT_TRUE(http->requests.empty());
}

TEST_F(Services, OfflineModeAnswersAllCommands) {
    services.add(R"({"offline": {"105": {"list": {"house1": 90000}}},
                     "weekly_quest": {"3": {"id": 3, "reward_ticketId": 11}},
                     "daily_quest": {"104": {"id": 104, "reward_ticketId": 11}},
                     "lottery_ticket": {"11": {"reward": [700]}}})");
    // The player appears under this id in the standing below.
    user.setUID("1");
    OfflineCasino casino;
    ServiceSurroundings around{services, user};
    // Hides the fixture's answer(): here the offline casino is asked directly, without a packet.
    auto answer = [&](int command, const char* asked = "0") {
        return toJson(casino.answer(command, *parseJson(asked), around));
    };
    EXPECT_EQ(answer(CommandId::EXCHANG_JACKPOT, R"({"slotId": 301, "jpId": 4})"), "{}")
        << "a command without a row";
    // The prize is found in two steps: mission 3 names ticket 11, and ticket 11 is worth 700.
    EXPECT_EQ(answer(CommandId::QUERY_WEEKLY_QUEST, R"({"questId": 3})"),
              R"({"questId":3,"ticketReward":700,"level":0})");
    EXPECT_EQ(answer(CommandId::SYSTEM_MAIL, R"(["dq104-7"])"), R"([{"ticketReward":700}])")
        << "the ticket of a mission that the next one has replaced";

    // a player's wins stay in the standing until the next tournament
    const Value reply = *parseJson(R"({"win": 50000, "quest": {"index": 3, "current": 100, "multiply": 5}})");
    casino.take(reply, 0);
    services.clock.advance(600);
    const Value standing = casino.answer(CommandId::TOURNAMET, 0, around);
    // A tournament takes 900 seconds and the house's score grows evenly towards 90000. After 600
    // seconds it is 90000 * 600 / 900 = 60000, with 300 seconds left.
    EXPECT_EQ(toJson(standing["list"]), R"({"house1":60000,"1":50000})");
    EXPECT_EQ(standing["time"], Value(300));
    services.clock.advance(450);
    // Now 1050 seconds have passed, 150 of them in the next tournament: 90000 * 150 / 900 = 15000,
    // and the player is back at 0.
    EXPECT_EQ(toJson(casino.answer(CommandId::TOURNAMET, 0, around)["list"]), R"({"house1":15000,"1":0})");

    // The quest from the reply above had index 3; collecting its reward moves on to index 4 with
    // nothing done yet.
    EXPECT_EQ(answer(CommandId::PERMANENT_QUEST_REWARD), R"({"index":4,"current":0,"multiply":0})");
}

// Fails the connection twice, by a wrong packet number and by a network error, and connects again
// in between.
TEST_F(Services, AFailureEndsTheConnection) {
    std::vector<std::string> errors;
    connection->onError = [&](const std::string& text) { errors.push_back(text); };
    hear(connection->enterLobbyService(), {"enter_lobby_result"});
    connection->initialize("token", "ssid");
    connection->enterLobbyService().send();
    EXPECT_EQ(packet().get<std::string>("sid"), "ssid");
    // The client expects its own number 1 back, so 7 ends the connection.
    http->answer({.status = 200, .body = R"({"sn":7})"});
    EXPECT_EQ(errors, std::vector<std::string>{"sn is error , must is = 1 , but = 7"});
    EXPECT_FALSE(connection->isConnected());

    connection->connect();
    // A second call must do no harm: the next packet still has number 1.
    connection->connect();
    connection->enterLobbyService().send();
    Value next = packet();
    EXPECT_EQ(next.get<int>("sn"), 1);
    // The token given to initialize() ended with the old connection.
    EXPECT_TRUE(next["token"].isNone());
    answer(108, 0);
    EXPECT_EQ(take(), ""); // the listener was registered at the old service, which is gone
    connection->enterLobbyService().send();
    // Called only to send the command, so that there is a request that can fail.
    packet();
    http->answer({.error = "no route"});
    EXPECT_EQ(errors.size(), 2u);
}

}
