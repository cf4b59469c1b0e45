/*
 * Tests that what the client works out for coins, free spins and bonus games agrees with the
 * server's records, through long play, restarts, rival logins and damaged files. Client and server
 * share one thread: the client's frames poll the server, so a request moves on while the client
 * runs. Several tests rewrite the player's record in the database to reach a rare state and then
 * read the player or enter a machine to see its effect. The account created by the first sign-in
 * is 1001, and a fixed random seed and a clock set by the test make the runs repeatable.
 */
#include "definition/CommandId.h"
#include "server/Secrets.h"
#include "tests/server/Machine.h"
#include "utils/RoomRules.h"

#include <csignal>
#include <openssl/pem.h>
#include <openssl/x509.h>
#include <sys/resource.h>

namespace dunmire {

using server::LocalServer;

/// The game's connection and a real server, which is polled between frames.
class SessionTest : public testing::Test {
protected:
    // Also used for further servers on the same data: port 0 lets the system choose a free port,
    // so they can start beside the running one. Each server begins with the same random seed, and
    // the clock reads the member now, so changing it moves the time of a running server.
    LocalServer::Options options() {
        return {.pack = folder.path + "/pack",
                .data = folder.path + "/data",
                .settings = ServerFolder::settings(),
                .port = 0,
                .boardPort = 0,
                .casino = {.random = Random(7), .newPlayer = {.coins = 4e9, .level = 1}, .clock = [this] {
                               return now;
                           }}};
    }
    // The callback looks up the member server at each call, so a replaced server is polled as
    // well. The settings are those of the current server, though, so after a replacement the
    // client has to be created anew to find it.
    std::unique_ptr<Client> newClient() {
        return std::make_unique<Client>(folder, server->settings(), [this] { server->poll(); });
    }
    /// Kills the game and starts it again.
    void restart() {
        client.reset(); // first, because there can be only one client at a time
        client = newClient();
        ASSERT_EQ(client->signIn().error, 0);
        client->readPlayer();
    }
    void SetUp() override { restart(); }
    double coinsOnServer() { return server->casino().record("1001").get<double>("coin"); }

    // The order of these members matters: the server's options use the clock and the folder, so
    // both come first. Destruction runs backwards, which ends the client before the server it
    // polls.
    double now = 1.8e9;
    ServerFolder folder;
    std::unique_ptr<LocalServer> server = std::make_unique<LocalServer>(options());
    std::unique_ptr<Client> client;
};

TEST_F(SessionTest, AThousandSpinsKeepTheCoinsEqual) {
    Machine machine(*client, TestPack::MACHINE);
    int free = 0;
    for (int round = 0; round < 1000; ++round) {
        // Counted before the spin, since the spin itself can use up the last free one or win new
        // ones.
        free += machine.isFree();
        const auto reply = machine.spin();
        ASSERT_EQ(reply.error, 0);
        ASSERT_FALSE(reply.data.has("test"));
        // Compared in every round, so that a difference shows up together with the reply that
        // caused it.
        ASSERT_EQ(client->user.coin, coinsOnServer()) << "round " << round << ": " << toJson(reply.data);
    }
    // Equal coins prove nothing about a kind of win that didn't occur, so each kind must have been
    // seen.
    for (int type :
         {BingoData::TYPE_LINE, BingoData::TYPE_BONUS1, BingoData::TYPE_LUCKY, BingoData::TYPE_SCATTER})
        EXPECT_GT(machine.seen[type], 0) << "type " << type;
    EXPECT_GT(free, 50);
    EXPECT_GT(client->user.level, 1);
    machine.leave();
    const double coins = client->user.coin, experience = client->user.exp();
    // Replaces the client's own figures by those of the server, which must make no difference.
    client->readPlayer();
    EXPECT_EQ(client->user.coin, coins);
    EXPECT_EQ(client->user.exp(), experience);
}

TEST_F(SessionTest, ARestartContinuesBonusGamesAndFreeSpins) {
    // restart during a bonus game
    auto machine = std::make_unique<Machine>(*client, TestPack::MACHINE);
    // The Machine then doesn't finish the bonus game, which stays open on the server for the
    // restart.
    machine->plays = false;
    while (machine->seen[BingoData::TYPE_BONUS1] == 0) ASSERT_EQ(machine->spin().error, 0);
    const double before = coinsOnServer();
    restart();
    EXPECT_EQ(client->user.enterSlot, TestPack::MACHINE);
    EXPECT_EQ(client->user.coin, before);
    // Entering plays the open bonus game in the constructor, so the coins have grown when the
    // checks below are reached.
    machine = std::make_unique<Machine>(*client, TestPack::MACHINE);
    EXPECT_TRUE(machine->entry["bonus"].isList());
    EXPECT_GE(machine->entry["bonusSymbols"].integer(), 3);
    EXPECT_GT(client->user.coin, before);
    EXPECT_EQ(client->user.coin, coinsOnServer());

    // restart during free spins, and restart the server as well
    while (machine->freeSpins() != 3) ASSERT_EQ(machine->spin().error, 0);
    // The old server must be gone before the new one opens the same data; an assignment alone
    // would create the new one first.
    server.reset();
    server = std::make_unique<LocalServer>(options());
    restart();
    machine = std::make_unique<Machine>(*client, TestPack::MACHINE);
    EXPECT_EQ(machine->freeSpins(), 3) << toJson(machine->entry.data);
    // Five spins go beyond the three saved ones, so the return to paid spins is covered as well
    // unless more are won.
    for (int i = 0; i < 5; ++i) {
        machine->spin();
        EXPECT_EQ(client->user.coin, coinsOnServer());
    }
    // after leaving the machine properly, the next session begins in the lobby
    while (machine->isFree()) machine->spin();
    machine->leave();
    client->readPlayer();
    EXPECT_EQ(client->user.enterSlot, 0);
}

TEST_F(SessionTest, AServerWithoutRoomForAccountsDoesNotStart) {
    const std::string secret = folder.path + "/secret";
    // a limit for the size of files stands in for a full disk
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // By default this signal ends the process when a file grows beyond the limit. Ignored, it lets
    // the write fail with an error that the server can report.
    const auto signalled = std::signal(SIGXFSZ, SIG_IGN);
    // Ten bytes are fewer than the 32 of a secret, so a write can stop in the middle and leave a
    // part behind.
    const rlimit full{.rlim_cur = 10, .rlim_max = usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_THROW(LocalServer{options()}, std::runtime_error);
    EXPECT_THROW(server::secretIn(secret), std::runtime_error);
    // The limit holds for the whole process, so it's lifted before the second attempts, which must
    // succeed.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, signalled);
    EXPECT_NO_THROW(LocalServer{options()});
    EXPECT_EQ(server::secretIn(secret).size(), 32u) << "not the part of the first that was written";
}

TEST_F(SessionTest, ADamagedKeyOfTheServerIsReplaced) {
    // Only the beginning of a PEM file, as an interrupted write might leave it.
    std::ofstream(folder.path + "/data/key.pem") << "-----BEGIN";
    EXPECT_NO_THROW(LocalServer{options()});
}

/// The clock was a week ahead when the certificate was created.
TEST_F(SessionTest, ACertificateThatIsNotValidYetIsReplaced) {
    const std::string path = folder.path + "/data/certificate.pem", keyPath = folder.path + "/data/key.pem";
    // Mode r+ allows the certificate to be read and then written over in the same file.
    FILE *file = std::fopen(path.c_str(), "r+"), *keyFile = std::fopen(keyPath.c_str(), "r");
    X509* certificate = PEM_read_X509(file, nullptr, nullptr, nullptr);
    EVP_PKEY* key = PEM_read_PrivateKey(keyFile, nullptr, nullptr, nullptr);
    // Moves the start of validity to seven days from now. The certificate is signed again
    // afterwards, because the old signature doesn't fit the changed date, and the date shall be
    // its one flaw.
    X509_gmtime_adj(X509_getm_notBefore(certificate), long(7 * server::DAY));
    X509_sign(certificate, key, EVP_sha256());
    std::rewind(file);
    PEM_write_X509(file, certificate);
    X509_free(certificate);
    EVP_PKEY_free(key);
    // Closing writes out what is still buffered, so it has to happen before the new server reads
    // the file.
    std::fclose(file);
    std::fclose(keyFile);
    server.reset();
    server = std::make_unique<LocalServer>(options());
    // The sign-in within restart() is the actual check, as it needs a certificate that the client
    // accepts.
    restart();
}

TEST_F(SessionTest, LuckySpinsOfTheDayArePlayedFirst) {
    Value record = server->casino().record("1001");
    record.set("lucky", Value::list({100, 200}));
    server->casino().database.put("player", "1001", record);
    client->readPlayer();
    Machine machine(*client, TestPack::MACHINE);
    // The bets 100 and 200 become two grants of one spin each, and the coins must agree after
    // both.
    for (int left = 2; left > 0; --left) {
        EXPECT_TRUE(machine.isFree());
        machine.spin();
        EXPECT_EQ(client->user.coin, coinsOnServer());
    }
    EXPECT_TRUE(client->readPlayer()["lucky"].empty());
    machine.leave();

    // those that were won at the machine are continued together if their bet is the same
    record = server->casino().record("1001");
    // A copied Value shares its contents with the original, so setting a field of this temporary
    // changes the record that is stored below.
    Value(record["machines"][std::to_string(TestPack::MACHINE)])
        .set("held",
             *parseJson(R"([{"count": 2, "bet": 100}, {"count": 1, "bet": 100}, {"count": 4, "bet": 200}])"));
    server->casino().database.put("player", "1001", record);
    // The 2 and the 1 at a bet of 100 make 3; the 4 at a bet of 200 are not joined to them.
    EXPECT_EQ(Machine(*client, TestPack::MACHINE).freeSpins(), 3);
}

TEST_F(SessionTest, ANewDayGivesLuckySpins) {
    EXPECT_TRUE(client->readPlayer()["lucky"].empty());
    // Moves the server's clock by a day. The first read gives three lucky spins and the second, on
    // the same day, must not add more.
    now += server::DAY;
    EXPECT_EQ(client->readPlayer()["lucky"].size(), 3u);
    EXPECT_EQ(client->readPlayer()["lucky"].size(), 3u);

    Value record = server->casino().record("1001");
    // Without this the spins of the day before would still be there, and the last check couldn't
    // tell whether new ones were given.
    record.remove("lucky");
    record.set("machines", *parseJson(R"({"402": {"held": [{"count": 2, "bet": 100, "scatter": true}]}})"));
    server->casino().database.put("player", "1001", record);
    now += server::DAY;
    EXPECT_TRUE(client->readPlayer()["lucky"].empty()) << "the free spins come first";
}

/// The jackpot of a free spin belongs to the mode in which the free spin was won, even if the client requests
/// another mode.
TEST_F(SessionTest, FreeSpinsContinueInTheirMode) {
    constexpr int EXPERT = 3;
    auto enter = [&](int mode) {
        client->connection->enterSlotService().send(TestPack::MACHINE, mode);
        return client->answer(client->connection->enterSlotService(), ServiceEvent::ENTER_SLOT_RESULT)["jp"];
    };
    // Gives the jackpot to compare with, and also makes the server create the entry for this
    // machine to which the held spins are added.
    const Value jackpot = enter(EXPERT);
    Value record = server->casino().record("1001");
    Value(record["machines"][std::to_string(TestPack::MACHINE)])
        .set("held",
             Value::list({Value::object({{"count", 2}, {"bet", 100}, {"line", 1}, {"scatter", true}})}));
    server->casino().database.put("player", "1001", record);
    EXPECT_EQ(enter(1), jackpot);
}

TEST_F(SessionTest, JackpotsGrowAndArePaidOnce) {
    Machine machine(*client, TestPack::TREASURY);
    const double seed = 2 * machine.entry["jp"].number(); // above the floor at which the next one starts
    const std::string key = fmt::format("{}.1", int(TestPack::TREASURY));
    const Value jackpot = server->casino().database.get("jackpot", key);
    Value(jackpot).set("jp", seed);
    server->casino().database.put("jackpot", key, jackpot);
    Value reply;
    double meter = 0;
    do {
        // The jackpot as the round before left it; the first round has no reply yet and takes the
        // seed instead.
        meter = reply.get<double>("jp", seed);
        reply = machine.spin().data;
        ASSERT_EQ(client->user.coin, coinsOnServer());
    } while (!reply.has("new_jp"));
    // The meter grows with play, so the amount won can't be less than the last one shown.
    EXPECT_GE(reply["jp"].number(), meter);
    // The win is a hundredth of the jackpot, rounded down: 12345 gives 123.
    EXPECT_EQ(reply["win"].number(), std::floor(reply["jp"].number() / 100));
    EXPECT_LT(reply["new_jp"].number(), reply["jp"].number());
    EXPECT_TRUE(client->readPlayer()["items"].has(std::to_string(reply.get<int>("jp_id"))));
}

TEST_F(SessionTest, ABonusGameCanGiveFreeSpins) {
    Machine carnival(*client, TestPack::CARNIVAL);
    // Free spins won in the bonus game are played within these rounds too, so if client and server
    // counted them differently, the coins would part.
    for (int round = 0; round < 200; ++round) {
        ASSERT_EQ(carnival.spin().error, 0);
        ASSERT_EQ(client->user.coin, coinsOnServer()) << "round " << round;
    }
    EXPECT_GT(carnival.seen[BingoData::TYPE_BONUS1], 0);
}

TEST_F(SessionTest, AScoreIsLimitedToTheSumOfTheList) {
    Machine machine(*client, TestPack::MACHINE);
    // Keeps the Machine from finishing the bonus game, so that the test can send a score of its
    // own.
    machine.plays = false;
    Value reply;
    do reply = machine.spin().data;
    while (!reply.has("bonus"));
    const double before = coinsOnServer();
    auto& service = client->connection->exitBonusGameService();
    service.send(1e12);
    client->answer(service, "exit_bonus_game");
    // The server pays its own total of the list times the bet of 100, whatever was claimed: a
    // total of 40 adds 4000, not 1e12 times the bet.
    EXPECT_EQ(coinsOnServer(), before + RoomRules::totalWin(reply["bonus"]) * 100);
}

TEST_F(SessionTest, RoomsPlaySeveralMachinesAtOneBet) {
    client->connection->enterSlotService().send(TestPack::VIP_ROOM, 7);
    const auto entry = client->answer(client->connection->enterSlotService(), ServiceEvent::ENTER_SLOT_RESULT);
    ASSERT_EQ(entry.error, 0);
    EXPECT_EQ(entry["jp"].size(), 3);
    auto& spins = client->connection->spinService();
    double coins = coinsOnServer();
    int free = 0, played = 0;
    Value shown; // the last windows
    for (int round = 0; round < 300; ++round) {
        // Decided before the reply is evaluated, because that can win new free spins that count
        // from the next round on.
        const bool isFree = free > 0;
        spins.sendVipSpin(3, 2);
        const auto reply = client->answer(spins, ServiceEvent::SPIN_SLOT_RESULT);
        ASSERT_EQ(reply.error, 0);
        ASSERT_EQ(reply["result"].size(), 3);
        free -= isFree, played += isFree;
        // A bet of 200 on 3 lines at 3 machines costs 1800 a round.
        if (!isFree) coins -= 200 * 3 * 3;
        SlotSetting room(client->services, TestPack::VIP_ROOM);
        BingoHandler evaluator(room);
        for (int i = 0; i < 3; ++i) {
            // In a free round, wherever the last window had symbol 5 the new one must have it too.
            // The first round is never free, so there is always a last window to look at.
            for (int cell = 0; isFree && cell < room.reelCount(); ++cell)
                if (const Value wild = 5; shown[i][cell] == wild)
                    EXPECT_EQ(reply["result"][i][cell], wild) << "wilds stay in this room";
            coins += reply["win"][i].number();
            // Each machine's window is evaluated on its own, as if it were the whole reply.
            auto result =
                evaluator.createSpinResult(200, 3, Value::object({{"result", reply["result"][i]}}), isFree);
            if (result->bingos().empty() || result->bingos()[0]->type != BingoData::TYPE_SCATTER) continue;
            // Indexed by the number of scatter symbols in the win: 3 give 6 free spins and 5 give
            // 20. The three machines add to one common count.
            constexpr int SPINS[] = {0, 0, 5, 6, 12, 20, 0, 0, 0};
            free += SPINS[result->bingos()[0]->count()];
        }
        shown = reply["result"];
        const int level = client->user.level;
        // Free rounds earn experience as well. Each level reached pays its reward: a rise from 4
        // to 6 pays those of 5 and 6.
        client->user.setExp(client->user.exp() + 200 * 3 * 3);
        for (int gained = level + 1; gained <= client->user.level; ++gained)
            coins += double(LevelSetting(client->services, gained).reward());
        ASSERT_EQ(coins, coinsOnServer()) << "round " << round << ": " << toJson(reply.data);
    }
    EXPECT_GT(played, 0);
}

TEST_F(SessionTest, ANewerLoginEndsTheOlderSessionWithoutLosses) {
    const std::string token = client->user.token();
    {
        // Goes out of scope without leave(), so the three free spins remain held on the server.
        Machine machine(*client, TestPack::MACHINE);
        while (machine.freeSpins() != 3) ASSERT_EQ(machine.spin().error, 0);
    }
    bool isReplaced = false;
    client->connection->onReplaced = [&] { isReplaced = true; };
    // a second window signs in: with the same device id, or with the token that both windows have stored
    const double coins = coinsOnServer();
    const auto packet = [](const Value& login) {
        return toJson(Value::object(
            {{"sn", 1}, {"cmds", Value::list({Value::object({{"cid", CommandId::LOGIN}, {"data", login}})})}}));
    };
    for (const Value& login : {Value::object({{"type", 8}, {"id", "device"}, {"password", "secret"}}),
                               Value::object({{"type", 1}, {"uid", "1001"}, {"token", token}})}) {
        // Handed straight to the casino without a connection, because there can be only one client
        // at a time.
        const auto reply = parseJson(server->casino().answer(packet(login)).body);
        ASSERT_TRUE(reply);
        EXPECT_EQ((*reply)["cmds"][0]["data"]["uid"].text(), "1001") << toJson(*reply);
        isReplaced = false;
        // The older window must learn that it was replaced, and its spin must neither cost nor win
        // anything.
        client->connection->spinService().send(100, 3);
        EXPECT_TRUE(client->until([&] { return isReplaced; }));
        EXPECT_EQ(coinsOnServer(), coins);
        // the first window restarts and signs in with its token
        client.reset();
        client = newClient();
        // The new client has a new connection, which needs the callback again for the next login
        // of the loop.
        client->connection->onReplaced = [&] { isReplaced = true; };
        ASSERT_EQ(client->resume("1001", token).error, 0);
        client->readPlayer();
    }
    // Still three, so none was used up by the refused spins.
    EXPECT_EQ(Machine(*client, TestPack::MACHINE).freeSpins(), 3);
}

/// While another player signs in, commands of the first player may still wait for the same packet.
TEST_F(SessionTest, CommandsAfterALoginBelongToTheirSession) {
    // Not waited for, so that the mail command is sent while the login is still under way.
    client->connection->loginService().login({.type = 8, .id = "another device"});
    client->connection->systemMailService().send(Value::list({"1"}));
    EXPECT_EQ(client->answer(client->connection->systemMailService(), ServiceEvent::SYSTEM_MAIL).error, 0);
    // The mail must be noted for 1002, the account that this login creates, and not for the player
    // who was signed in before.
    EXPECT_EQ(server->casino().record("1001")["mail"].size(), 0u);
    EXPECT_EQ(server->casino().record("1002")["mail"].size(), 1u);
}

}
