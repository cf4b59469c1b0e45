#include "playthrough/Player.h"

#include "GameManager.h"
#include "Qel.h"
#include "app/StoreManager.h"
#include "datas/DailyQuest.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Text.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/casino/slots/games/TournamentPanel.h"
#include "views/scene/contexts/casino/slots/popups/UploadPhotoPopUp.h"
#include "views/scene/contexts/menu/MenuScreen.h"

#include <cmath>

namespace dunmire {

/// Coins that the client credits by itself must equal those that the server credits, also on the next day.
TEST(Rewards, AreEqualOnClientAndServer) {
    Folder folder;
    Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    {
        Player player(options);
        player.signIn();
        EXPECT_EQ(player.coinsClient(), 1e6 + 200'000) << "the daily bonus";
        player.open("showRotaryTableBonus");
        player.tap("spinButton");
        player.tap("stopButton");
        player.play(12);
        int shared = 0;
        Qel::eventBus().listen(UploadPhotoPopUp::COMPLETE, [&shared](Event&) { ++shared; });
        for (int time = 0; time < 2; ++time) player.tap("shareButton");
        EXPECT_EQ(shared, 2);
        player.tap("closeButton");
        EXPECT_GT(player.coinsClient(), 1e6 + 200'000);
        EXPECT_EQ(player.coinsClient(), player.coinsServer());
        player.open("showSendGiftUI");
        player.tap("sendGiftsButton");
        player.tap("sendButton");
        player.tap("closeButton");
        // set all missions of the day to complete
        const std::string& uid = Qel::userData().uid();
        Value record = player.casino().record(uid), letters = record["mail"];
        letters.set("dq101", "[11, 21, 101]");
        player.casino().database.put("player", uid, record);
    }
    options.days = 1;
    Player player(options);
    player.signIn();
    // the welcome letter, and gifts from friends
    ASSERT_EQ(Qel::userData().mailLength(), 4);
    const double before = player.coinsClient();
    player.tap("mail");
    for (int letter = 0; letter < 4; ++letter) player.tap("okButton", 0);
    EXPECT_EQ(player.coinsClient(), before + 50'000 + 3 * 10'000);
    player.tap("closeButton");
    EXPECT_EQ(player.coinsClient(), player.coinsServer());

    // the hourly bonus is collected in the store
    player.open("showBuy");
    player.tap("collectButton");
    const double left = Qel::userData().bonusTime();
    EXPECT_GT(left, 60);
    player.sleep(60);
    player.play(2);
    EXPECT_LT(Qel::userData().bonusTime(), left - 60) << "countdowns go on in the background";
    EXPECT_GT(player.coinsClient(), before + 50'000 + 3 * 10'000);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.tap("closeButton");
    player.watch(4); // on some days an offer opens after the store

    player.open("showWeeklyQuest");
    player.tap("collectButton"); // opens the lottery ticket
    player.play(20);
    EXPECT_GT(player.coinsServer(), player.coinsClient()) << "it is paid, and still to be collected";
    player.tap("collectButton");
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    EXPECT_FALSE(Qel::userData().hasJackpotTicket());
}

/// The Daily Club brings coins at once, and adds whole millions to the daily bonuses that follow.
TEST(Rewards, OfTheDailyClubComeWithTheNextDailyBonus) {
    Folder folder;
    Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    for (const double coins : {1e6 + 200'000 + 3.2e6, 1e6 + 200'000 + 3.2e6 + 1.2 * 300'000 + 3e6}) {
        Player player(options);
        player.signIn();
        const std::string uid = Qel::userData().uid();
        if (options.days == 0) {
            Value record = player.casino().record(uid);
            record.set("premiumDays", 5); // left of an earlier purchase
            player.casino().database.put("player", uid, record);
            player.open("standIn store bought");
            Qel::storeManager().buyProductById("daily_club");
            player.tap("okButton");
            player.play(6);
        }
        EXPECT_EQ(player.casino().record(uid)["premiumDays"], Value(35 - options.days));
        EXPECT_EQ(player.coinsClient(), coins);
        EXPECT_EQ(player.coinsServer(), coins);
        ++options.days;
    }
}

/// A mission that is finished with yesterday's list after midnight would bring a ticket that the server does
/// not know, and the wheel would ask for money although its free turn is due.
TEST(Rewards, OfTheNewDayComeAtMidnight) {
    const auto today = [] { return Qel::userData().dailyQuest().at(101)->day; };
    for (const bool isPatient : {true, false}) {
        Folder folder;
        Player player({.pack = "build/check/content", .data = folder.path});
        player.waitForEnd(server::DAY, 60.5);
        player.signIn();
        const auto turnWheel = [&player] {
            player.tap("spinButton");
            player.tap("stopButton");
            player.play(12);
        };
        const int before = today();
        player.open("showRotaryTableBonus"); // and stays open
        if (isPatient) turnWheel();
        Qel::userData().addRecipients(Value::list({"house1"}));
        Qel::userData().adreward = 0;
        player.play(server::DAY - std::fmod(player.casino().now(), server::DAY) + (isPatient ? 2 : 0.02));
        EXPECT_EQ(today(), before + isPatient) << "the game learns of the new day within a second";
        const double coins = player.coinsServer();
        turnWheel();
        EXPECT_EQ(today(), before + 1);
        EXPECT_EQ(Qel::userData().dailyRotaryTable(), 0);
        EXPECT_EQ(Qel::userData().adreward, 5);
        EXPECT_GT(Qel::userData().onsaleTime(), 0) << "for the new day's offer";
        EXPECT_TRUE(Qel::userData().getRecipients().empty()) << "friends can get a gift again";
        EXPECT_GT(player.coinsServer(), coins);
        EXPECT_EQ(player.difference(), "");
    }
}

/// The wheel's light blinks for some seconds after a win. A player with more turns can stop the next one
/// meanwhile.
TEST(Wheel, IsDarkBeforeTheNextWin) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    const std::string uid = Qel::userData().uid();
    Value record = player.casino().record(uid);
    record.set("wheelSpins", 1);
    player.casino().database.put("player", uid, record);
    Qel::userData().setBuyRotaryTable(1);
    player.open("showRotaryTableBonus");
    for (double hesitates : {0.0, 0.6}) {
        player.tap("spinButton");
        player.play(hesitates);
        player.tap("stopButton");
    }
    const auto* wheel = Qel::contextManager().getContext<Context>(ContextName::ROTARY_TABLE_BONUS);
    EXPECT_FALSE(wheel->root()->child<Sprite>("rotaryTableSprite")->child("light")->visible());
    MenuScreens::closeAll(); // before the wheel has come to its prize
    player.play(1);
    EXPECT_EQ(player.difference(), "");
}

static std::string ownWinInRanking() {
    const auto* ranking = Qel::contextManager().getContext<Context>(ContextName::RANK);
    return ranking->root()->child<TextField>("winTextMe")->text();
}

/// The game keeps the standings of the day that is not shown for some seconds.
TEST(Ranking, OfYesterdayIsThatOfTheDayThatHasJustEnded) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.waitForEnd(server::DAY, 60);
    player.signIn();
    player.casino().database.put("standing", fmt::format("day {}", int(player.casino().now() / server::DAY)),
                                 Value::object({{Qel::userData().uid(), 1e9}}));
    player.play(server::DAY - std::fmod(player.casino().now(), server::DAY) - 6);
    MenuScreens::open(ContextName::RANK);
    player.play(1);
    player.tap("yesterdayButton");
    EXPECT_EQ(ownWinInRanking(), "-");
    player.tap("todayButton");
    EXPECT_EQ(ownWinInRanking(), "$1,000,000,000");
    player.play(2);
    player.tap("yesterdayButton");
    EXPECT_EQ(ownWinInRanking(), "$1,000,000,000");
}

/// The ranking counts down to its prizes, which must come while the player waits for them in the lobby.
TEST(Ranking, PrizesComeAtMidnight) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.waitForEnd(server::DAY, 60);
    player.signIn();
    const std::string today = fmt::format("day {}", int(player.casino().now() / server::DAY));
    player.casino().database.put("standing", today, Value::object({{Qel::userData().uid(), 1e9}}));
    player.tap("mail"); // and the mailbox stays open
    player.tap("okButton");
    ASSERT_EQ(Qel::userData().mailLength(), 0);
    player.play(75);
    ASSERT_EQ(Qel::userData().mailLength(), 1);
    const double prize = Qel::userData().getMail().back()->reward, before = player.coinsClient();
    EXPECT_GT(prize, 5e5);
    player.tap("okButton");
    EXPECT_EQ(player.coinsClient(), before + prize);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
}

/// The player closes the ranking of yesterday before its answer has arrived, and opens that of today.
TEST(Ranking, OfTodayShowsNoAnswerAboutYesterday) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    player.casino().database.put("standing",
                                 fmt::format("day {}", int(player.casino().now() / server::DAY) - 1),
                                 Value::object({{Qel::userData().uid(), 1e9}}));
    MenuScreens::open(ContextName::RANK);
    player.play(1);
    player.network().plan(TroubledHttp::Trouble::late, 8);
    player.tap("yesterdayButton");
    player.tap("closeButton");
    MenuScreens::open(ContextName::RANK);
    player.play(6);
    EXPECT_EQ(ownWinInRanking(), "-");
}

/// The game collects removals for some seconds before it sends them.
TEST(Friends, WhoWereRemovedDoNotComeBack) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    player.open("showSendGiftUI");
    player.tap("sendGiftsButton");
    const Value friends = Qel::userData().friendList.clone();
    ASSERT_EQ(friends.size(), 3u);
    for (const Value& person : friends.items())
        Qel::eventBus().dispatch(ServiceEvent::DELETE_USER_FRIENDS, person);
    player.tap("suggestionFriendButton");
    player.tap("sendGiftsButton");
    EXPECT_TRUE(Qel::userData().friendList.empty());
}

/// The player leaves the machine while the question for the tournament's result is under way, or goes to the
/// next machine an hour after the tournament.
TEST(Rewards, OfATournamentReachAPlayerWhoHasLeft) {
    constexpr int MACHINE = 107, LENGTH = 900;
    for (const bool isAsked : {true, false}) {
        Folder folder;
        Player player({.pack = "build/check/content", .data = folder.path});
        player.signIn();
        player.enter(MACHINE);
        player.waitForEnd(LENGTH, 30);
        player.spin(1);
        player.rest();
        const std::string tournament = fmt::format("tournament {}", int(player.casino().now() / LENGTH));
        const Value standing = player.casino().database.get("standing", tournament);
        Value(standing).set(Qel::userData().uid(), 1e9);
        player.casino().database.put("standing", tournament, standing);
        if (isAsked) {
            player.play(LENGTH - std::fmod(player.casino().now(), LENGTH) + 0.02);
            player.network().plan(TroubledHttp::Trouble::late, 6);
            player.play(5);
        }
        player.leave();
        if (!isAsked) {
            for (int quarter = 0; quarter < 4; ++quarter) player.waitForEnd(LENGTH, 0), player.play(1);
            player.enter(MACHINE);
        }
        ASSERT_EQ(Qel::userData().mailLength(), 2);
        const double pot = 30'000 + std::floor(0.09 * standing["pot"].number());
        EXPECT_EQ(Qel::userData().getMail().back()->reward, std::floor(0.42 * pot)) << "for the first place";
    }
}

/// The panel adds bets and wins by itself, and the server's next answer confirms them.
TEST(Tournament, AnswersConfirmWhatThePanelShows) {
    for (const int machine : {107, 401}) {
        SCOPED_TRACE(machine);
        Folder folder;
        Player player({.pack = "build/check/content",
                       .data = folder.path,
                       .coins = 1e12,
                       .level = 60,
                       .vipPoints = 5000});
        player.signIn();
        player.waitForEnd(900, 600);
        player.enter(machine);
        const auto& standing = Qel::contextManager()
                                   .getContext<Context>(ContextName::SLOT_GAME)
                                   ->getContext<TournamentPanel>(ContextName::TOURNAMENT)
                                   ->standing();
        player.play(20);
        const double before = standing.prize();
        for (int question = 0; question < 3; ++question) {
            player.spin(1);
            const double pot = standing.prize(), win = standing.getUser(Qel::userData().uid())->win;
            player.play(40);
            EXPECT_NEAR(standing.prize(), pot, 100);
            EXPECT_EQ(standing.getUser(Qel::userData().uid())->win, win);
        }
        EXPECT_GT(standing.prize(), before);
    }
}
}
