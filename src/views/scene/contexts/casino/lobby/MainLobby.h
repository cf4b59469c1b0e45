#pragma once
#include "orvo/scene/contexts/Context.h"

#include <string>
#include <vector>

namespace dunmire {

/// The halls of the casino, and their machines. For the time being a list of names.
class MainLobby : public Context {
public:
    /// The halls to show, of "online", "quest", "vip" and "classic", and what the server says of each.
    MainLobby(std::vector<std::string> lobbyNameList, Value lobbyData);

protected:
    void onCreated() override;
    void onOpened() override;

private:
    std::vector<std::string> _lobbyNameList;
    Value _lobbyData;
};

}
