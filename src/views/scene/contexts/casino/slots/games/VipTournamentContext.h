#pragma once
#include "views/scene/contexts/casino/slots/games/TournamentPanel.h"

namespace dunmire {

/// The tournament of a VIP room: the players around the own place, or the first three and what they will get of
/// the pot. Its clock shows hundredths, and between two tournaments there is a pause.
class VipTournamentContext : public TournamentPanel {
public:
    static constexpr int RANK_COUNT = 4, TOP_COUNT = 3, RESTART_TIME = 60;
    VipTournamentContext();

    void onOpened() override;
    void close(const Value& args = {}) override;

    bool _isStatus = true; ///< true shows the players around the own place, false the first three
    int _restartTime = 0;  ///< seconds left of the pause between tournaments

protected:
    void refresh() override;
    void showPrize() override;
    void countDown() override;
    void poll() override;
    void onStanding() override;
    void onWin() override;
    bool isResting() const override { return _restartTime > 0; }

private:
    void setView(bool isStatus);
    void tick();
    void restFor(int seconds);
    void rest();
    void showTime(int milliseconds);
    void showTimeEnd();
    void showPlayers();
    void showStatus(size_t place);
    void showTop(size_t place);
    void showPlayer(Sprite* row, kit::Label* name, const std::string& uid);
    Sprite* place(const char* list, size_t place) const;

    int _hundredths = 0; ///< milliseconds left of the present second
    double _restEnd = 0; ///< end of the pause, on the clock GameServices::milliseconds()
};

}
