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
    /// The layout's row of "ui_lobby", and the hall's word, by which machines belong to it.
    BaseLobby(const std::string& key, std::string modeName);
    ~BaseLobby() override;

    /// Builds the list from what the server says of the hall: a status for each machine's id.
    virtual void initializeList(const Value& resultData);
    const std::string& modeName() const { return _modeName; }
    kit::List* list() const;
    SlotSetting* currentSlot() const { return _currentSlot.get(); } ///< picked last

protected:
    /// Takes up what the server says of a machine (of the featured one: [id, type, seconds]), and tells whether
    /// there is a tile for it.
    virtual bool processSlot(SlotSetting& slotSetting, const Value& slotStatus);
    /// Another machine was picked in the list.
    virtual void slotButton_onTriggered();
    /// Shows the arrows that lead on; also when the list is shown, and when it gets another width.
    virtual void list_onScroll() = 0;
    /// 1 for the right arrow, -1 for the left.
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
