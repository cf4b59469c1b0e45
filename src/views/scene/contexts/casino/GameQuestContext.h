#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

class DisplayObject;

/// The missions of the day and of the week, each on a panel of its own; one of them is shown.
class GameQuestContext : public MenuScreen {
public:
    GameQuestContext();
    DisplayObject* closeButton() const override; ///< the OK button of the first panel
    void onCreated() override;
    void onClosed() override { alive.end(); }

private:
    void show(std::string_view panel);
    void onPress(DisplayObject* button, std::function<void()> call);
};

}
