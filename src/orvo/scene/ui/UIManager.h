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

/// Owns everything that is shown. UIs are created, opened, closed and disposed by a queue, one request at a
/// time, in the order in which they were asked for; each reports its end as a UIEvent with the UI's id.
///
///     int id = ui.createUI("ui_common", "top_banner");    // loads what the layout needs, then builds it
///     ui.openUI(id);                                       // runs when it is built
///
/// createInstance() and its like build at once, from what is loaded already.
class UIManager : public EventDispatcher {
public:
    /// A UIEvent for whoever waits for a request of that id: it will not be carried out, since the UI could not
    /// be built, or since the request was dropped together with a failed one or by disposeAll().
    static constexpr const char* REQUEST_DROPPED = "request_dropped";

    explicit UIManager(Sprite& stage, const UISetup& setup = {});
    ~UIManager() override;

    // --- the queue
    /// The id, at once. Without a table an empty container is built.
    int createUI(const std::string& table, const std::string& key = {});
    void openUI(int uiid, kit::Transition transition = {},
                std::vector<int> actionTypes = {UIBaseManager::TWEEN});
    void closeUI(int uiid, kit::Transition transition = {});
    void disposeUI(int uiid);
    /// Drops all requests and disposes every UI.
    void disposeAll();
    bool isOpen(int uiid) const { return _base->isOpen(uiid); }
    /// Null until it is built.
    DisplayObject* getUI(int uiid) const { return _base->getUI(uiid); }

    /// While it is true no further request starts.
    bool pause() const { return _pause; }
    void setPause(bool pause);
    int maxProcess() const { return _maxProcess; } ///< requests that may start between two frames
    void setMaxProcess(int count) { _maxProcess = count > 0 ? count : 10; }

    // --- at once. What a layout is at fault is thrown.
    Ref<DisplayObject> createInstance(const std::string& table, const std::string& key = {}) {
        return _base->createInstance(table, key);
    }
    /// The same as a T; empty when the layout describes something else.
    template <typename T>
    Ref<T> createInstance(const std::string& table, const std::string& key = {}) {
        return Ref<T>(dynamic_cast<T*>(createInstance(table, key).get()));
    }
    Ref<DisplayObject> createInstanceBySetting(const Value& setting) {
        return _base->createInstanceBySetting(setting);
    }
    /// Takes it off its parent and stops its animations.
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
    /// Where a game's UI manager makes the classes known that only its layouts name.
    virtual void registerClass() {}

private:
    /// A creation that has started.
    struct Creation {
        std::string table, key;
        int requestCount = 0, loadedCount = 0;
        bool tableLoaded = false;
        bool ready = false;     ///< to be built with the next frame
        bool cancelled = false; ///< a load will never end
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
    StepRunner::Done _done;  ///< of the running request
    std::vector<int> _asked; ///< the UIs of the running request and of those that wait
    std::optional<Creation> _creation;
    int _maxProcess = 10, _processCount = 0, _doneInFrame = 0, _lastId = 0;
    bool _pause = false;

    Ref<Texture> _picture; ///< of the screen as it was, while a transition runs
    const char* _transitionEvent = nullptr;
    double _transitionEnds = 0; ///< on the display's clock, should nobody report it
};

}
