#pragma once
#include "base/Value.h"

#include <string>
#include <vector>

namespace dunmire {

/// The standing of a ranking or tournament, as the server tells it.
class RankData : public Object {
public:
    struct Entry {
        std::string uid;
        double win = 0;
        bool operator==(const Entry&) const = default;
    };

    explicit RankData(const Value& reply = {}) { setData(reply); }
    void setData(const Value& reply);

    const std::vector<Entry>& list() const { return _list; } ///< the highest win first
    const std::vector<Entry>& topList() const { return _topList; }
    int rank() const { return _rank; }
    int players() const { return _data.get<int>("players"); }
    bool isLast() const { return _data.get<int>("isResult") == 1; } ///< the final result of its period
    /// A ranking gives {"win", "rank"}, with false for what the player doesn't have; a tournament the position.
    Value me() const { return _data["me"]; }
    bool hasPrize() const { return _data.has("prize"); }
    double prize() const { return _prize; } ///< in hundredths
    void setPrize(double value) { _prize = value; }
    bool isEmpty() const { return !_hasList; }

    int lastTime() const { return resetTime - elapsedTime; }
    bool isExpiration() const { return elapsedTime >= resetTime; }

    const Entry* getUser(std::string_view uid) const; ///< null when it is not listed
    int getUserRankIndex(std::string_view uid) const; ///< from 0; -1 when it is not listed
    void addWinToUser(const std::string& uid, double win);
    /// Makes room in front for the player's own entry.
    void shiftFirstUser();

    // Kept by the screens.
    double updateTime = 0; ///< milliseconds since the start at the last query
    int resetTime = 0;     ///< seconds from the reply to the next period
    int elapsedTime = 0;   ///< seconds since the reply

private:
    Value _data;
    std::vector<Entry> _list, _topList;
    bool _hasList = false;
    int _rank = 0;
    double _prize = 0;
};

}
