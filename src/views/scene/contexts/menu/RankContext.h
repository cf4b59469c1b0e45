#pragma once
#include "datas/RankData.h"
#include "kit/core/ToggleGroup.h"
#include "views/scene/contexts/menu/MenuScreen.h"

#include <array>

namespace dunmire {

/// The texts for the player's own place. The table "rank" knows which places have a prize.
struct OwnStanding {
    std::string win, place, prize;
    static OwnStanding of(const RankData& board, const Value& prizes);
    bool operator==(const OwnStanding&) const = default;
};

/// The players who have won most today, and yesterday.
class RankContext : public MenuScreen {
public:
    static constexpr int TYPE_TODAY = 1, TYPE_YESTERDAY = 2;
    static constexpr int UPDATE_SECOND = 10, RANK_COUNT = 6;

    RankContext();
    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;

private:
    RankData& board() { return *_boards[size_t(_type - 1)]; }
    void setType(int type);
    void setQuerying(bool isQuerying); ///< shows only one of the two buttons
    void query();
    void receive(int error, const Value& data);
    void countDown();
    void showTime();

    void showBoard();
    void showPlace(int place, const RankData::Entry* entry);
    void showOwn(const OwnStanding& own);
    void showPicture(const std::string& place, const std::string& label, const std::string& uid);
    void clear();
    void fail();
    void offerShare();

    std::array<Ref<RankData>, 2> _boards{make<RankData>(), make<RankData>()}; ///< today's and yesterday's
    int _type = TYPE_TODAY;
    Ref<kit::ToggleGroup> _days = make<kit::ToggleGroup>();
    Scope _timers;
};

}
