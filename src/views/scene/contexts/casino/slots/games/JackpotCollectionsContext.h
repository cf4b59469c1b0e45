#pragma once
#include "orvo/scene/contexts/Context.h"

#include <map>

namespace dunmire {

class DisplayObject;
class JackpotCollectionCompletedUI;
class SlotSetting;
class Texture;

namespace kit {
class ImageLoader;
}

/// The player's collections of jackpot items. Each machine has five items. The player gives them up one after
/// the other for coins; the last one completes the collection, which then begins anew.
///
/// The machines of a hall stand in a row that two arrows move (JackpotCollectionsCarousel.cpp). The screen is
/// made anew each time it is opened.
class JackpotCollectionsContext : public Context {
public:
    JackpotCollectionsContext();
    ~JackpotCollectionsContext() override;

    SlotSetting* currentSlot() const; ///< the selected machine; null in an empty hall
    int selectIndex() const { return _selectIndex; }
    void setSelectIndex(int index);

    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void onClosed() override;

    // --- the row of machines
    void resetSelectIcon(int selectedIndex = 0);
    /// Moves the row by one place: the icon at `start` stays, the others move towards it.
    void selectList_move(int start, int add);
    void setSlotIcon();
    int getCenter() const; ///< places on each side of the middle, including the invisible outermost one

private:
    using Machines = std::vector<Ref<SlotSetting>>;
    const Machines& slotList() const;
    void setMode(const std::string& mode);
    void updateTabs();
    void wire();
    void arrow_onTouch(const char* moveType, Event& event);
    void returnButton_onTriggered();

    // the machine on screen
    void updateCollection();
    void showProgress();
    void showItem(int number);
    void enlarge(int number);
    kit::ImageLoader* picture(std::string_view container, std::string_view name) const;
    void loadPicture(const std::string& url, std::function<void(Ref<Texture>)> onLoaded);
    Script changeBackground(Ref<Texture> picture);
    void releasePictures(const SlotSetting* except);

    // giving up an item
    void collectButton_onTriggered();
    void consume(Ref<SlotSetting> machine);
    void celebrate(Ref<SlotSetting> machine, double reward);
    void addPrize(double reward, DisplayObject* target);

    // the row of machines
    Value iconSetting() const;
    Sprite* icons() const;
    kit::ImageLoader* icon(int offset) const;
    Ref<kit::ImageLoader> createIcon(int offset) const;
    Script move(int start, int add);

    std::vector<std::string> _modes{"online", "quest", "classic"};
    std::string _mode;
    std::map<std::string, Machines> _slotList;
    int _selectIndex = 0;
    Ref<SlotSetting> _currentSlot; ///< the machine whose collection is on the screen
    Machines _loaded;              ///< machines whose pictures may be loaded
    Ref<SlotSetting> _enlarged;    ///< the machine whose item is in the enlarged view
    std::string _moveType;         ///< "left" or "right" while the row moves
    bool _isCollecting = false, _isLeaving = false;
    Ref<JackpotCollectionCompletedUI> _completedUI;
    Scope _fading, _moving;
};

}
