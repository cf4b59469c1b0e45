#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/casino/BarEnds.h"

#include <string>
#include <vector>

namespace dunmire {

class DisplayObject;
class TouchEvent;

/// The bar at the lower edge of the lobby: the present hall, and buttons for the others. Every choice is
/// dispatched on the bus as "change_lobby".
class BottomBanner : public Context {
public:
    explicit BottomBanner(std::vector<std::string> lobbyNameList);

    int lobbyIndex() const { return _lobbyIndex; }
    void setLobbyIndex(int value);

protected:
    void onOpened() override;
    void onClosed() override;

private:
    DisplayObject* selectButton(const std::string& hall) const;
    void showCurrentLobby();
    void hideRemind();
    void turn(int direction);
    void openSelectList();
    void closeSelectList();
    void selectList_onTouched(const TouchEvent& touch);

    std::vector<std::string> _lobbyNameList;
    int _lobbyIndex = 0;
    Ref<DisplayObject> _selectMask;
    Ref<Sprite> _selectList; ///< the list of halls, while it is open
    BarEnds _ends{{"wheel", "gift", "rankings"}, {"buy"}};
    Scope _choosing;
};

}
