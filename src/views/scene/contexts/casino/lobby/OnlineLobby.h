#pragma once
#include "views/scene/contexts/casino/lobby/BaseLobby.h"
#include "views/scene/contexts/casino/lobby/NewsCarousel.h"

namespace dunmire {

/// The halls "online" and "classic": machines that require a level, with the news at their head.
class OnlineLobby : public BaseLobby {
public:
    explicit OnlineLobby(std::string lobbyName) : BaseLobby("online_lobby", std::move(lobbyName)) {}
    void initializeList(const Value& resultData) override;
    NewsCarousel* news() const { return _news.get(); }
    void dispose(const Value& args = {}) override;

protected:
    void onOpened() override;
    bool processSlot(SlotSetting& slotSetting, const Value& slotStatus) override;
    void turnPage(int direction) override;
    void list_onScroll() override;

private:
    void raiseJackpots();

    double _told = 0; ///< time of the server's answer with the jackpots, in milliseconds
    NewsCarousel::Featured _featured;
    Ref<NewsCarousel> _news;
};

}
