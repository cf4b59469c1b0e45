/*
 * Checks the texts for amounts, percentages and times, the seconds that a count-up takes, and
 * random choices from lists. Where chance is involved the caller passes its source, which lets a
 * test fix the draw and foretell the choice.
 */
#include "utils/NumberUtil.h"
#include "utils/ArrayUtil.h"

namespace dunmire {

using namespace NumberUtil;

TEST(NumberUtil, FormatsAmountsAndTimes) {
    // Cuts surplus digits instead of rounding: 123456 becomes 123.45K, not 123.46K.
    const FixedLength cut{.useRound = false};
    // Without decimals an amount is cut, except for a tiny shortfall: 2.5 gives 2, but 2.9999999
    // gives 3. Decimals that round to zero are dropped, so 2.999 with two of them is 3. 1e18 / 7
    // ends in 864 because doubles of that size lie 16 apart. A rounded short amount keeps its
    // unit: 999999 is 1,000K. The last function takes milliseconds: 61234 is 1 minute, 1 second
    // and 23 hundredths.
    const std::pair<std::string, std::string> cases[] = {
        {toCurrency(1234567), "$1,234,567"},
        {toCurrency(-123, ""), "-123"},
        {toCurrency(-123456), "$-123,456"},
        {toCurrency(2.5, ""), "2"},
        {toCurrency(2.9999999, ""), "3"},
        {toCurrency(0.999999), "$1"},
        {toCurrency(1e18 / 7, ""), "142,857,142,857,142,864"},
        {toCurrency(NAN, ""), "0"},
        {toCurrency(1234.5, {.dollarSign = "", .fixed = 2}), "1,234.50"},
        {toCurrency(12, {.dollarSign = "", .fixed = 2}), "12"},
        {toCurrency(2.999, {.dollarSign = "", .fixed = 2}), "3"},
        {toCurrency(2.567891, {.dollarSign = "", .fixed = 2}), "2.57"},
        {toCurrency(0.125, {.dollarSign = "", .fixed = 2}), "0.13"},
        {toCurrency(-2.5, {.dollarSign = "", .fixed = 1}), "-2.5"},
        {toCurrency(1500.5, {.fixed = 2, .useRound = false}), "$1,500.50"},
        {toShortString(999, {.divisor = 3}), "999"},
        {toShortString(1234, {.divisor = 3}), "1.23K"},
        {toShortString(999999, {.divisor = 3}), "1,000K"},
        {toShortString(1500000, {.divisor = 3}), "1.50M"},
        {toShortString(5e9, {.divisor = 3}), "5,000M"},
        {toShortString(5e9, {.divisor = 9}), "5B"},
        {toShortString(5e9, {.divisor = 9, .unit = Value::object({{"B", " bn"}})}), "5 bn"},
        {toShortString(12345678, {.divisor = 6}), "12.35M"},
        {toShortString(1234567, {.divisor = 7}), "1,234,567"},
        {toShortString(12345678, {.divisor = 7}), "12.35M"},
        {toShortString(123456789, {}), "123,456,789"},
        {toShortString(1250, {.divisor = 3, .fixed = 1, .useRound = false}), "1.2K"},
        {toShortString(2300, {.divisor = 3, .fixed = 1, .useRound = false}), "2.3K"},
        {toShortString(1234.5, {.divisor = 3, .fixed = 0}), "1K"},
        {toShortString(1999999, {.divisor = 9, .useRound = false}), "1.99M"},
        {toFixedLenghtString(999, cut), "999"},
        {toFixedLenghtString(1000, cut), "1,000"},
        {toFixedLenghtString(1001, cut), "1K"},
        {toFixedLenghtString(123456, cut), "123.45K"},
        {toFixedLenghtString(1234567, cut), "1.23M"},
        {toFixedLenghtString(2e18, cut), "2,000P"},
        {convertPercent(0.12345), "12.345%"},
        {toDigital(-5, 4), "00-5"},
        {toTime(3725), "01:02:05"},
        {toTime(86400), "1 Day 00:00:00"},
        {toTime(200000), "2 Days 07:33:20"},
        {toTime(90061, {.showSecond = false}), "1 Day 01:01"},
        {toDays(50000), "0 Day"},
        {secondsToHoursTime(90061), "25:01:01"},
        {secondsToHoursTime(NAN), "--:--:--"},
        {secondsToMinutesTime(3725), "62:05"},
        {secondsToMinutesTimeAndMillisecond(61234), "01:01:23"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(NumberUtil, CountingUpTakesLongerForLargerAmounts) {
    // An amount that is not a number takes as long as 0. From 1000 on, each further power of ten
    // adds half a second: 1.4 at 1e3, 1.9 at 1e4, 2.9 at 1e6.
    const std::pair<double, double> cases[] = {{NAN, 0.1}, {0, 0.1},    {2, 0.15},  {5, 0.3},
                                               {10, 0.55}, {100, 0.95}, {1e3, 1.4}, {1e4, 1.9},
                                               {1e6, 2.9}, {1e9, 4.4},  {1e12, 5.9}};
    for (auto [value, seconds] : cases) EXPECT_NEAR(getAddTime(value), seconds, 1e-9) << value;
    const std::pair<int, double> payouts[] = {{4, 0.24}, {5, 0.55}, {299, 3.49}, {300, 4}};
    for (auto [payout, seconds] : payouts) EXPECT_NEAR(getAddTimeByPayout(payout), seconds, 1e-9) << payout;
}

TEST(NumberUtil, DrawsByWeight) {
    double draw = 0;
    Random random([&] { return draw; });
    const std::vector<double> weights{1, 0, 3};
    // The weights add up to 4, so 0.2499 falls at 0.9996, inside the first weight, and 0.25 falls
    // at 1, just past it. The weight of 0 is skipped.
    for (auto [next, position] : {std::pair(0.0, 0), {0.2499, 0}, {0.25, 2}, {0.9999, 2}}) {
        draw = next;
        EXPECT_EQ(getRandIndexByWeight(weights, random), size_t(position)) << next;
    }
    // If all weights are 0 the answer is the length of the list, one past its last position, so a
    // caller has to check it before using it as an index.
    EXPECT_EQ(getRandIndexByWeight(Value::list({0, 0}), random), 2u);
    EXPECT_EQ(getRandElement(Value::list(), random), 0);
    EXPECT_EQ(getRandomFromRange(3, 5, random), 5);

    std::vector<int> list{1, 2, 3, 4, 5};
    // Cuts neighbours out of the list from a drawn position on. The draw is still 0.9999, which
    // gives position 4 of 5, where just one of the two asked for is left.
    EXPECT_EQ(ArrayUtil::spliceRandom(list, random, 2), std::vector<int>{5});
    EXPECT_EQ(list.size(), 4u);
    list.clear();
    EXPECT_TRUE(ArrayUtil::spliceRandom(list, random, 2).empty());

    Random real(7);
    std::map<std::vector<int>, int> orders;
    for (int i = 0; i < 6000; ++i) ++orders[ArrayUtil::shuffle(std::vector<int>{1, 2, 3}, real)];
    EXPECT_EQ(orders.size(), 6u);
    // Six orders share 6000 shuffles. By chance alone a count strays from 1000 by about 29, so 150
    // is a wide margin.
    for (const auto& [order, count] : orders) EXPECT_NEAR(count, 1000, 150);
}

}
