#pragma once
#include "base/Random.h"
#include "base/Value.h"

#include <span>
#include <string>

namespace dunmire {

/// Texts for amounts and times, the duration in which an amount counts up, and weighted random picks.
namespace NumberUtil {

struct Currency {
    std::string dollarSign = "$";
    std::string comma = ",";
    int fixed = 0;        ///< number of decimals; they are left out if all are 0
    bool useRound = true; ///< false: the last decimal is cut, not rounded
};
std::string toCurrency(double value, const Currency& format = {});
inline std::string toCurrency(double value, const char* dollarSign) {
    return toCurrency(value, {.dollarSign = dollarSign});
}

struct Short {
    /// Shortens large amounts. 9: thousands to billions; 3: thousands to millions; 6 to 8: only millions, from
    /// 10^divisor on; less than 3: never.
    int divisor = 0;
    int fixed = 2;
    bool useRound = true;
    Value unit = {}; ///< letters that replace "B", "M" and "K"
};
std::string toShortString(double value, const Short& format);

struct FixedLength {
    int fixedLenght = 5; ///< approximate number of digits
    int floatfixed = 2;  ///< greatest number of decimals
    int minUnit = 0;     ///< amounts up to 10^minUnit are not shortened
    int maxUnit = 5;     ///< greatest number of divisions by 1000
    bool useRound = true;
};
std::string toFixedLenghtString(double value, const FixedLength& format = {});

std::string convertPercent(double value, int count = 3);
/// The number with leading zeros, at least `digital` digits.
std::string toDigital(int64_t number, int digital);

struct Time {
    std::string hour = ":", minute = ":"; ///< texts after the hours and after the minutes
    bool showSecond = true;
};
std::string toDays(int64_t seconds, std::string_view dayStr = " Day", std::string_view daysStr = " Days");
/// The time as text. From one day on, the number of days stands first.
std::string toTime(int64_t seconds, const Time& format = {});
// NaN, an unknown time, is shown as "--:--".
std::string secondsToHoursTime(double seconds, bool showSecond = true);
std::string secondsToMinutesTime(double seconds);
std::string secondsToMinutesTimeAndMillisecond(double millisecond);

/// Duration in seconds in which an amount counts up from 0.
double getAddTime(double value);
double getAddTimeByPayout(int payout);

/// A random integer from min to max, both included.
int64_t getRandomFromRange(int64_t min, int64_t max, Random& random);
/// A random element of a list, as an integer; 0 if the list is empty.
int getRandElement(const Value& list, Random& random);
/// A random position, drawn by weight; the list's length if no weight is above 0.
size_t getRandIndexByWeight(std::span<const double> weights, Random& random);
size_t getRandIndexByWeight(const Value& weights, Random& random);

/// Converts coordinates of the screen to the 960 x 640 area of the layouts, which has the screen's height and
/// lies in its middle.
struct StagePosition {
    float x, y;
};
StagePosition toStagePosition(int pointX, int pointY, int stageWidth, int stageHeight);

}

}
