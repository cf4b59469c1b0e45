#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class DisplayObject;

/// The missions of the day and of the week, each on a panel of its own; one of them is shown.
class GameQuestContext : public Context {
public:
    GameQuestContext();
    void onCreated() override;
    void onClosed() override { alive.end(); }

private:
    void show(std::string_view panel);
    void onPress(DisplayObject* button, std::function<void()> call);
};

}
