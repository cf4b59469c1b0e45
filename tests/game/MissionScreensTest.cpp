// What the screens of missions and rewards decide.
#include "views/scene/popups/LotteryTicket.h"

namespace dunmire {

TEST(TicketTest, TheWeeklyTicketStopsWhereThePrizeWasBroughtIn) {
    const std::vector<TicketSlide> expected = {
        {1.5, ease::in}, {0.3}, {0.3}, {.seconds = 0.3, .bringsPrize = true}, {1.5, ease::outBack}};
    EXPECT_EQ(ticketSlides(1, 3), expected);
}

TEST(TicketTest, TheJackpotTicketSlowsDownAtTheEnd) {
    std::string seconds;
    for (int left = 6; left > 0; --left) {
        const TicketSlide slide = ticketSlide(left, left == 6, 4);
        seconds += fmt::format("{}{} ", slide.seconds, slide.bringsPrize ? "!" : "");
    }
    EXPECT_EQ(seconds, "1.5 0.2 0.2 1.5 1.5! 1.5 ");
}

TEST(TicketTest, ExtraIsWhatTheFirstTicketWouldNotHavePaid) {
    const Value prizes = Value::list({1000, 2000, 5000}), first = Value::list({500, 1000, 5000});
    EXPECT_EQ(extraPercent(2000, prizes, first), 100);
    EXPECT_EQ(extraPercent(5000, prizes, first), 0);
    EXPECT_EQ(extraPercent(1150, Value::list({1150}), Value::list({1000})), 15);
    EXPECT_EQ(extraPercent(77, prizes, first), 0) << "no prize of the list";
}

}
