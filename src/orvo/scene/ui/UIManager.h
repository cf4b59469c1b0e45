#pragma once
#include "kit/Transition.h"
#include "orvo/engine/StepRunner.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/UIBaseManager.h"

#include <vector>

namespace dunmire {

namespace kit {
class ScreenNavigator;
}

/// Owns the displayed UIs. Requests to create, open, close and dispose UIs are queued and carried out one at a
/// time in the order of the calls. The end of each is dispatched as a UIEvent with the UI's id.
///
///     int id = ui.createUI("ui_common", "top_banner");    // loads what the layout needs, then builds it
///     ui.openUI(id);                                       // runs when it is built
///
/// createInstance() and createInstanceBySetting() build at once, from resources that are already loaded.
class UIManager : public EventDispatcher {
public:
    /// A UIEvent that is dispatched if a request will not be carried out, because the UI couldn't be built, or
    /// because the request was dropped by disposeAll() or after another request had failed.
    static constexpr const char* REQUEST_DROPPED = "request_dropped";

    explicit UIManager(Sprite& stage, const UISetup& setup = {});
    ~UIManager() override;

    // --- the queue
    /// Queues the creation and returns the UI's id. An empty table name creates an empty container.
    int createUI(const std::string& table, const std::string& key = {});
    void openUI(int uiid, kit::Transition transition = {},
                std::vector<int> actionTypes = {UIBaseManager::TWEEN});
    void closeUI(int uiid, kit::Transition transition = {});
    void disposeUI(int uiid);
    /// Drops all requests and disposes every UI.
    void disposeAll();
    bool isOpen(int uiid) const { return _base->isOpen(uiid); }
    /// Null until the UI is built.
    DisplayObject* getUI(int uiid) const { return _base->getUI(uiid); }

    /// While paused, no further request starts.
    bool pause() const { return _pause; }
    void setPause(bool pause);
    int maxProcess() const { return _maxProcess; } ///< limit of requests that start in one frame
    void setMaxProcess(int count) { _maxProcess = count > 0 ? count : 10; }

    // --- functions that work at once; they throw if the layout is invalid
    Ref<DisplayObject> createInstance(const std::string& table, const std::string& key = {}) {
        return _base->createInstance(table, key);
    }
    /// Returns the object as a T; null if it has another type.
    template <typename T>
    Ref<T> createInstance(const std::string& table, const std::string& key = {}) {
        return Ref<T>(dynamic_cast<T*>(createInstance(table, key).get()));
    }
    Ref<DisplayObject> createInstanceBySetting(const Value& setting) {
        return _base->createInstanceBySetting(setting);
    }
    /// Removes the object from its parent and stops its animations.
    void closeInstance(DisplayObject& ui) { _base->closeInstance(ui); }
    void disposeInstance(Ref<DisplayObject> ui) { _base->disposeInstance(std::move(ui)); }
    void startActionBuilder(DisplayObject& root, const std::vector<int>& types = {UIBaseManager::TWEEN}) {
        _base->startActionBuilder(root, types);
    }
    void stopActionBuilder(DisplayObject& root) { _base->stopActionBuilder(root); }
    double getActionTime(const DisplayObject& root) const { return _base->getActionTime(root); }

    // --- layouts and fonts
    void addSettingConverter(const std::string& field, DataConverter::Converter converter, int priority = 0) {
        _base->factory().registerConverter(field, std::move(converter), priority);
    }
    void addUICreatedHandler(const std::string& className, UIFactory::CreatedHandler handler) {
        _base->factory().setCreatedHandler(className, std::move(handler));
    }
    void registerBitmapFontByNames(const Value& names) { _base->fonts().add(names); }
    void unregisterBitmapFontByNames(const Value& names, bool dispose = false) {
        _base->fonts().remove(names, dispose);
    }
    BitmapFont* getBitmapFont(std::string_view name) const { return _base->fonts().get(name); }

    // --- layers and screen
    Sprite& topLayer() const { return _base->topLayer(); }
    Sprite& bottomLayer() const { return _base->bottomLayer(); }
    int width() const { return _base->width(); }
    int height() const { return _base->height(); }
    float fullScale() const { return _base->fullScale(); }
    void scaleToFitStage(std::optional<Point> resolution = {}) { _base->scaleToFitStage(resolution); }
    Point getResolutiion() const { return UIBaseManager::getResolutiion(); }

    UIBaseManager& base() { return *_base; }

protected:
    /// Derived classes register the classes here that only their layouts use. Their constructor must call it.
    virtual void registerClass() {}

private:
    /// A creation in progress.
    struct Creation {
        std::string table, key;
        int requestCount = 0, loadedCount = 0;
        bool tableLoaded = false;
        bool ready = false;     ///< build the UI in the next frame
        bool cancelled = false; ///< a load was cancelled, so the creation can't be completed
    };

    void add(int uiid, std::string what, std::function<void()> run);
    void tell(const char* type, int uiid);
    void finish(const char* event);
    int leave();
    void fail();
    void drop();
    void attempt(const std::function<void()>& step);
    void updateTicking();
    void tick();

    void prepareCreateUI();
    void load(const std::string& name, std::function<void()> then);
    void doCreateUI();

    void transit(const kit::Transition& transition, const char* event, const std::function<void()>& change);
    void endTransition();
    void navigator_onComplete();

    Ref<kit::ScreenNavigator> _navigator;
    Ref<UIBaseManager> _base;
    StepRunner _steps;
    StepRunner::Done _done;  ///< reports the end of the running request
    std::vector<int> _asked; ///< UI ids of the running and the waiting requests
    std::optional<Creation> _creation;
    int _maxProcess = 10, _processCount = 0, _doneInFrame = 0, _lastId = 0;
    bool _pause = false;

    Ref<Texture> _picture; ///< the display's earlier state, while a transition runs
    const char* _transitionEvent = nullptr;
    /// Time on the scheduler at which the transition ends even without "transitionComplete"
    double _transitionEnds = 0;
};

}
