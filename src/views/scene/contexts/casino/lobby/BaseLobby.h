#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/casino/BarEnds.h"

namespace dunmire {

namespace kit {
class List;
}

class SlotSetting;

/// A hall of the lobby: a list of its machines, arrows that turn its pages, and the scenery behind it.
class BaseLobby : public Context {
public:
    /// `key` is the layout's row of "ui_lobby", `modeName` the hall whose machines are listed.
    BaseLobby(const std::string& key, std::string modeName);
    ~BaseLobby() override;

    /// Builds the list from the server's answer about the hall: a status for each machine's id.
    virtual void initializeList(const Value& resultData);
    const std::string& modeName() const { return _modeName; }
    kit::List* list() const;
    SlotSetting* currentSlot() const { return _currentSlot.get(); } ///< the machine that was picked last

protected:
    /// Applies the server's status to a machine; for the featured machine it is [id, type, seconds]. Returns
    /// whether the machine gets a tile.
    virtual bool processSlot(SlotSetting& slotSetting, const Value& slotStatus);
    /// Called when the player has picked another machine in the list.
    virtual void slotButton_onTriggered();
    /// Shows the arrows that lead on. Called when the list scrolls, opens, or gets another width.
    virtual void list_onScroll() = 0;
    /// `direction` is 1 for the right arrow, -1 for the left.
    virtual void turnPage(int direction) = 0;
    void showArrows(bool left, bool right);

    void onOpened() override;

private:
    void fillScreen();
    void loadPictures();
    void list_onChange();
    void arrow_onTriggered(int direction);

    std::string _modeName;
    Ref<SlotSetting> _currentSlot;
    BarEnds _ends{{"pageLButton"}, {"pageRButton"}};
};

}
