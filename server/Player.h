#pragma once
#include "base/Value.h"
#include "datas/LevelSetting.h"
#include "datas/VipData.h"
#include "utils/MissionRules.h"

#include <functional>
#include <string>

namespace dunmire {
class GameServices;
}

namespace dunmire::server {

constexpr double DAY = 24 * 60 * 60;
/// Start of the first week after 1970-01-01, which was a Thursday. Weeks begin on Monday.
constexpr double MONDAY = 4 * DAY;

struct NewPlayer {
    double coins = 1'000'000;
    int level = 0, vipPoints = 0;
    std::string name = "Guest", icon = {};
};

/// A player's account during one command. It changes the record that the database stores. Coins and other
/// things that the client credits by itself are credited here by the same rules.
class Player {
public:
    Player(GameServices& rules, std::string uid, Value record, double now);
    /// The record of a new account.
    static Value create(GameServices& rules, const NewPlayer& start, double now);

    const std::string uid;
    Value record;
    const double now; ///< seconds since 1970

    double coins() const { return record.get<double>("coin"); }
    int level() const { return record.get<int>("level"); }
    /// True during the first levels, in which nothing is offered for money: players get to know the casino
    /// first.
    bool isBeginner() const { return level() < 5; }
    std::string name() const { return record["name"].text(); }

    void addCoins(double amount) { record.set("coin", coins() + amount); }
    bool spend(double amount); ///< false if the player has too few coins; then nothing changes
    /// Adds experience, and the rewards of the levels that the player reaches.
    void addExperience(double amount);
    /// Adapts the experience if the table of levels has changed: the player keeps the level, and the experience
    /// becomes the new threshold of that level.
    void keepLevel();
    /// Forgets times in the future, which a wrong clock has left: else the next daily or hourly bonus would
    /// wait until the clock shows them again.
    void forgetFuture();
    void addVipPoints(int points);
    VipData vip() const;
    double storeCoins(double units) const; ///< coins for a number of units of the store, at the player's level
    double maximumBet() const;             ///< the level's highest bet per line on ordinary machines
    double maximumQuestBet() const;

    void addJackpotItem(int item, double jackpot);
    /// Adds a letter: a list whose first entry is its kind. The kind determines the other entries.
    void addMail(const Value& letter) { addMail(std::to_string(counter("letters")), letter); }
    void addMail(const std::string& id, const Value& letter);
    /// Increments a named counter, which starts at 1, and returns it.
    int counter(std::string_view name);

    /// An object in the record; it is created if it is missing.
    Value part(std::string_view name);
    /// The player's state at a machine: "bonus" for a bonus game that has not ended, "quest",
    /// "meter", and the fields of FreeSpins.
    Value machine(int id);
    /// True if free spins or a bonus game wait at the machine. Then it is open to the player whatever
    /// level or coins it requires of other players.
    bool isUnfinished(int machine) const;
    /// Like part(), but emptied each day. "day" is the day's number.
    Value today(std::string_view name);
    int day() const { return int(now / DAY); }
    /// True if the trial event goes on, or went on so many seconds ago.
    bool isOnTrial(double ago = 0) const;
    /// Seconds left of the trial event, which opens all locked machines for a day: the player's third day, then
    /// one day a week.
    int trialSeconds() const;

    int wheelTurns() { return today("wheel").get<bool>("turned") ? 0 : 1; } ///< free turns left today
    /// What begins anew each day: offers, the free turn of the wheel, rewarded videos, gifts to friends.
    Value ofToday();

    // --- missions of the day and of the week
    using Play = std::function<void(MissionRules&)>;
    void countMissions(const Play& play);
    Value weeklyMissions(); ///< {"missions": {id: {"progress", "collected"}}}
    Value dailyMissions();
    int secondsOfWeek() const;
    int secondsOfDay() const;

    /// The daily bonus. If it was offered at the last login and is collected after midnight, it counts for the
    /// day before. So the series continues, and the player gets what the calendar shows.
    struct DailyBonus {
        int day;
        int run; ///< number of days collected in a row, 0 to 6
        bool isDue;
    };
    DailyBonus dailyBonus();

    /// The player's data for the client.
    Value userData();

    std::string deal(); ///< the day's deal: id of the product, or empty

    static constexpr int ADVERTS = 5; ///< rewarded videos per day

private:
    void giveLuckySpins();
    int offer(); ///< number of the day's offer; -1 for none

    GameServices& _rules;
};

}
