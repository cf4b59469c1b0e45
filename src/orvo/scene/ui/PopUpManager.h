#pragma once
#include "base/Event.h"
#include "orvo/engine/StepRunner.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <deque>
#include <memory>
#include <set>

namespace dunmire {

class UIEvent;
class UIManager;

/// Shows popups one at a time, in the order in which they were pushed. Dispatches "create_completed",
/// "open_completed" and "dispose_completed" with the popup as data.
class PopUpManager : public EventDispatcher {
public:
    explicit PopUpManager(UIManager& uiManager);
    ~PopUpManager() override;

    /// Queues a popup and returns its serial number, from 1. If no popup is shown, it appears at once.
    int push(Ref<PopUpCommand> popup);
    PopUpCommand* getPopup(int sn) const; ///< a waiting popup or the shown one, otherwise null
    PopUpCommand* current() const { return _current.get(); }
    /// True while a popup waits for the player, or hold() shows something in its place. When the popup's end
    /// calls back, it no longer waits.
    bool isWaiting() const { return _holds > 0 || (_current && !_current->_isAnswered); }
    bool hasNext() const { return !_queue.empty(); }
    DisplayObject& mask() const { return *_mask; } ///< dims the display below popups with useMask

    /// Removes a waiting or shown popup without calling its onComplete.
    void remove(PopUpCommand& popup);
    /// Closes the shown popup without showing the next one.
    void closePopUI();
    /// Drops all waiting popups, including those pushed while others end, and closes the shown one.
    void dispose();
    /// While paused, no further popup is shown.
    bool pause() const { return _pause; }
    void setPause(bool pause);
    /// No further popup is shown as long as the returned object exists, whatever setPause() says.
    [[nodiscard]] std::shared_ptr<void> hold();

private:
    friend class PopUpCommand;
    void letGo();
    void next();
    void show(const StepRunner::Done& done);
    void uiManager_onCreated(UIEvent& event);
    void popup_onShown(Event& event);
    void uiManager_onOpened(UIEvent& event);
    void uiManager_onDropped(UIEvent& event);
    void uiManager_onDisposed(UIEvent& event);

    UIManager& _uiManager;
    Ref<DisplayObject> _mask;
    StepRunner _steps; ///< one step per popup, which runs as long as the popup is shown
    std::deque<Ref<PopUpCommand>> _queue;
    Ref<PopUpCommand> _current;
    int _popuiid = 0, _lastSn = 0;
    std::set<int> _ending; ///< UIs of closed popups that are not disposed yet
    bool _pause = false;
    int _holds = 0;
};

}
