#pragma once
#include "base/Event.h"

#include <vector>

namespace dunmire {

class PopUpCommand;

/// Level-ups and finished missions are celebrated between two rounds. They wait here until the machine on
/// screen has come to rest, and keep it from going on until the last one was seen.
class Celebrations : public Object {
public:
    Celebrations();
    ~Celebrations() override;
    void add(Ref<PopUpCommand> popup);

private:
    static bool mayShow();
    void show();
    void bus_onRoundComplete();
    void bus_onMachineLeft();
    void popups_onDisposed();

    /// After a new start the player's record contains already what the waiting popups would have brought.
    void bus_onUserData() { _waiting.clear(); }
    void userData_onLevelUp(Event& event);
    void bus_onWeeklyQuest(Event& event);
    void bus_onDailyQuest(Event& event);
    static void mayAskForRating();
    static void askForRating();

    std::vector<Ref<PopUpCommand>> _waiting;
};

}
