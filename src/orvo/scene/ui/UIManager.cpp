#include "orvo/scene/ui/UIManager.h"

#include "base/Guard.h"
#include "base/Loose.h"
#include "kit/controls/ScreenNavigator.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/utils/unique_array.h"
#include "scene/Engine.h"
#include "scene/RenderTexture.h"
#include "scene/Shapes.h"

namespace dunmire {

namespace {

/// Calls a function for a name, or for each name in a list.
template <typename Call>
void eachName(const Value& names, Call call) {
    if (names.isText()) call(names.text());
    for (const Value& name : names.items()) call(toText(name));
}

}

UIManager::UIManager(Sprite& stage, const UISetup& setup) : _navigator(make<kit::ScreenNavigator>()) {
    auto main = make<Sprite>();
    _navigator->addScreen("main", main);
    _navigator->setRootScreen("main");
    stage.add(_navigator);
    _base = make<UIBaseManager>(*main, setup);

    _steps.gate = [this] {
        if (_pause) return false;
        if (_processCount < _maxProcess) return true;
        logLine(LogType::DEBUG, "UIManager limit process: " + std::to_string(_processCount) + "/" +
                                    std::to_string(_maxProcess));
        return false;
    };
    _steps.onFailed = [this](const std::string&) { fail(); };
    _navigator->on(kit::ControlEvent::TRANSITION_COMPLETE, this, &UIManager::navigator_onComplete);
}

UIManager::~UIManager() {
    // the steps' functions refer to this manager
    _steps.clear();
}

// --- the queue

int UIManager::createUI(const std::string& table, const std::string& key) {
    int uiid = ++_lastId;
    Creation creation{.table = table.empty() ? "null" : table, .key = key};
    add(uiid, "create ui " + creation.table + "," + key, [this, creation] {
        _creation = creation;
        prepareCreateUI();
    });
    return uiid;
}

void UIManager::openUI(int uiid, kit::Transition transition, std::vector<int> actionTypes) {
    add(uiid, "open ui",
        [this, uiid, transition = std::move(transition), actionTypes = std::move(actionTypes)] {
            transit(transition, UIEvent::OPEN_COMPLETED, [&] { _base->openUI(uiid, actionTypes); });
        });
}

void UIManager::closeUI(int uiid, kit::Transition transition) {
    add(uiid, "close ui", [this, uiid, transition = std::move(transition)] {
        transit(transition, UIEvent::CLOSE_COMPLETED, [&] { _base->closeUI(uiid); });
    });
}

void UIManager::disposeUI(int uiid) {
    add(uiid, "dispose ui", [this, uiid] {
        if (const UIStruct* ui = _base->find(uiid)) {
            auto& resources = ORVO::resourceManager();
            eachName(ui->resource(), [&](const std::string& name) {
                if (!resources.hasData(name)) return;
                Assets::dispose(name);
                Assets::disposeTextureAtlas(name);
                resources.unload(name);
            });
        }
        _base->disposeUI(uiid);
        finish(UIEvent::DISPOSE_COMPLETED);
    });
}

void UIManager::disposeAll() {
    drop();
    for (int uiid : _base->ids()) disposeUI(uiid);
}

void UIManager::add(int uiid, std::string what, std::function<void()> run) {
    if (uiid == 0) {
        std::string message = "uiid = 0, ui may not be created, please check it.";
        logError(message);
        throw std::runtime_error(message);
    }
    _asked.push_back(uiid);
    _steps.add(std::move(what), [this, run = std::move(run)](StepRunner::Done done) {
        ++_processCount;
        _done = done;
        run();
    });
    updateTicking();
}

/// Dispatches a UIEvent; an exception in a listener is logged and doesn't stop the queue.
void UIManager::tell(const char* type, int uiid) {
    UIEvent event(type, uiid);
    guarded([&] { dispatch(event); });
}

/// Ends the running request with an event and starts the next one.
void UIManager::finish(const char* event) {
    int uiid = _asked.front();
    StepRunner::Done done = _done;
    tell(event, uiid);
    // a listener may have dropped all requests
    if (!done.waiting()) return;
    leave();
    done();
}

/// Removes the running request from the list. It counts for the limit of requests per frame.
int UIManager::leave() {
    int uiid = _asked.front();
    _asked.erase(_asked.begin());
    _creation.reset();
    ++_doneInFrame;
    return uiid;
}

/// Reports that the running request has failed; the others continue.
void UIManager::fail() { tell(REQUEST_DROPPED, leave()); }

/// Drops the running and all waiting requests.
void UIManager::drop() {
    if (_done.waiting()) ++_doneInFrame;
    _steps.clear();
    _steps.abandon();
    _creation.reset();
    if (_picture) endTransition();
    std::vector<int> asked = std::exchange(_asked, {}), told;
    for (int uiid : asked) {
        if (std::find(told.begin(), told.end(), uiid) != told.end()) continue;
        told.push_back(uiid);
        tell(REQUEST_DROPPED, uiid);
    }
}

void UIManager::setPause(bool pause) {
    _pause = pause;
    updateTicking();
}

/// Calls tick() once a frame as long as there are requests. It doesn't use the scheduler, because a restart of
/// the game purges the scheduler while it waits for this queue; nor a timer, because timers may run several
/// times between two frames.
void UIManager::updateTicking() {
    const bool busy = _steps.running() || (_steps.waiting() && !_pause);
    Stage& frames = Engine::current().nativeStage();
    if (busy)
        frames.on(SceneEvent::FRAME, this, &UIManager::tick);
    else
        frames.off(SceneEvent::FRAME, this, &UIManager::tick);
}

void UIManager::tick() {
    Ref<UIManager> kept(this);
    if (Engine::current().running()) {
        _processCount -= std::exchange(_doneInFrame, 0);
        if (_creation && _creation->ready) doCreateUI();
        if (_creation && _creation->cancelled) {
            attempt([] { throw std::runtime_error("a resource of the ui was unloaded while it was loading"); });
        }
        if (_picture && Engine::current().scheduler().now() > _transitionEnds) navigator_onComplete();
        _steps.next();
    }
    updateTicking();
}

// --- create

void UIManager::prepareCreateUI() {
    auto& resources = ORVO::resourceManager();
    UIStruct ui = _base->getUIStruct(_creation->table, _creation->key);
    if (!truthy(ui.setting)) {
        if (!ui.key.empty() || _creation->tableLoaded || !resources.hasResourceUrl(ui.table))
            throw UIBaseManager::notFound(ui.table, ui.key);
        _creation->tableLoaded = true;
        return load(ui.table, [this] { prepareCreateUI(); });
    }

    Value names = Value::list();
    eachName(ui.resource(), [&](const std::string& name) { names.push(name); });
    for (std::string& name : _base->factory().findResource(ui.setting)) names.push(std::move(name));
    unique_array(names);
    for (const Value& name : names.items()) {
        // a resource that is about to be unloaded, with the last UI that has used it, must be loaded again
        const bool isLoaded = resources.hasData(name.text()) && !resources.isUnloading(name.text());
        if (isLoaded || !resources.hasResourceUrl(name.text())) continue;
        ++_creation->requestCount;
        load(name.text(), [this] {
            if (++_creation->loadedCount == _creation->requestCount) doCreateUI();
        });
    }
    _creation->ready = _creation->requestCount == 0;
    tell(UIEvent::CREATE_START, 0);
}

/// Loads a resource. `then` is only called if the request that asked for it is still running.
void UIManager::load(const std::string& name, std::function<void()> then) {
    auto& resources = ORVO::resourceManager();
    Ref<ResourceLoader> loader = resources.load(name, resources.getResourceUrl(name));
    auto ended = std::make_shared<bool>(false);
    auto hear = [&](const char* event, std::function<void(UIManager&)> call) {
        loader->listen(event, [=, self = WeakRef<UIManager>(this), done = _done](Event&) {
            Ref<UIManager> manager(self.get());
            if (!std::exchange(*ended, true) && manager && done.waiting()) call(*manager);
        });
    };
    hear("complete", [then](UIManager& manager) { manager.attempt(then); });
    hear("error", [loader = loader.get()](UIManager& manager) {
        StepRunner::Done done = manager._done;
        logError("UIManager load failed , url = " + loader->url);
        manager.tell(UIEvent::CREATE_FAILED, 0);
        if (done.waiting()) manager.drop();
    });
    // "clear" follows "complete" and "error"; if it comes alone, the load was cancelled by an unload
    hear("clear", [](UIManager& manager) { manager._creation->cancelled = true; });
}

void UIManager::doCreateUI() {
    attempt([this] {
        _creation->ready = false;
        _base->createUI(_asked.front(), _creation->table, _creation->key);
        finish(UIEvent::CREATE_COMPLETED);
    });
}

/// Runs a part of the running request. If it throws, only this request fails and the queue goes on.
void UIManager::attempt(const std::function<void()>& step) {
    StepRunner::Done done = _done;
    if (guarded(step) || !done.waiting()) return;
    fail();
    done();
}

// --- transitions

/// Runs `change`, which changes the displayed UIs. With a transition, the request ends when the transition
/// does.
void UIManager::transit(const kit::Transition& transition, const char* event,
                        const std::function<void()>& change) {
    if (!transition) {
        change();
        return finish(event);
    }
    Sprite& root = _base->root();
    Engine& engine = Engine::current();
    auto picture = make<RenderTexture>(float(width()), float(height()), engine.stage().pixelsPerUnit());
    picture->draw(root, root.matrix());
    _picture = picture;
    _transitionEvent = event;
    _transitionEnds = engine.scheduler().now() + transition.seconds + 1;
    // called before the transition, so that objects which fit themselves to the screen find it unrotated
    change();
    _navigator->cover(make<Image>(picture), transition);
}

void UIManager::endTransition() {
    _navigator->setRootScreen("main");
    std::exchange(_picture, {})->dispose();
}

void UIManager::navigator_onComplete() {
    if (!_picture) return;
    endTransition();
    finish(_transitionEvent);
}

}
