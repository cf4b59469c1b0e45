#pragma once
#include "datas/RankData.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class Sprite;

namespace kit {
class Label;
}

/// The panel that shows the running tournament inside a machine.
///
/// It asks the server for the standing, more often near the end. Between the answers it counts the player's
/// bets and wins and the seconds itself. The derived panels decide how all this looks.
class TournamentPanel : public Context {
public:
    /// Seconds between two questions: usually, at most, and in the last minute.
    static constexpr int UPDATE_SECOND = 15, MAX_UPDATE_SECOND = 60, UPDATE_FAST_SECOND = 5;

    const RankData& standing() const { return *_data; }
    void close(const Value& args = {}) override;

protected:
    struct Look {
        const char *table, *row;
        int places;      ///< number of players that the panel shows
        double potShare; ///< hundredths that each coin of a bet adds to the pot
    };
    /// If the layout lacks the row, there is no panel, and the server is not asked.
    explicit TournamentPanel(const Look& look);

    // --- for the panels
    virtual void refresh() = 0;
    virtual void showPrize() = 0;
    virtual void countDown() = 0; ///< starts the clock
    virtual void poll() = 0;      ///< called by schedulePoll(); calls stopClock() and update()
    virtual void onStanding() = 0;
    virtual void onResult() {} ///< called once per tournament, with the final standing
    virtual void onWin();
    /// True between tournaments, when bets and wins don't count.
    virtual bool isResting() const { return false; }

    void listen();
    void stopListening();
    void query();
    /// If a query is due, asks the server and returns true; otherwise shows what is known.
    bool update();
    double pollInterval() const;
    void schedulePoll(double seconds);
    /// Polls after a few seconds, when the server has begun the next tournament.
    void schedulePollAfterEnd();
    void stopClock();

    /// Where a player is shown. The picture follows the first `frames` children of the holder.
    struct Place {
        Sprite* holder;
        kit::Label* name = nullptr;
        int size = 50;
        size_t frames = 0;
    };
    /// Shows a player's picture and name. The player's present picture stays; an empty uid removes it.
    static void showPlayer(const Place& place, const std::string& uid);

    /// Steps since the last refresh. A win is added to the standing only if no query has followed its spin.
    static constexpr int SPIN_ATOM = 1, QUERY_ATOM = 2;
    int _progress = 0;
    double _lazyDelay = 0; ///< seconds added to the interval while the player doesn't spin
    Ref<RankData> _data = make<RankData>();
    Scope::Id _ticker = 0;

private:
    void bus_onSpin(Event& event);
    void bus_onShowWin(Event& event);
    void service_onStanding(Event& event);

    int _places;
    double _potShare;
    /// What the player has added to the pot, and won, since the last question. Its answer doesn't contain this.
    double _added = 0, _won = 0;
    Scope::Id _pending = 0;
    double _resultTime = 0;
    std::vector<RankData::Entry> _result; ///< the last final standing that onResult() has reported
};

}
