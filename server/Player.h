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
/// Weeks begin on Monday; the first of 1970 was the fifth of January.
constexpr double MONDAY = 4 * DAY;

struct NewPlayer {
    double coins = 1'000'000;
    int level = 0, vipPoints = 0;
    std::string name = "Guest", icon = {};
};

/// An account while one of its commands is carried out. Its record is what the database keeps; whatever the
/// client credits by itself, the same rules credit here.
class Player {
public:
    Player(GameServices& rules, std::string uid, Value record, double now);
    /// The record of an account that is new.
    static Value create(GameServices& rules, const NewPlayer& start, double now);

    const std::string uid;
    Value record;
    const double now; ///< seconds since 1970

    double coins() const { return record.get<double>("coin"); }
    int level() const { return record.get<int>("level"); }
    std::string name() const { return record["name"].text(); }

    void addCoins(double amount) { record.set("coin", coins() + amount); }
    bool spend(double amount); ///< false, and nothing happens, when there are too few
    /// With what the levels reached give.
    void addExperience(double amount);
    /// The table of levels can change under an account. Its level stays, and its experience moves to where that
    /// level lies now.
    void keepLevel();
    void addVipPoints(int points);
    VipData vip() const;
    double storeCoins(double units) const; ///< what so many units of the store are worth to this player
    double maximumBet() const;             ///< of the level, per line on ordinary machines
    double maximumQuestBet() const;

    void addJackpotItem(int item, double jackpot);
    /// Letters are lists whose first entry is their kind, which decides the rest.
    void addMail(const Value& letter) { addMail(std::to_string(counter("letters")), letter); }
    void addMail(const std::string& id, const Value& letter);
    /// Counts up from 1, and is different at every call.
    int counter(std::string_view name);

    /// An object in the record; it is made when it is not there yet.
    Value part(std::string_view name);
    /// What the player has going on at a machine: "bonus" for a bonus game that has not ended, "quest",
    /// "meter", and the entries of FreeSpins.
    Value machine(int id);
    /// Free spins or a bonus game wait at the machine. It is open to the player, whatever it asks of others.
    bool isUnfinished(int machine) const;
    /// The same, started anew each day. It knows its "day".
    Value today(std::string_view name);
    int day() const { return int(now / DAY); }
    /// Seconds left of the day on which all locked machines are open: the player's third, and then once a week.
    int trialSeconds() const;

    // --- missions: sets that end with the day and with the week
    using Play = std::function<void(MissionRules&)>;
    void countMissions(const Play& play);
    Value weeklyMissions(); ///< {"missions": {id: {"progress", "collected"}}}
    Value dailyMissions();
    int secondsOfWeek() const;
    int secondsOfDay() const;

    /// The daily bonus. One that was offered at the last login and is collected after midnight is still that of
    /// the day before, so that the series goes on and pays what the calendar shows.
    struct DailyBonus {
        int day;
        int run; ///< days collected in a row, 0 to 6
        bool isDue;
    };
    DailyBonus dailyBonus();

    /// What the client knows of its player.
    Value userData();

    std::string deal(); ///< of the day: its id in the store; empty for none

    static constexpr int ADVERTS = 5; ///< a day

private:
    void giveLuckySpins();
    int offer(); ///< of the day, -1 for none

    GameServices& _rules;
};

}
