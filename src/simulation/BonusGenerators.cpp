/*
 * Draws the list of numbers that describes one bonus game. The lookup at the end turns a machine's
 * id into a function; the caller hands that a BonusDraw, from which it takes the settings, the
 * number of symbols and the random source. Some functions cut a drawn total into parts, some draw
 * from ranges, and some pick values by weight. What a position in the list means depends on the
 * function: it can be a score, a count, a kind, or a 0 that marks a passed level.
 */
#include "simulation/BonusGenerators.h"

#include "base/Loose.h"
#include "definition/SlotId.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

#include <stdexcept>

namespace dunmire {

using Values = BonusDraw::Values;

constexpr int TRIES = 1000; // of draws that a careless table could repeat for ever

Value BonusDraw::entry(const Value& list, int position) {
    return list.isObject() ? list[std::to_string(position)] : list[position];
}

Value BonusDraw::lastRow(const Value& list, int position) {
    position = std::max(position, 0);
    while (position > 0 && entry(list, position).isNone()) --position;
    return entry(list, position);
}

double BonusDraw::below(double low, double high) { return std::trunc(low + (high - low) * random.next()); }

double BonusDraw::within(double low, double high) {
    return double(NumberUtil::getRandomFromRange(int64_t(low), int64_t(high), random));
}

int BonusDraw::weighted(const Value& weights) { return int(NumberUtil::getRandIndexByWeight(weights, random)); }

Values BonusDraw::many(double howMany, const Value& values, const Value& weights) {
    Values list;
    for (int i = 0; i < howMany; ++i) list.push_back(one(values, weights));
    return list;
}

// Cuts the total into parts whose sum is the total again. With total 10, three parts, max 10, min
// 2 and 0.5 from each random draw, the first part is 6, the second is limited to 4 - 2 = 2, and
// the third is 3, taken from the first. The 2 left over then goes to the first two parts: 4, 3, 3.
Values BonusDraw::getArgs(Split split) {
    double rest = split.total;
    Values list;
    for (int i = 0; i < split.parts; ++i) {
        if (rest > split.min) {
            double part = std::trunc(random.next() * (split.max - split.min)) + split.min;
            // A part that is too big leaves exactly min behind, so the following parts come from
            // splitting the largest one.
            list.push_back(part > rest ? rest - split.min : part);
            rest -= list.back();
        } else if (list.empty()) {
            list.push_back(std::exchange(rest, 0));
        } else {
            double& largest = *std::ranges::max_element(list);
            double part = std::trunc(random.next() * (largest - 1 - split.min)) + split.min;
            // When the largest part is small, the drawn number can exceed it; the clamp keeps both
            // pieces from going below 0.
            part = std::clamp(part, 0.0, largest);
            largest -= part;
            list.push_back(part);
        }
    }
    if (list.empty()) return list;
    double share = std::trunc(rest / double(list.size()));
    rest -= share * double(list.size());
    // The whole share goes to every part, and the remainder as 1 each to the first ones: 7 over
    // three parts adds 3, 2, 2.
    for (double& part : list) part += share + (rest-- > 0 ? 1 : 0);
    return list;
}

double BonusDraw::getVoodooOneRound(double totalScore, int roundIndex) {
    Value rule = lastRow(), rounds = rule["resultProb"], result = rule["result"];
    int drawn = weighted(rounds[std::min(roundIndex, int(rounds.size()) - 1)]);
    if (drawn == 0) return below(result[0].get<double>("min"), result[0].get<double>("max"));
    return (std::trunc(result[drawn].number()) - 1) * totalScore;
}

namespace {

// --- a total, cut into parts

/// In the tables of some machines, entry 5 holds something else than the row for eight symbols.
constexpr int LAST_ROW = 4;

double total(BonusDraw& draw) { return draw.below(draw.lastRow()); }

Values split(BonusDraw& draw, int parts) {
    double sum = total(draw);
    return draw.getArgs({.parts = parts, .total = sum, .max = sum});
}

// Entry 5 holds, by row, the weights of 0, 1, 2 and more extra parts. The row is limited first,
// because a lookup by the plain count could run into entry 5 and take these weights for a range: 8
// symbols on 3 rows would ask for position 5.
Values getHalloween(BonusDraw& draw) {
    const int row = std::min(draw.count - draw.rows, LAST_ROW);
    const int parts = draw.count + draw.weighted(BonusDraw::lastRow(draw.entry(5), row));
    const double sum = draw.below(BonusDraw::lastRow(draw.payout, row));
    return draw.getArgs({.parts = parts, .total = sum, .max = sum});
}

Values getAbyss(BonusDraw& draw) { return split(draw, draw.count); }
Values getCreature(BonusDraw& draw) { return split(draw, draw.count - 1 + int(draw.random.index(3))); }

Values getSewer(BonusDraw& draw) {
    // Of the four numbers -1 to 2, two lead to no extra part, so that is twice as likely as one
    // more or two more.
    int more = int(draw.random.index(4)) - 1;
    return split(draw, draw.count + std::max(more, 0));
}

// A part is limited to an even share of the highest total: 1000 and 5 parts give 200. What the
// limited parts leave over is spread by getArgs.
Values getHanselAndGretel(BonusDraw& draw) {
    int parts = draw.count + int(draw.random.index(4));
    return draw.getArgs(
        {.parts = parts, .total = total(draw), .max = std::trunc(draw.lastRow()[1].number() / parts)});
}

Values getSnow(BonusDraw& draw) {
    double rest = total(draw);
    Values list;
    for (int i = 0; i < 2; ++i) {
        // From a rest of 100 this takes 3 to 98. The third value is whatever the first two leave,
        // which keeps the sum equal to the total.
        list.push_back(std::trunc(draw.random.next() * (rest - 4) + 3));
        rest -= list.back();
    }
    list.push_back(rest);
    return list;
}

// Takes values until no more than the least value is left. That remainder is not handed out, and
// the last value may be more than what was left, so the sum only comes near the drawn total. The
// limit on the size ends the loop if the values are 0 and the rest doesn't shrink.
Values getHell(BonusDraw& draw) {
    Value row = draw.lastRow();
    double least = row[2].number();
    Values list;
    for (double rest = total(draw); rest > least && list.size() < TRIES; rest -= list.back())
        list.push_back(draw.below(least, row[3].number()));
    return list;
}

Values getHospital(BonusDraw& draw) {
    Value row = draw.lastRow();
    double rest = draw.within(row[0].number(), row[1].number());
    Values list;
    for (double missing = draw.within(row[2].number(), row[3].number()); missing > 0; --missing) {
        // Each part takes 10 to 90 percent of what is left, 100 to 899 of 1000, and the last one
        // takes everything, so that the sum is the total.
        list.push_back(missing == 1 ? rest : std::trunc(draw.random.next() * rest * 0.8 + rest * 0.1));
        rest -= list.back();
    }
    std::ranges::sort(list);
    return list;
}

/// Some places stay empty; a total is shared among the others.
Values getChineseZombie(BonusDraw& draw) {
    Value row = draw.lastRow();
    double low = row[0].number(), high = row[1].number(), count = draw.count;
    double middle = low + high - row[2].number();
    bool isLow = draw.random.next() < (middle - low) / (high - low);
    double rest = isLow ? draw.below(low, middle) : draw.below(middle, high);

    // For 5 symbols this is 1 to 3. It is an upper limit: a place is skipped with a chance of one
    // half while zeros remain, so fewer may stay empty.
    double zeros = std::trunc(draw.random.next() * (count / 2) + 1);
    double least = std::trunc(low / count - zeros), most = std::trunc(high / count - zeros);
    Values list(draw.count);
    double filled = 0;
    for (double& place : list) {
        if (zeros > 0 && draw.random.next() > 0.5) {
            --zeros;
            continue;
        }
        // The lower limit may be negative and the drawn value may pass the rest; the clamp keeps
        // the place at 0 or more and the rest from going negative.
        place = std::clamp(draw.below(least, most), 0.0, rest);
        rest -= place;
        filled += place > 0;
    }
    if (list.empty()) return list;
    // Without a filled place the loop below would divide by zero and never end, so one random
    // place takes the whole total.
    if (filled == 0) {
        list[draw.random.index(list.size())] = rest;
        return list;
    }
    // The first pass gives the even share, later passes 1 each until nothing is left: 8 for three
    // places adds 2 to each, then 1 to the first two.
    for (double share = std::trunc(rest / filled); rest > 0; share = 1) {
        for (double& place : list) {
            double part = place > 0 ? std::min(share, rest) : 0;
            place += part;
            rest -= part;
        }
    }
    return list;
}

// --- values from ranges

Values getDracula(BonusDraw& draw) {
    // The row holds four limits; value i lies between limit i and the next, so rising limits give
    // rising values.
    Value row = draw.lastRow();
    Values list;
    for (int i = 0; i < 3; ++i)
        list.push_back(row.isNone() ? draw.below(10, 20) : draw.below(row[i].number(), row[i + 1].number()));
    return list;
}

Values getToxic(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list;
    for (int i = 0; i < 3; ++i) list.push_back(draw.within(row[1].number(), row[0].number()));
    return list;
}

Values getTorture(BonusDraw& draw) {
    Value row = draw.lastRow();
    double step = row[0].number();
    // Drawing in steps gives a multiple of the step: step 50 with limits 100 and 500 draws 2 to 9
    // steps, so 100 to 450.
    return {step * draw.below(std::trunc(row[1].number() / step), std::trunc(row[2].number() / step))};
}

Values getCircus(BonusDraw& draw) {
    const Value factors = draw.entry(1);
    Values list;
    for (int i = 0; i < draw.count; ++i)
        list.push_back(NumberUtil::getRandElement(draw.entry(0), draw.random) *
                       BonusDraw::lastRow(factors, i).number());
    return list;
}

Values getSuccubus(BonusDraw& draw) {
    Value row = draw.lastRow();
    double count = row[2].number(), factor = draw.random.chance(row[3].number()) ? 2 : 1;
    // The upper limit is halved because all values may be doubled: with 1000, 4000 and 5 values
    // each is 200 to 399, and even doubled it stays below 4000 / 5.
    double low = std::trunc(row[0].number() / count), high = std::trunc(row[1].number() / 2 / count);
    Values list;
    for (int i = 0; i < count; ++i) list.push_back(draw.below(low, high) * factor);
    return list;
}

Values getMedusa(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list{draw.below(row)};
    // Entry 4 is the chance of one value and entry 5 that of two; what remains gives a third, the
    // sum of both. With 0.6 and 0.3, a draw of 0.7 gives two values and 0.95 gives three.
    double drawn = draw.random.next() - row[4].number();
    if (drawn < 0) return list;
    list.push_back(draw.below(row[2].number(), row[3].number()));
    if (drawn >= row[5].number()) list.push_back(list[0] + list[1]);
    return list;
}

/// The keys are the weights of their ranges.
Values getGhostMetro(BonusDraw& draw) {
    double sum = 0;
    for (const auto& [weight, range] : draw.payout.entries()) sum += toNumber(weight);
    double place = std::trunc(sum * draw.random.next());
    for (const auto& [weight, range] : draw.payout.entries()) {
        place -= toNumber(weight);
        if (place < 0) return {draw.below(range)};
    }
    return {};
}

/// Ranges by number of symbols, then the chances that all nine boxes are filled.
Values getSeaMonster(BonusDraw& draw) {
    // The last entry holds the chances, so the ranges end one before it and higher counts use the
    // last range. The first range is for three symbols.
    int last = int(draw.payout.size()) - 1, row = std::min(draw.count - 3, last - 1);
    bool hasAll = draw.random.next() <= draw.entry(last)[row].number();
    Values list;
    for (int i = 0; i < (hasAll ? 9 : draw.count); ++i) list.push_back(draw.below(draw.entry(row)));
    return list;
}

Values getToyStorage(BonusDraw& draw) {
    Value row = BonusDraw::lastRow(draw.payout, std::min(draw.count - draw.rows, LAST_ROW));
    Values list;
    for (double missing = draw.within(row[0].number(), row[1].number()); missing > 0; --missing)
        list.push_back(draw.below(draw.entry(5)));
    return list;
}

Values getEvilritual(BonusDraw& draw) {
    Value row = draw.lastRow(), limits = row["score"];
    int band = draw.weighted(row["prob"]);
    return {draw.within(limits[band].number(), limits[band + 1].number())};
}

// --- values by weight

Values getZombieBonusArgs(BonusDraw& draw) {
    // Counts and kinds use the same row; more symbols than the table has rows use its last one.
    const int row = std::min(draw.count - draw.rows, int(draw.payout["count"].size()) - 1);
    Values list;
    for (int i = 0; i < draw.payout["count"][row].number(); ++i) {
        Value kind = draw.payout["zombie"][draw.weighted(draw.payout["prob"][row])];
        list.push_back(draw.below(kind["score"][draw.weighted(kind["scoreProb"])]));
    }
    return list;
}

Values getZombieSurvival(BonusDraw& draw) {
    Values list = getZombieBonusArgs(draw);
    list.insert(list.begin(),
                BonusDraw::lastRow(draw.payout["survivalScore"], draw.count - draw.rows).number());
    return list;
}

Values getVoodoo(BonusDraw& draw) {
    Value chances = draw.lastRow()["roundProb"];
    Values list;
    double sum = 0;
    for (int round = 0; round < int(chances.size()); ++round) {
        // A round is played only if its chance comes up, and the first miss ends the game, even
        // before round one. The sum is carried on because a later round can multiply it.
        if (draw.random.next() * 100 > chances[round].number()) break;
        list.push_back(draw.getVoodooOneRound(sum, round));
        sum += list.back();
    }
    return list;
}

Values getDragon(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list;
    for (int i = 0; i < draw.count; ++i)
        list.push_back(draw.within(row.get<double>("min"), row.get<double>("max")));
    double sum = ArrayUtil::sum(list);
    // The multiple is stored as the amount it adds, so that the sum of the list is already the
    // final score: 200 times 3 appends 400, and a multiple of 1 appends 0.
    list.push_back(sum * draw.one(row["resultMultiple"], row["resultMultipleProb"]) - sum);
    return list;
}

Values getHorseman(BonusDraw& draw) {
    Value picks = draw.payout["pick"];
    Values list;
    for (const Value& pick : picks.items()) {
        list.push_back(NumberUtil::getRandElement(draw.payout["multiple"], draw.random));
        // The chance is checked after the value, so the first pick gives one in any case, and the
        // number of picks limits the list.
        if (!draw.random.chance(pick.get<double>("nextProb"))) break;
    }
    return list;
}

/// Wild reels, then the free spins of each pick.
Values getChristmas2(BonusDraw& draw) {
    double picks = draw.one(draw.payout["pickCount"], draw.payout["pickProb"]);
    Values list{draw.one(draw.payout["wildReels"], draw.payout["wildProb"])};
    for (int i = 0; i < picks; ++i)
        list.push_back(NumberUtil::getRandElement(draw.payout["freespins"][i], draw.random));
    return list;
}

/// What the wheel stops on, then how much of it.
Values getAmusementPark(BonusDraw& draw) {
    const Value& of = draw.payout;
    switch (draw.weighted(of["typeProb"])) {
    case 0: return {0, draw.one(of["score"], of["scoreProb"])};
    case 1: return {1, draw.one(of["lucky"], of["luckyProb"])};
    case 2: return {2, draw.below(of["jackpot"])};
    default: throw std::runtime_error("getAmusementPark not found type");
    }
}

Values getWerewolf(BonusDraw& draw) {
    Value row = draw.lastRow(), ends = row["prob"];
    double value = draw.below(row["base"]);
    Values list;
    for (const Value& end : ends.items()) {
        // The end is checked before the value is added, so the list can be empty. A base of 50
        // grows to 50, 100, 200.
        if (draw.random.chance(end.number())) break;
        list.push_back(value);
        value *= 2;
    }
    return list;
}

Values getChineseZombie2(BonusDraw& draw) {
    const Value& of = draw.payout;
    const int row = draw.count - draw.rows;
    return {BonusDraw::lastRow(of["count"], row).number(),
            draw.one(of["multiply"], BonusDraw::lastRow(of["multiplyProb"], row))};
}

Values getNightmare(BonusDraw& draw) {
    return {BonusDraw::lastRow(draw.payout["count"], draw.count - draw.rows).number(),
            double(draw.weighted(draw.payout["prob"]))};
}

Values getRainforest(BonusDraw& draw) { return {BonusDraw::lastRow(draw.payout, draw.count - 6).number()}; }
// Two counts share an entry: 5 and 6 use the first, 7 and 8 the second.
Values getJackAndTheBeanstalk(BonusDraw& draw) {
    return {BonusDraw::lastRow(draw.payout, (draw.count - 5) / 2).number()};
}

Values getDoctorPlague(BonusDraw& draw) {
    Value scores = draw.payout["score"];
    Values list;
    for (int i = 1; i <= draw.count; ++i) {
        Value weights = draw.payout[fmt::format("prob{}", i)];
        // A position drawn from a longer list of weights could lie beyond the scores, so both must
        // have the same length.
        if (!weights.isList() || weights.size() != scores.size())
            throw std::runtime_error(fmt::format("DoctorPlague Bonus設定錯誤: prob{}", i));
        list.push_back(draw.one(scores, weights));
    }
    std::ranges::sort(list);
    return list;
}

Values getZombie3(BonusDraw& draw) {
    int result = draw.weighted(draw.payout["result"]);
    return {double(result + 1), draw.payout["score"][result].number()};
}

/// A second wheel turns when the first shows nothing.
Values getBanshee(BonusDraw& draw) {
    const Value& of = draw.payout;
    auto reward = [&](double sector) { return sector > 0 ? of["reward"][int(sector)].number() : 0; };
    double sector = draw.one(of["roulette1"], of["roulette1Prob"]);
    Values list{reward(sector)};
    // Sector 0 shows nothing. A list of one value means that the first wheel stopped on a reward;
    // otherwise it is 0 followed by what the second wheel gives, which can be 0 too.
    if (sector == 0) list.push_back(reward(draw.one(of["roulette2"], of["roulette2Prob"])));
    return list;
}

// The plan counts the games left for each entry, and they are used up from the first on: 0, 2, 1
// gives entry 1 twice, then entry 2, then an empty list. The count is lowered in the BonusDraw
// that was passed in, so the plan must be carried over to the next game.
Values getChristmas2019(BonusDraw& draw) {
    for (size_t i = 0; i < draw.coinPlan.size(); ++i) {
        double left = draw.coinPlan[i].number();
        if (left <= 0) continue;
        draw.coinPlan.set(i, left - 1);
        return draw.many(draw.payout["coinCount"][i].number(), draw.payout["score"], draw.payout["scoreProb"]);
    }
    return {};
}

Values getWizardOfOz(BonusDraw& draw) {
    const Value& of = draw.payout;
    // the bonus game reads the row of this number, too
    int row = draw.count;
    while (row > draw.rows && !of.has(fmt::format("count{}", row))) --row;
    double factor = draw.one(of["multiply"], of["multiplyProb"]);
    double times = draw.one(of[fmt::format("count{}", row)], of[fmt::format("prob{}", row)]);
    Values list{double(row)};
    for (int i = 0; i < times; ++i) list.push_back(factor);
    return list;
}

Values getRagnarok(BonusDraw& draw) { return {double(draw.weighted(draw.payout["prob"]))}; }

Values getAlice(BonusDraw& draw) {
    Value counts = draw.payout["count"];
    int drawn = 0, tries = 0;
    // Draws again until the count is high enough for the symbols. The counter reaches its limit
    // only if the last draw failed too; then the entry with the highest count is taken.
    do drawn = draw.weighted(draw.payout["prob"]);
    while (counts[drawn].number() < draw.count && ++tries < TRIES);
    if (tries == TRIES) {
        auto less = [](const Value& a, const Value& b) { return a.number() < b.number(); };
        drawn = int(std::ranges::max_element(counts.items(), less) - counts.items().begin());
    }
    return {draw.payout["score"][drawn].number()};
}

Values getCthulhu(BonusDraw& draw) {
    const Value& of = draw.payout;
    int reels = draw.weighted(of["reelProb"]) + 1;
    Values list = draw.many(draw.below(of["coinCount"][reels - 1]), of["score"], of["prob"]);
    if (reels == 4) list.push_back(of.get<double>("extra"));
    return list;
}

Values getUndeadHarbor(BonusDraw& draw) { return draw.many(1, draw.payout["score"], draw.payout["prob"]); }

Values getMaya(BonusDraw& draw) {
    const Value& of = draw.payout;
    int result = draw.weighted(of["prob"]);
    Values list = draw.many(of["count"][result].number(), of["score"], of["scoreProb"]);
    // Appends what the multiple adds to the coins: 120 and 3 give 240. Without the lower limit a
    // multiple of 0 would take the coins away again.
    list.push_back(ArrayUtil::sum(list) * std::max(of["multiple"][result].number() - 1, 0.0));
    return list;
}

Values getHauntedDoll(BonusDraw& draw) {
    Value scores = draw.payout["score"];
    int count = std::min(draw.weighted(draw.payout["prob"]) + 1, int(scores.size()));
    Values list;
    for (int i = 0; i < count; ++i) list.push_back(scores[i].number());
    return list;
}

Values coins(BonusDraw& draw) {
    const Value& of = draw.payout;
    return draw.many(draw.one(of["count"], of["prob"]), of["score"], of["scoreProb"]);
}

Values getMagicLamp(BonusDraw& draw) {
    Values list = coins(draw);
    if (draw.random.chance(draw.payout.get<double>("jpProb")))
        list.push_back(draw.one(draw.payout["jpScore"], draw.payout["jpScoreProb"]));
    return list;
}

Values getWaxMuseumBonus(BonusDraw& draw) {
    Values list = coins(draw);
    if (list.size() == 15) list.push_back(draw.payout["jpScore"][2].number());
    return list;
}

Values getOldCastleBonus(BonusDraw& draw) {
    return draw.many(1, draw.payout["scores"], draw.payout["scoreProb"]);
}
/// A machine that doesn't say how many coins there are shows everything at once.
Values getChurchBonus(BonusDraw& draw) {
    const Value& of = draw.payout;
    if (!of.has("count")) return {1000, 3000, 50000, 1000, 3000, 50000};
    Values list = coins(draw);
    for (int i = 0; i < int(of["jpScore"].size()); ++i) {
        if (draw.percent(of["jpProb"][i])) list.push_back(of["jpScore"][i].number());
    }
    return list;
}

/// Levels, each with a 0 behind it when it is passed; who passes all gets a jackpot.
Values getJackRipperBonus(BonusDraw& draw) {
    const Value& of = draw.payout;
    Values list;
    size_t level = 0;
    do {
        for (int cell = 0, sure = 5; cell < 75; ++cell) {
            // The first five cells are filled without drawing a chance; the other 70 each depend
            // on the chance of the level. The counter starts anew with each level.
            if (sure-- > 0 || draw.percent(of["prob"][level]))
                list.push_back(draw.one(of["scores"], of["scoreProb"]));
        }
        if (!draw.percent(of["nextProb"][level])) return list;
        list.push_back(0);
    } while (++level < of["nextProb"].size());
    list.push_back(draw.one(of["jp"], of["jpProb"]));
    return list;
}

/// Three jackpots follow the coins: for 13, 14 and 15 of them. The first two may come a little earlier.
Values getDoorOfHellBonus(BonusDraw& draw) {
    const Value& of = draw.payout;
    Values list = draw.many(draw.one(of["count"], of["countProb"]), of["score"], of["scoreProb"]);
    int coins = int(list.size());
    for (int jackpot = 0; jackpot < 3; ++jackpot) {
        // With 12 coins, 1 is missing for the first jackpot and 2 for the second; the chances are
        // stored with the nearest miss last, so they are read from the end.
        int missing = 13 + jackpot - coins;
        Value early = of["jpProb"][jackpot];
        if (missing <= 0 || draw.percent(early[int(early.size()) - missing]))
            list.push_back(of["jp"][jackpot].number());
    }
    return list;
}

Values getSamuraiOfGhost(BonusDraw& draw) {
    const Value& of = draw.payout;
    int row = std::min(draw.count - 3, int(of["countProbs"].size()) - 1);
    double coins = draw.one(of["count"], of["countProbs"][row]);
    int jackpots = draw.weighted(of["jpProb"]);
    double room = of["count"][int(of["count"].size()) - 1].number() - of["grid"][row].number();
    // Jackpots take the place of coins: 10 with 2 jackpots leaves 8. The room limits this, and a
    // negative number gives no coins.
    Values list = draw.many(std::min(coins - jackpots, room), of["score"], of["scoreProb"]);
    for (int i = 0; i < jackpots; ++i) list.push_back(of["jp"][i].number());
    return list;
}

Values getNightOfZombie(BonusDraw& draw) {
    const Value& of = draw.payout;
    Values list = draw.many(5 + draw.weighted(of["countProbs"]), of["scores"], of["scoreProbs"]);
    // The position counts how often the sum is added: 0 appends 0, and 2 makes three times the
    // coins in all.
    list.push_back(ArrayUtil::sum(list) * draw.weighted(of["multiplierProbs"]));
    return list;
}

Values getBluebeard(BonusDraw& draw) {
    return draw.many(draw.count, draw.payout["scores"], draw.payout["scoreProb"]);
}

Values getShark(BonusDraw& draw) {
    const Value& of = draw.payout;
    return draw.many(draw.one(of["count"], of["countProbs"]), of["scores"], of["scoreProb"]);
}

// Machines whose settings have the same structure share a function. List an id only once, because
// a map keeps one entry per key. A new machine needs a line here, or it gets no function.
const std::unordered_map<int, BonusGenerator> GENERATORS = {
    {SlotId::ZOMBIE, getZombieBonusArgs},
    {SlotId::TUT, getHalloween},
    {SlotId::DRACULA, getDracula},
    {SlotId::REAPER, getHalloween},
    {SlotId::HALLOWEEN, getHalloween},
    {SlotId::CHINESE_ZOMBIE, getChineseZombie},
    {SlotId::HYAKKI, getHalloween},
    {SlotId::TOXIC, getToxic},
    {SlotId::SNOW, getSnow},
    {SlotId::TORTURE, getTorture},
    {SlotId::CREATURE, getCreature},
    {SlotId::ABYSS, getAbyss},
    {SlotId::HELL, getHell},
    {SlotId::BATTLEGROUND, getHell},
    {SlotId::OSIRIS, getHell},
    {SlotId::HANSEL_AND_GRETEL, getHanselAndGretel},
    {SlotId::CHRISTMAS, getHell},
    {SlotId::CIRCUS, getCircus},
    {SlotId::VALENTINE, getCreature},
    {SlotId::SEWER, getSewer},
    {SlotId::HOSPITAL, getHospital},
    {SlotId::THANKSGIVING, getHospital},
    {SlotId::SUCCUBUS, getSuccubus},
    {SlotId::MEDUSA, getMedusa},
    {SlotId::GHOST_METRO, getGhostMetro},
    {SlotId::VOODOO, getVoodoo},
    {SlotId::DRAGON, getDragon},
    {SlotId::HORSEMAN, getHorseman},
    {SlotId::CHRISTMAS2, getChristmas2},
    {SlotId::ZOMBIE_SURVIVAL, getZombieSurvival},
    {SlotId::AMUSEMENT_PARK, getAmusementPark},
    {SlotId::WEREWOLF, getWerewolf},
    {SlotId::CHINESE_ZOMBIE2, getChineseZombie2},
    {SlotId::NIGHTMARE, getNightmare},
    {SlotId::RAINFOREST, getRainforest},
    {SlotId::SEA_MONSTER, getSeaMonster},
    {SlotId::DOCTOR_PLAGUE, getDoctorPlague},
    {SlotId::ZOMBIE3, getZombie3},
    {SlotId::BANSHEE, getBanshee},
    {SlotId::CHRISTMAS2019, getChristmas2019},
    {SlotId::THE_WIZARD_OF_OZ, getWizardOfOz},
    {SlotId::RAGNAROK, getRagnarok},
    {SlotId::ALICE, getAlice},
    {SlotId::CTHULHU, getCthulhu},
    {SlotId::UNDEAD_HARBOR, getUndeadHarbor},
    {SlotId::MAYA, getMaya},
    {SlotId::HAUNTED_DOLL, getHauntedDoll},
    {SlotId::MAGIC_LAMP, getMagicLamp},
    {SlotId::WAX_MUSEUM, getWaxMuseumBonus},
    {SlotId::OLD_CASTLE, getOldCastleBonus},
    {SlotId::CHURCH, getChurchBonus},
    {SlotId::JACK_RIPPER, getJackRipperBonus},
    {SlotId::DOOR_OF_HELL, getDoorOfHellBonus},
    {SlotId::SAMURAI_OF_GHOST, getSamuraiOfGhost},
    {SlotId::JACK_AND_THE_BEANSTALK, getJackAndTheBeanstalk},
    {SlotId::NIGHT_OF_ZOMBIE, getNightOfZombie},
    {SlotId::BLUEBEARD, getBluebeard},
    {SlotId::SHARK, getShark},
    {SlotId::EVILRITUAL, getEvilritual},
    {SlotId::FOREST, getEvilritual},
    {SlotId::TOY_STORAGE, getToyStorage},
    {SlotId::GHOST_SHIP, getEvilritual},
    {SlotId::DIA_DE_MUERTOS, getEvilritual},
};

}

// Gives nullptr for a machine without an entry, so test the result before calling it.
BonusGenerator bonusGenerator(int slotId) {
    auto found = GENERATORS.find(slotId);
    return found == GENERATORS.end() ? nullptr : found->second;
}

}
