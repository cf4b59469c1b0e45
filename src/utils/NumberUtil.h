#pragma once
#include "base/Random.h"
#include "base/Value.h"

#include <span>
#include <string>

namespace dunmire {

/// How amounts and times read everywhere in the game, how long an amount counts up, and weighted draws.
namespace NumberUtil {

struct Currency {
    std::string dollarSign = "$";
    std::string comma = ",";
    int fixed = 0;        ///< decimals; shown only when one of them is not 0
    bool useRound = true; ///< else the last decimal is cut
};
std::string toCurrency(double value, const Currency& format = {});
inline std::string toCurrency(double value, const char* dollarSign) {
    return toCurrency(value, {.dollarSign = dollarSign});
}

struct Short {
    /// 9 shortens from thousands to billions, 3 from thousands to millions, 6 to 8 only millions from
    /// 10^divisor on, anything less nothing.
    int divisor = 0;
    int fixed = 2;
    bool useRound = true;
    Value unit = {}; ///< other letters, by "B", "M" and "K"
};
std::string toShortString(double value, const Short& format);

struct FixedLength {
    int fixedLenght = 5; ///< digits to keep, more or less
    int floatfixed = 2;  ///< decimals at most
    int minUnit = 0;     ///< shortened only above 10^minUnit
    int maxUnit = 5;     ///< times divided by 1000 at most
    bool useRound = true;
};
std::string toFixedLenghtString(double value, const FixedLength& format = {});

std::string convertPercent(double value, int count = 3);
/// With zeros in front.
std::string toDigital(int64_t number, int digital);

struct Time {
    std::string hour = ":", minute = ":"; ///< what stands behind them
    bool showSecond = true;
};
std::string toDays(int64_t seconds, std::string_view dayStr = " Day", std::string_view daysStr = " Days");
/// From one day on with the days in front.
std::string toTime(int64_t seconds, const Time& format = {});
// NaN, a time that is not known yet, shows as "--:--".
std::string secondsToHoursTime(double seconds, bool showSecond = true);
std::string secondsToMinutesTime(double seconds);
std::string secondsToMinutesTimeAndMillisecond(double millisecond);

/// Seconds in which an amount counts up from 0.
double getAddTime(double value);
double getAddTimeByPayout(int payout);

/// Both limits included.
int64_t getRandomFromRange(int64_t min, int64_t max, Random& random);
/// One element of a list, as a whole number; 0 when the list is empty.
int getRandElement(const Value& list, Random& random);
/// A position, as likely as its weight; the list's length when no weight is above 0.
size_t getRandIndexByWeight(std::span<const double> weights, Random& random);
size_t getRandIndexByWeight(const Value& weights, Random& random);

/// From the screen to the 960 x 640 area on which layouts are drawn: as high as the screen, in its middle.
struct StagePosition {
    float x, y;
};
StagePosition toStagePosition(int pointX, int pointY, int stageWidth, int stageHeight);

}

}
