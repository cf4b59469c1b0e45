// Tests the decisions of the screens for missions and rewards.
#include "base/Json.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "tests/support/Casino.h"
#include "views/scene/contexts/menu/RankContext.h"
#include "views/scene/contexts/menu/RotaryTableBonusContext.h"
#include "views/scene/contexts/menu/VipInformationContext.h"
#include "views/scene/popups/JackpotLotteryTicket.h"
#include "views/scene/popups/LotteryTicket.h"

namespace dunmire {

TEST(TicketTest, TheWeeklyTicketStopsAtTheServersPrize) {
    // The prize comes with the last slide but one. The final slide runs a little too far and
    // swings back, as outBack does.
    const std::vector<TicketSlide> expected = {
        {1.5, ease::in}, {0.3}, {0.3}, {.seconds = 0.3, .bringsPrize = true}, {1.5, ease::outBack}};
    EXPECT_EQ(ticketSlides(1, 3), expected);
}

TEST(TicketTest, TheJackpotTicketSlowsDownAtTheEnd) {
    std::string seconds;
    // left counts down to 1, and only the slide with 6 left is the first. The prize is marked at 2
    // left, so one more slow slide follows it.
    for (int left = 6; left > 0; --left) {
        const TicketSlide slide = ticketSlide(left, left == 6, 4);
        seconds += fmt::format("{}{} ", slide.seconds, slide.bringsPrize ? "!" : "");
    }
    EXPECT_EQ(seconds, "1.5 0.2 0.2 1.5 1.5! 1.5 ");
}

TEST(TicketTest, ExtraIsTheDifferenceToTheFirstTicket) {
    const Value prizes = Value::list({1000, 2000, 5000}), first = Value::list({500, 1000, 5000});
    EXPECT_EQ(extraPercent(2000, prizes, first), 100);
    EXPECT_EQ(extraPercent(5000, prizes, first), 0);
    // Guards the rounding: 1150 / 1000 - 1 is slightly less than 0.15 as a double, and cutting off
    // its percentage would give 14.
    EXPECT_EQ(extraPercent(1150, Value::list({1150}), Value::list({1000})), 15);
    EXPECT_EQ(extraPercent(77, prizes, first), 0) << "no prize of the list";
}

TEST(WheelTest, PaysWhatTheServerSays) {
    // "index" holds for each place the number of its bonus, counted from 1, while the server's
    // bonus counts from 0. Bonus 0 is number 1, found at place 2, and pays 10.9 without its
    // fraction. Bonus 3 is number 4 at place 0; its own amount is 0, so the other places pay 30,
    // 10 and 20.
    const Value wheel = *parseJson(R"({"index": [4, 3, 1, 2], "bonus": [10.9, 20, 30, 0]})");
    struct {
        int bonus, place;
        std::vector<WheelStop::Payment> payments;
    } cases[] = {
        {0, 2, {{2, 10}}}, {3, 0, {{1, 30}, {2, 10}, {3, 20}}}, // the first place pays the sum of all others
    };
    for (const auto& [bonus, place, payments] : cases) {
        const WheelStop stop = WheelStop::of(wheel, bonus);
        EXPECT_EQ(stop.place, place);
        EXPECT_EQ(stop.payments, payments);
    }
}

/// The server can answer after the player has left the wheel. The prize must be credited all the same.
using WheelScreenTest = Game;
TEST_F(WheelScreenTest, AnAnswerAfterTheWheelHasClosedIsPaid) {
    put("ui_common", R"({"rotaryTable_ui": {"_layer": 0, "_child": [{"name": "rotaryTableSprite", "_child": [
        {"name": "rotaryTable"}, {"name": "spinButton"}]}]}})");
    put("rotary_table", R"({"1": {"index": [3, 1, 2], "bonus": [10, 20, 0]}})");
    // the test answers instead of a server
    app.conn =
        make<SlotConnection>(SlotConnection::Setup{.debugMode = true}, ServiceSurroundings{app, *app.userData});
    UserData& player = Qel::userData();
    player.setDailyRotaryTable(1);
    auto wheel = make<RotaryTableBonusContext>();
    Qel::contextManager().addContext("wheel", wheel);
    Qel::contextManager().open("wheel");
    for (int i = 0; i < 9; ++i) engine.turn(0.1);
    auto* button = wheel->root()->child<Sprite>("rotaryTableSprite")->child("spinButton");
    TouchEvent touch({.phase = TouchEvent::Phase::began, .global = {}});
    button->dispatch(touch);
    EXPECT_TRUE(wheel->isRunning());
    // The test gives up its own reference first, so that it does not keep the wheel alive after
    // dispose().
    wheel = nullptr;
    Qel::contextManager().dispose("wheel");
    // These turns make 0.45 s, just short of that half second, so the answer below is the first to
    // arrive. It names bonus 1, which is worth 20.
    for (int i = 0; i < 9; ++i) engine.turn(0.05); // the answer of the offline casino takes half a second
    ServiceEvent answer(ServiceEvent::QUERY_RATARY_TABLE, false, 0, 1);
    Qel::conn().rotaryTableBonusService().dispatch(answer);
    EXPECT_EQ(player.coin, 20);
    EXPECT_EQ(player.dailyRotaryTable(), 0) << "the server would refuse another one";
}

TEST(RankTest, ShowsThePlayersOwnPlace) {
    const Value prizes = *parseJson(R"({"1": {"prize": 50}, "99": {"prize": 0}})");
    // The rank counts from 0 and the prize rows from 1. Rank 0 is place 1, whose 50 is a share in
    // ten-thousandths: 100,000 * 50 / 10,000 = 500. Place 99 has a row with prize 0 and shows
    // "$0", but place 51 has no row and shows "0". Beyond 99 the place is only "99+", and false
    // means no standing.
    const std::pair<const char*, OwnStanding> cases[] = {
        {R"({"win": 5000, "rank": 0})", {"$5,000", "1", "$500"}},
        {R"({"win": 7, "rank": 98})", {"$7", "99", "$0"}},
        {R"({"win": 7, "rank": 50})", {"$7", "51", "0"}},
        {R"({"win": 7, "rank": 99})", {"$7", "99+", "0"}},
        {R"({"win": false, "rank": false})", {"-", "-", "0"}},
    };
    for (const auto& [me, own] : cases) {
        const auto board = make<RankData>(Value::object({{"prize", 100'000}, {"me", *parseJson(me)}}));
        EXPECT_EQ(OwnStanding::of(*board, prizes), own) << me;
    }
}

/// The server can pay a ticket late. If it refuses a ticket, the player keeps it.
class TicketWindow : public Game {
protected:
    Casino casino;
    void SetUp() override {
        // The casino is put in front of the existing http before the base class sets up the game.
        platform.http = wayTo(casino, std::move(platform.http));
        Game::SetUp();
        put("ui_lottery_jackpot", R"({"_layer": 0, "_child": []})");
        put("lottery_ticket", R"({"21": {"reward": [10, 20, 900]}})");
    }
    void open(const char* key) {
        Qel::userData().jackpotTicket().set(key, Value::list({11, 21, 101}));
        auto ticket = make<JackpotLotteryTicket>();
        ticket->setArgs(key);
        Qel::popupManager().push(ticket);
        engine.advance(0.5); // until the window is open
    }
};

TEST_F(TicketWindow, ALateAnswerIsPaidOnce) {
    const UserData& player = Qel::userData();
    // The answer takes longer than the 18.5 s after which the first window is gone, but comes
    // before the 22 s reached with the second one open. Its 10 coins must be credited although its
    // window no longer exists, and the second window must not take them for its own prize.
    casino.latency = 60 * 20;
    casino.reply(16, R"([{"ticketReward": 10}])");
    open("a");
    engine.advance(18);
    EXPECT_EQ(Qel::popupManager().current(), nullptr) << "nobody waits for ever";
    EXPECT_FALSE(player.hasJackpotTicket()) << "nor can it be opened twice";
    open("b");
    engine.advance(3);
    EXPECT_EQ(player.coin, 10) << "for the first";
    casino.latency = 0;
    casino.reply(16, R"([{"ticketReward": 20}])");
    engine.advance(1);
    EXPECT_EQ(player.coin, 10) << "for the second, whose cards still go round";
    EXPECT_TRUE(Qel::popupManager().current());
}

TEST_F(TicketWindow, ARefusedTicketStaysWithThePlayer) {
    // A refusal gives no prize, so the ticket must not be used up. Once the player has dismissed
    // the alert, the window closes too.
    casino.reply(16, "null", 16001);
    open("a");
    EXPECT_TRUE(Qel::userData().hasJackpotTicket());
    platform.alerts->press(0);
    engine.advance(0.1);
    EXPECT_EQ(Qel::popupManager().current(), nullptr);
}

/// The server has paid the prizes that the cards still hide.
TEST_F(TicketWindow, APrizeIsPaidIfAnotherScreenClosesTheTicket) {
    const UserData& player = Qel::userData();
    casino.reply(16, R"([{"ticketReward": 10}])");
    open("a");
    // Half a second after opening, the cards still turn and nothing has been credited. Removing
    // the window has to make up for it.
    Qel::popupManager().remove(*Qel::popupManager().current());
    EXPECT_EQ(player.coin, 10);

    put("weekly_quest", R"({"1": {"id": 1, "reward_ticketId": 21}})");
    put("ui_lottery_ticket", R"({"_layer": 0, "_child": []})");
    auto mission = make<WeeklyQuest>(Qel::services(), 1);
    // The weekly ticket finds its prize in the mission, not in an answer to the window. Its 20 are
    // added to the 10 from above.
    mission->setTicketReward(20);
    auto ticket = make<LotteryTicket>();
    ticket->setArgs(mission);
    Qel::popupManager().push(ticket);
    engine.advance(0.5);
    Qel::popupManager().remove(*ticket);
    EXPECT_EQ(player.coin, 30);
}

using VipTest = Game;
TEST_F(VipTest, ThePointsBarFillsOnceForEachLevel) {
    put("vip", R"({"0": {"vip": 0, "type": 1, "points": 0}, "1": {"vip": 1, "type": 1, "points": 400},
                   "2": {"vip": 2, "type": 1, "points": 1000}, "3": {"vip": 3, "type": 1, "points": 3000}})");
    // The bar covers only the way from one level to the next: 1500 - 1000 = 500 points of 3000 -
    // 1000 = 2000, with 3000 - 1500 = 1500 missing. Level 3 has no next one, so it keeps the span
    // from level 2 and shows it full, however many points there are above 3000.
    EXPECT_EQ(VipInformationContext::progress(2, 1500),
              (VipProgress{.points = 500, .span = 2000, .part = 0.25, .missing = 1500}));
    EXPECT_EQ(VipInformationContext::progress(3, 9000), (VipProgress{.points = 2000, .span = 2000, .part = 1}))
        << "the highest level is full";
}

}
