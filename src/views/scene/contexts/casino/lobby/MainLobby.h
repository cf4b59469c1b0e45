#pragma once
#include "orvo/engine/StepRunner.h"
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

#include <string>
#include <vector>

namespace dunmire {

class BaseLobby;
class BottomBanner;

/// The casino's entrance: up to four halls, of which one is shown, between the two banners.
///
/// On the first visit since the start, windows welcome the player, one after the other. Dispatches
/// "firstWindowProcess" for each window that begins, and "firstWindowCompleted" after the last one.
class MainLobby : public Context {
public:
    /// `lobbyNameList` has the halls to show, of "online", "quest", "vip" and "classic"; `lobbyData` has the
    /// server's answer for each.
    MainLobby(std::vector<std::string> lobbyNameList, Value lobbyData);
    BaseLobby* hall() const; ///< the hall that is shown

protected:
    void onCreated() override;
    void onOpened() override;

private:
    BaseLobby* hall(size_t index) const;
    BottomBanner* bottomBanner() const;
    void bus_onChangeLobby(int index);

    void checkDailyReward();
    Script showWindows();
    void show(WelcomeWindow window, StepRunner::Done done);
    /// Opens a screen by its command. The next window follows when the screen has closed, or could not open.
    void showScreen(const char* command, const char* context, StepRunner::Done done);

    std::vector<std::string> _lobbyNameList;
    Value _lobbyData; ///< the server's answer, until the lists are built
    size_t _currentIndex = 0;
    StepRunner _windows;
};

}
