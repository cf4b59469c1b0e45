/*
 * Drives a screen and its children through create, open, close and dispose. Each step method ends
 * in run(), which asks the UI manager for the context's own part and starts the same step on the
 * children. The answers come back as events that reduce _progress[step]; when nothing is awaited
 * any more, check() lets finish() set the state, call the hook and dispatch the event that a
 * parent's child_onCompleted() waits for. A failure goes through fail() instead and climbs the
 * tree in the same way. The Step values index both _progress and UIEvent::COMPLETED, so the two
 * orders must match.
 */
#include "orvo/scene/contexts/Context.h"

#include "base/Guard.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/UIManager.h"

#include <ranges>
#include <stdexcept>

namespace dunmire {

Context::Context(std::string tableName, std::string key)
    : shown(Runtime::current().engine.scheduler()), alive(Runtime::current().engine.scheduler()),
      _table(std::move(tableName)), _key(std::move(key)), _timers(Runtime::current().engine.timers()) {}

Context::~Context() {
    // Children can outlive this context if something else holds a Ref to them, so their raw owner
    // pointers are cleared before they dangle.
    for (const Child& child : _children) child.context->_owner = nullptr;
}

void Context::ending() {
    shown.end();
    alive.end();
}

// --- children

void Context::addContext(const std::string& name, Ref<Context> context) {
    if (getContext(name)) throw std::runtime_error("context already exists, name = " + name);
    context->_owner = this;
    _children.push_back({name, std::move(context)});
}

Context* Context::getContext(std::string_view name) const {
    auto child = std::ranges::find(_children, name, &Child::name);
    return child == _children.end() ? nullptr : child->context.get();
}

void Context::removeContext(std::string_view name) {
    auto child = std::ranges::find(_children, name, &Child::name);
    if (child == _children.end()) return;
    // Holds the child, because erasing its entry may drop the last other reference while it is
    // still needed below.
    Ref<Context> removed = child->context;
    _children.erase(child);
    removed->_owner = nullptr;
    removed->off(STEP_FAILED, this, &Context::child_onFailed);
    for (Step step : {CREATE, OPEN, CLOSE, DISPOSE}) {
        removed->off(UIEvent::COMPLETED[step], this, &Context::child_onCompleted);
        // the removed child may have been the last one that a step waited for
        if (std::erase(_progress[step].children, removed.get())) check(step);
    }
}

// --- steps

void Context::create(const Value& args) { run(CREATE, args); }

void Context::open(const Value& args) {
    shown.end(); // a screen that is opened again while it is open starts anew
    run(OPEN, args);
}

void Context::close(const Value& args) {
    shown.end();
    run(CLOSE, args);
    // Cleared here and not just in finish(), so isOpened() is already false while the closing is
    // under way.
    _opened = false;
}

void Context::dispose(const Value& args) {
    // Goes through the virtual close(), so overrides of it run too. Disposal doesn't wait for the
    // closing to complete; _progress keeps the two steps apart.
    if (_opened) close(args);
    shown.end();
    alive.end();
    run(DISPOSE, args);
}

void Context::run(Step step, const Value& args) {
    Ref<Context> self(this);
    request(step);
    // create() makes a new UI each time, and only the last one counts
    _progress[step] = {.running = true, .own = step == CREATE ? 1 : _progress[step].own + 1};
    // Iterates over a copy, because a child's step may change _children. All children are listed
    // as awaited before the first one starts, so one that reports within its own call finds its
    // entry to erase.
    const auto children = _children;
    for (const Child& child : children) _progress[step].children.push_back(child.context.get());
    for (const Child& child : children) {
        child.context->on(UIEvent::COMPLETED[step], this, &Context::child_onCompleted);
        child.context->on(STEP_FAILED, this, &Context::child_onFailed);
        switch (step) {
        case CREATE: child.context->create(args); break;
        case OPEN: child.context->open(args); break;
        case CLOSE: child.context->close(args); break;
        case DISPOSE: child.context->dispose(args); break;
        }
    }
}

/// Asks the UI manager for this context's part of a step. It reports later, never within this call.
void Context::request(Step step) {
    UIManager& ui = ORVO::uiManager();
    if (step == DISPOSE && _uiid == 0) {
        // the context was never created, so it has no UI to dispose
        _timers.after(0, [this] {
            --_progress[DISPOSE].own;
            check(DISPOSE);
        });
        return;
    }
    switch (step) {
    case CREATE:
        // The earlier UI is kept until the new one is complete, so that ui_onDropped() can go back
        // to it.
        if (_uiid) _replaced.push_back(_uiid);
        _uiid = ui.createUI(_table, _key);
        break;
    case OPEN:
        if (_actionType.empty())
            ui.openUI(_uiid, _transitions);
        else
            ui.openUI(_uiid, _transitions, _actionType);
        break;
    case CLOSE: ui.closeUI(_uiid, _closeTransition); break;
    case DISPOSE: ui.disposeUI(_uiid); break;
    }
    // Listening after the request is early enough, because the answer never comes within the call,
    // and ui_onCompleted() needs the new _uiid to recognise it.
    ui.on(UIEvent::COMPLETED[step], this, &Context::ui_onCompleted);
    ui.on(UIManager::REQUEST_DROPPED, this, &Context::ui_onDropped);
}

void Context::ui_onCompleted(UIEvent& event) {
    // Events of other UIs arrive here too, among them those of a creation that has been replaced
    // since.
    if (event.id != _uiid) return;
    // The position in COMPLETED is the step: "open_completed" stands at index 1, which is OPEN.
    const auto step =
        Step(std::ranges::find(UIEvent::COMPLETED, event.type()) - std::begin(UIEvent::COMPLETED));
    // After two open() calls `own` is 2: the first answer leaves 1 and returns, the second leaves
    // 0 and goes on.
    if (int& awaited = _progress[step].own; awaited > 0 && --awaited > 0) return;
    ORVO::uiManager().off(event.type(), this, &Context::ui_onCompleted);
    if (step == CREATE) {
        for (int old : std::exchange(_replaced, {})) ORVO::uiManager().disposeUI(old);
    }
    check(step);
}

/// Called when a UI, not necessarily this one's, couldn't be built and the UI manager has dropped all waiting
/// requests.
void Context::ui_onDropped(UIEvent& event) {
    if (event.id != _uiid) return;
    Ref<Context> self(this);
    // Collected before anything changes, because fail() and its listeners alter _progress.
    std::vector<Step> waiting;
    for (Step step : {CREATE, OPEN, CLOSE, DISPOSE}) {
        if (_progress[step].running && _progress[step].own > 0) waiting.push_back(step);
    }
    if (std::ranges::find(waiting, CREATE) != waiting.end()) {
        // if this was a second creation, go back to the earlier UI
        _uiid = _replaced.empty() ? 0 : _replaced.back();
        if (_uiid) _replaced.pop_back();
    }
    // creation comes last, because the listeners of its failure continue at once
    for (Step step : std::views::reverse(waiting)) {
        // Repeats a dropped step if there is a UI to go back to, and disposal in any case, since
        // request() completes it by timer when _uiid is 0. `own` becomes 1, because one request
        // replaces however many were dropped. If a first creation fails while an open() waits,
        // _uiid is 0, so OPEN fails and then CREATE.
        if (step != CREATE && (_uiid || step == DISPOSE)) {
            _progress[step].own = 1;
            request(step);
        } else {
            fail(step);
        }
    }
}

void Context::child_onCompleted(Event& event) {
    const auto* child = static_cast<Context*>(event.target());
    event.target()->off(event.type(), this, &Context::child_onCompleted);
    const auto step =
        Step(std::ranges::find(UIEvent::COMPLETED, event.type()) - std::begin(UIEvent::COMPLETED));
    std::erase(_progress[step].children, child);
    check(step);
}

// One failed child fails the whole step here. When a sibling fails or completes later, `running`
// is already false and nothing more happens.
void Context::child_onFailed(Event& event) {
    const auto step =
        Step(std::ranges::find(UIEvent::COMPLETED, event.data().text()) - std::begin(UIEvent::COMPLETED));
    if (_progress[step].running) fail(step);
}

void Context::fail(Step step) {
    // Reset before dispatching, so that a listener can start the step again without its new
    // progress being wiped.
    _progress[step] = {};
    dispatch(STEP_FAILED, UIEvent::COMPLETED[step]);
}

void Context::check(Step step) {
    const Progress& progress = _progress[step];
    if (progress.running && progress.own == 0 && progress.children.empty()) finish(step);
}

// Sets the state, calls the hook and then dispatches, so listeners find the new state and a
// parent's hook follows those of its children. On disposal the hook comes first, while children
// and owner are still there. The Ref keeps the context alive if a hook or listener releases it.
void Context::finish(Step step) {
    Ref<Context> self(this);
    _progress[step] = {};
    // guarded, because the step must be completed even if the hook throws
    switch (step) {
    case CREATE:
        _created = true;
        guarded([&] { onCreated(); });
        break;
    case OPEN:
        _opened = true;
        applyAlign();
        guarded([&] { onOpened(); });
        break;
    case CLOSE:
        // close() was called before the opening was completed, so `shown` has to end again
        if (std::exchange(_opened, false)) shown.end();
        guarded([&] { onClosed(); });
        break;
    case DISPOSE: {
        guarded([&] { onDisposed(); });
        // Both scopes end once more, for anything added since dispose() began.
        shown.end();
        alive.end();
        const auto dropped = std::exchange(_children, {});
        for (const Child& child : dropped) child.context->_owner = nullptr;
        _owner = nullptr;
        _transitions = _closeTransition = {};
        _created = _opened = false;
        _disposed = true;
        break;
    }
    }
    UIEvent event(UIEvent::COMPLETED[step], _uiid);
    dispatch(event);
}

// Setting true marks the whole subtree as disposed and not created, so applyAlign() leaves its
// roots alone. Setting false affects this context alone.
void Context::setDisposed(bool value) {
    _disposed = value;
    if (!value) return;
    _created = false;
    for (const Child& child : _children) child.context->setDisposed(true);
}

// --- root and alignment

Sprite* Context::root() const { return dynamic_cast<Sprite*>(ORVO::uiManager().getUI(_uiid)); }

std::string Context::name() const {
    const Sprite* shownRoot = root();
    return shownRoot ? shownRoot->name() : _key;
}

// The value isn't handed down: each child applies its own alignment again.
void Context::setAlign(const std::string& align) {
    _align = align;
    for (const Child& child : _children) child.context->setAlign(std::string(child.context->_align));
    applyAlign();
}

// Does nothing without a created root that has a parent; finish() calls it again on opening. Stage
// edges are converted to the parent's coordinates: with a parent at the origin scaled by 2, a
// stage height of 800 becomes 400, and a root 100 high is placed at 300.
void Context::applyAlign() {
    Sprite* root = _created && !_disposed ? this->root() : nullptr;
    const Sprite* parent = root ? root->parent() : nullptr;
    if (!parent) return;
    if (_align == "top") root->setY(parent->globalToLocal({0, 0}).y);
    const float bottom = Runtime::current().engine.stage().stageHeight();
    if (_align == "bottom") root->setY(parent->globalToLocal({0, bottom}).y - root->height());
}

}
