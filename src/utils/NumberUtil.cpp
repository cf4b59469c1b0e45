/*
 * Formats amounts, percentages and durations as text, and holds the formulas for count-up times,
 * random picks and stage coordinates. The amount functions first scale a value and choose its
 * decimals, then leave rounding, sign and commas to toCurrency. The functions keep no state; the
 * random picks draw from the generator that the caller passes in.
 */
#include "utils/NumberUtil.h"

#include "base/Loose.h"

namespace dunmire::NumberUtil {

/// Limits a value to a number of decimals: rounded (halves away from zero), or cut toward minus infinity.
static double bringTo(double value, int decimals, bool round) {
    // a long double holds the product exactly, up to the number of decimals that the game shows
    long double scale = std::pow(10.0L, decimals), scaled = value * scale;
    long double nearest = std::round(scaled);
    // 2.3 is stored as slightly less than 2.3; without this test it would be cut to 2.2
    bool whole = std::abs(scaled - nearest) <= std::abs(scaled) * 1e-14L;
    // Cutting moves a negative value away from zero: -2.35 with one decimal becomes -2.4.
    return double((round || whole ? nearest : std::floor(scaled)) / scale);
}

static int decimalsOf(double value) {
    std::string text = numberText(value);
    // A text with a negative exponent is a tiny fraction whose digits after the point don't show
    // its real length. 99 puts it above the limit of five in toCurrency.
    if (text.find("e-") != text.npos) return 99;
    size_t point = text.find('.');
    return point == text.npos ? 0 : int(text.size() - point) - 1;
}

std::string toCurrency(double value, const Currency& format) {
    if (!std::isfinite(value)) value = 0;
    std::string digits, fraction;
    if (format.fixed > 0) {
        digits = fmt::format("{:.{}f}", bringTo(value, format.fixed, format.useRound), format.fixed);
        size_t point = digits.find('.');
        // The fraction stays only if it has a digit other than 0: 12.50 keeps ".50", while 12.00
        // becomes 12.
        if (digits.find_first_not_of('0', point + 1) != digits.npos) fraction = digits.substr(point);
        digits.resize(point);
    } else {
        // a value with many decimals has a rounding error from a division: 2.9999999 means 3
        double whole = decimalsOf(value) <= 5 ? std::floor(value)
                       : format.useRound      ? std::floor(value + 0.5)
                                              : std::trunc(value);
        digits = fmt::format("{:.0f}", whole);
    }

    std::string sign;
    // The sign comes off first, so that the commas below count digits only. It is not put back for
    // a plain zero: -0.001 with two decimals is shown as 0.
    if (digits.starts_with('-')) {
        digits.erase(0, 1);
        if (digits != "0" || !fraction.empty()) sign = "-";
    }
    // Going from right to left keeps the positions still to come valid: 1234567 gets a comma at 4,
    // then at 1, which gives 1,234,567.
    for (int at = int(digits.size()) - 3; at > 0; at -= 3) digits.insert(at, format.comma);
    return format.dollarSign + sign + digits + fraction;
}

std::string toShortString(double value, const Short& format) {
    struct Step {
        double least, scale;
        const char* letter;
    };
    constexpr Step BILLION{1e9, 1e9, "B"}, MILLION{1e6, 1e6, "M"}, THOUSAND{1e3, 1e3, "K"};
    std::vector<Step> steps;
    if (format.divisor >= 9)
        steps = {BILLION, MILLION, THOUSAND};
    else if (format.divisor >= 6)
        steps = {{std::pow(10, format.divisor), 1e6, "M"}};
    else if (format.divisor >= 3)
        steps = {MILLION, THOUSAND};

    for (const Step& step : steps) {
        // The negated test also skips NaN, which then reaches the last return and is shown as 0.
        // With divisor 9 and two decimals, 1500000 skips the billions and becomes 1.50M.
        if (!(value >= step.least)) continue;
        std::string letter = format.unit.isNone() ? step.letter : format.unit[step.letter].text();
        return toCurrency(value / step.scale,
                          {.dollarSign = "", .fixed = format.fixed, .useRound = format.useRound}) +
               letter;
    }
    return toCurrency(value, {.dollarSign = "", .useRound = format.useRound});
}

std::string toFixedLenghtString(double value, const FixedLength& format) {
    static constexpr const char* LETTERS[] = {"", "K", "M", "G", "T", "P"};
    int divisions = 0;
    if (value > std::pow(10, format.minUnit)) {
        for (int most = std::min(format.maxUnit, 5); value > 1000 && divisions < most; ++divisions)
            value /= 1000;
    }
    int decimals = 0;
    if (value != std::floor(value)) {
        int length = int(fmt::format("{:.0f}", std::round(value)).size());
        // The digits before the point use up part of the length: 12340 becomes 12.34, has two of
        // five digits there and gets two decimals, so the text is 12.34K. A long whole part can
        // make the number negative, which toCurrency treats as no decimals.
        decimals = std::min(format.floatfixed, format.fixedLenght - length);
    }
    return toCurrency(value, {.dollarSign = "", .fixed = decimals, .useRound = format.useRound}) +
           LETTERS[divisions];
}

std::string convertPercent(double value, int count) {
    // The zeros at the end stay, unlike in toCurrency: 0.5 gives 50.000% with three decimals.
    return fmt::format("{:.{}f}%", bringTo(value * 100, count, true), count);
}

std::string toDigital(int64_t number, int digital) {
    std::string text = std::to_string(number);
    if (int(text.size()) < digital) text.insert(0, digital - text.size(), '0');
    return text;
}

std::string toDays(int64_t seconds, std::string_view dayStr, std::string_view daysStr) {
    int64_t days = seconds / 86400;
    return std::to_string(days).append(days > 1 ? daysStr : dayStr);
}

std::string toTime(int64_t seconds, const Time& format) {
    std::string text = seconds >= 86400 ? toDays(seconds) + " " : "";
    // Hours start again at 0 after each day, because the days already stand in front: 90061
    // seconds give "1 Day 01:01:01".
    text += toDigital(seconds / 3600 % 24, 2) + format.hour + toDigital(seconds / 60 % 60, 2);
    if (format.showSecond) text += format.minute + toDigital(seconds % 60, 2);
    return text;
}

std::string secondsToHoursTime(double seconds, bool showSecond) {
    if (std::isnan(seconds)) return showSecond ? "--:--:--" : "--:--";
    int64_t whole = Value(seconds).wide();
    // Hours are not split into days here, so 90000 seconds give 25:00:00.
    std::string text = toDigital(whole / 3600, 2) + ":" + toDigital(whole / 60 % 60, 2);
    if (showSecond) text += ":" + toDigital(whole % 60, 2);
    return text;
}

std::string secondsToMinutesTime(double seconds) {
    if (std::isnan(seconds)) return "--:--";
    int64_t whole = Value(seconds).wide();
    return toDigital(whole / 60, 2) + ":" + toDigital(whole % 60, 2);
}

std::string secondsToMinutesTimeAndMillisecond(double millisecond) {
    if (std::isnan(millisecond)) return "--:--:--";
    // The last part is hundredths of a second: 65430 milliseconds give 01:05:43.
    return secondsToMinutesTime(millisecond / 1000) + ":" + toDigital(Value(millisecond).wide() % 1000 / 10, 2);
}

// Simulates a counter with 0.05 seconds per step. The increment is 1 at first and grows by 10 at
// step 10, by 100 at step 20 and so on, so large amounts don't take much longer. For 20, nine
// additions of 1 and one of 11 reach the value at step 11, which gives 0.55 seconds.
double getAddTime(double value) {
    int steps = 1;
    double increment = 1, total = 0;
    do {
        total += increment;
        if (++steps % 10 == 0) increment += std::pow(10, steps / 10);
    } while (total < value);
    return steps * 0.05;
}

double getAddTimeByPayout(int payout) {
    // The duration jumps at 5, from 0.24 seconds for 4 to 0.55 for 5, and stays at 4 seconds from
    // 300 on.
    if (payout < 5) return 0.2 + payout * 0.01;
    return payout < 300 ? 0.5 + payout * 0.01 : 4;
}

int64_t getRandomFromRange(int64_t min, int64_t max, Random& random) {
    return int64_t(double(min) + double(max - min + 1) * random.next());
}

int getRandElement(const Value& list, Random& random) { return toInt32(list[random.index(list.size())]); }

size_t getRandIndexByWeight(std::span<const double> weights, Random& random) {
    double total = 0;
    for (double weight : weights) total += weight;
    double place = random.next() * total, sum = 0;
    for (size_t i = 0; i < weights.size(); ++i) {
        sum += weights[i];
        // The strict comparison keeps a weight of 0 from being picked. With weights 1, 0, 3 and a
        // draw of 0.5, the place is 2, the sums are 1, 1, 4, and the result is 2.
        if (sum > place) return i;
    }
    return weights.size();
}

size_t getRandIndexByWeight(const Value& weights, Random& random) {
    std::vector<double> numbers;
    for (const Value& weight : weights.items()) numbers.push_back(weight.number());
    return getRandIndexByWeight(numbers, random);
}

StagePosition toStagePosition(int pointX, int pointY, int stageWidth, int stageHeight) {
    // The area is 3:2. On a 1920 x 1080 screen it is 1620 wide and starts at 150, so the point
    // (960, 540) becomes (480, 320).
    int width = stageHeight * 3 / 2, left = (stageWidth - width) / 2;
    if (width <= 0) return {0, 0}; // there is no screen yet
    return {float(pointX - left) * 960 / float(width), float(pointY) * 640 / float(stageHeight)};
}

}
