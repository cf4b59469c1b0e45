#pragma once
#include "base/Value.h"

#include <string>
#include <vector>

namespace dunmire {

/// The players' positions in a ranking or tournament, as the server sent them.
class RankData : public Object {
public:
    struct Entry {
        std::string uid;
        double win = 0;
        bool operator==(const Entry&) const = default;
    };

    explicit RankData(const Value& reply = {}) { setData(reply); }
    void setData(const Value& reply);

    const std::vector<Entry>& list() const { return _list; } ///< highest win first
    const std::vector<Entry>& topList() const { return _topList; }
    int rank() const { return _rank; }
    int players() const { return _data.get<int>("players"); }
    /// The final result, after the end of the ranking or tournament.
    bool isLast() const { return _data.get<int>("isResult") == 1; }
    int pause() const { return _data.get<int>("pause"); } ///< seconds until the next tournament begins
    /// The player's own result. Rankings: {"win", "rank"}, false for a missing value. Tournaments: the
    /// position.
    Value me() const { return _data["me"]; }
    bool hasPrize() const { return _data.has("prize"); }
    double prize() const { return _prize; } ///< in hundredths of a coin
    /// What the other players add to the pot for each coin that the player adds.
    double others() const { return _data.get<double>("others"); }
    void setPrize(double value) { _prize = value; }
    bool isEmpty() const { return !_hasList; }

    int lastTime() const { return resetTime - elapsedTime; }
    bool isExpiration() const { return elapsedTime >= resetTime; }

    const Entry* getUser(std::string_view uid) const; ///< null if the player is not listed
    int getUserRankIndex(std::string_view uid) const; ///< from 0; -1 if the player is not listed
    void addWinToUser(const std::string& uid, double win);
    /// Removes the first entry, so that the player's own entry can stand there.
    void shiftFirstUser();

    // Times that the screens store here.
    double updateTime = 0; ///< time of the last query, in milliseconds since the program's start
    int resetTime = 0;     ///< seconds from the server's answer to the next ranking or tournament
    int elapsedTime = 0;   ///< seconds since the server's answer

private:
    Value _data;
    std::vector<Entry> _list, _topList;
    bool _hasList = false;
    int _rank = 0;
    double _prize = 0;
};

}
