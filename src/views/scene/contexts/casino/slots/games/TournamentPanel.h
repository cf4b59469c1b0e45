#pragma once
#include "datas/RankData.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class Sprite;

namespace kit {
class Label;
}

/// The tournament that runs among the players, seen from inside a machine.
///
/// The server is asked for the standing the more often the nearer its end is. Between the answers the panel
/// goes on by itself: it counts what the player bets and wins, and the seconds. How all that looks is a matter
/// of the panels that derive from this.
class TournamentPanel : public Context {
public:
    /// Seconds between two questions: usually, at most, and in the last minute.
    static constexpr int UPDATE_SECOND = 15, MAX_UPDATE_SECOND = 60, UPDATE_FAST_SECOND = 5;

    const RankData& standing() const { return *_data; }
    void close(const Value& args = {}) override;

protected:
    struct Look {
        const char *table, *row;
        int places;      ///< players shown around the own one
        double potShare; ///< what a bet adds to the pot, as the panel guesses
    };
    /// A layout that lacks the row has no panel, and then nothing is asked either.
    explicit TournamentPanel(const Look& look);

    // --- for the panels
    virtual void refresh() = 0;
    virtual void showPrize() = 0;
    virtual void countDown() = 0; ///< starts the clock
    virtual void poll() = 0;      ///< with stopClock() and update()
    virtual void onStanding() = 0;
    virtual void onResult() {} ///< the final one, once
    virtual void onWin();
    virtual bool isResting() const { return false; } ///< what is bet and won now counts for no tournament

    void listen();
    void stopListening();
    void query();
    /// Asks the server if it is time for that. Otherwise false: what is known is shown.
    bool update();
    double pollInterval() const;
    void schedulePoll(double seconds);
    /// The server has not begun the next tournament yet.
    void schedulePollAfterEnd();
    void stopClock();

    /// Where a player is shown. The first children of the holder are no picture of his.
    struct Place {
        Sprite* holder;
        kit::Label* name = nullptr;
        int size = 50;
        size_t frames = 0;
    };
    /// What is shown already stays; an empty uid takes it away.
    static void showPlayer(const Place& place, const std::string& uid);

    /// What was done since the last refresh: a win belongs to the standing only when nobody asked after its
    /// spin.
    static constexpr int SPIN_ATOM = 1, QUERY_ATOM = 2;
    int _progress = 0;
    double _lazyDelay = 0; ///< who doesn't spin needs the news less
    Ref<RankData> _data = make<RankData>();
    Scope::Id _ticker = 0;

private:
    void bus_onSpin(Event& event);
    void bus_onShowWin(Event& event);
    void service_onStanding(Event& event);

    int _places;
    double _potShare;
    Scope::Id _pending = 0;
    double _resultTime = 0;
    std::vector<RankData::Entry> _result; ///< the last final one that was told
};

}
