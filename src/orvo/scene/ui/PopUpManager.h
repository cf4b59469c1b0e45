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

/// Shows popups one at a time, in the order in which they were pushed.
/// Dispatches "create_completed", "open_completed" and "dispose_completed" with the popup as data.
class PopUpManager : public EventDispatcher {
public:
    explicit PopUpManager(UIManager& uiManager);
    ~PopUpManager() override;

    /// Its serial number, from 1. Shown at once when none is up.
    int push(Ref<PopUpCommand> popup);
    PopUpCommand* getPopup(int sn) const; ///< a waiting one or the one shown, else null
    PopUpCommand* current() const { return _current.get(); }
    bool hasNext() const { return !_queue.empty(); }
    DisplayObject& mask() const { return *_mask; } ///< the dim one below popups that want it

    /// Takes one out, waiting or shown, without calling its completion.
    void remove(PopUpCommand& popup);
    /// Ends the shown one without showing the next.
    void closePopUI();
    /// Drops all that wait, also those that are pushed by the end of another, and closes the shown one.
    void dispose();
    /// While it is true, no further popup is shown.
    bool pause() const { return _pause; }
    void setPause(bool pause);
    /// Nor is one shown as long as somebody keeps what this returns, whatever becomes of the pause.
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
    StepRunner _steps; ///< one for each popup of the queue, running as long as it is shown
    std::deque<Ref<PopUpCommand>> _queue;
    Ref<PopUpCommand> _current;
    int _popuiid = 0, _lastSn = 0;
    std::set<int> _ending; ///< UIs of popups that are over, until they are disposed
    bool _pause = false;
    int _holds = 0;
};

}
