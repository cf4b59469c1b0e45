/*
 * Turns requests to create, open, close or dispose a context into queued steps and runs them one
 * at a time. add() puts a Process into _steps; the runner later calls start(), which listens for
 * the context's completion or failure before it starts the step. The event handlers then clean up
 * and call the stored _done, so that the runner can go on. The clean-up reads _current, so it must
 * come before _current is cleared.
 */
#include "orvo/engine/context/ContextManager.h"

#include "base/Log.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/UIManager.h"

#include <algorithm>
#include <stdexcept>

namespace dunmire {

namespace {
// The order matters: the values are indexes into UIEvent::COMPLETED, so the entry at 2 must be the
// event for CLOSE.
enum Step { CREATE, OPEN, CLOSE, DISPOSE };
/// milliseconds, less than a frame: the call comes with the next turn of the main loop
constexpr double SOON = 0.001;
}

ContextManager::ContextManager(Ref<DisplayObject> mask)
    : _mask(std::move(mask)), _expiries(Runtime::current().engine.timers()),
      _timers(Runtime::current().engine.timers()) {
    _steps.onIdle = [this] { dispatch("complete"); };
    _steps.onFailed = [this](const std::string&) {
        stopListening();
        releaseMask();
        _current = nullptr;
    };
}

ContextManager::~ContextManager() = default;

void ContextManager::addContext(const std::string& name, Ref<IContext> context, Adding adding) {
    if (hasContext(name)) throw std::runtime_error("context already exist. name =" + name);
    const bool create = adding.create && !context->isCreated();
    _contexts[name] = std::move(context);
    if (create) this->create(name, {}, adding.needShowMask);
}

IContext* ContextManager::getContext(std::string_view name) const {
    auto known = _contexts.find(name);
    return known == _contexts.end() ? nullptr : known->second.get();
}

bool ContextManager::isShown(std::string_view name) const {
    const IContext* context = getContext(name);
    // A request that hasn't been carried out counts too. Its weak pointer can be locked as long as
    // the queued step or _current holds the process.
    return context && (context->isOpened() || std::ranges::any_of(_openings, [name](const auto& waiting) {
                           const auto opening = waiting.lock();
                           return opening && opening->name == name;
                       }));
}

// --- queueing steps

void ContextManager::create(std::string_view name, const Value& args, bool needShowMask) {
    // The mask is requested only if the step was queued, because the step's end releases the
    // request. For an unknown name the count would stay too high.
    if (add(CREATE, name, args, needShowMask) && needShowMask) showMask();
}

void ContextManager::open(std::string_view name, const Value& args) { add(OPEN, name, args); }

void ContextManager::close(std::string_view name, const Value& args) {
    if (add(CLOSE, name, args)) getContext(name)->setIsOpened(false);
}

void ContextManager::dispose(std::string_view name, const Value& args) {
    if (add(DISPOSE, name, args)) getContext(name)->setDisposed(true);
}

void ContextManager::disposeAll() {
    _maskCount = 0;
    _steps.clear();
    // _maskCount is 0 already, so the running step must not release its mask request again
    if (_current) _current->masked = false;
    // dispose() only queues, so the map doesn't change during this loop; an entry leaves it when
    // its step completes.
    for (const auto& [name, context] : _contexts) dispose(name);
    takeMaskOff();
    if (_contexts.empty()) _timers.after(SOON, [this] { _steps.next(); });
}

bool ContextManager::add(int type, std::string_view name, const Value& args, bool masked) {
    if (!hasContext(name)) return false;
    auto process = std::make_shared<Process>(type, std::string(name), args, masked);
    std::erase_if(_openings, [](const auto& opening) { return opening.expired(); });
    if (type == OPEN) _openings.push_back(process);
    _steps.add(process->name, [this, process](StepRunner::Done done) { start(process, done); });
    // Only the first step of an idle runner needs the timer. Three requests in one turn make
    // waiting() 1, 2 and 3, so one timer is set; the others follow through done().
    if (!_steps.running() && _steps.waiting() == 1) _timers.after(SOON, [this] { _steps.next(); });
    return true;
}

// --- running steps

void ContextManager::start(const std::shared_ptr<Process>& process, StepRunner::Done done) {
    _current = process;
    _done = std::move(done);
    Ref<IContext> context(getContext(process->name));
    if (!context) {
        // an earlier step has disposed the context
        releaseMask();
        _current = nullptr;
        return _done();
    }
    // Listening begins before the step, because the context may complete it within the call.
    context->on(UIEvent::COMPLETED[process->type], this, &ContextManager::context_onCompleted);
    context->on(IContext::STEP_FAILED, this, &ContextManager::context_onFailed);
    switch (process->type) {
    case CREATE: return context->create(process->args);
    case OPEN: return context->open(process->args);
    case CLOSE: return context->close(process->args);
    case DISPOSE: return context->dispose(process->args);
    }
}

void ContextManager::stopListening() {
    IContext* context = _current ? getContext(_current->name) : nullptr;
    if (!context) return;
    context->off(UIEvent::COMPLETED[_current->type], this, &ContextManager::context_onCompleted);
    context->off(IContext::STEP_FAILED, this, &ContextManager::context_onFailed);
}

void ContextManager::context_onCompleted(Event& event) {
    stopListening();
    releaseMask();
    const std::string name = _current->name;
    if (std::exchange(_current, nullptr)->type == DISPOSE) {
        event.target()->removeListeners();
        // The entry leaves the map before its reference to the context is dropped at the end of
        // this block. Listeners called below therefore find the name free and may add a new
        // context under it.
        auto forgotten = _contexts.extract(name);
    }
    // this manager is kept alive, because listeners may queue more steps or release it
    Ref<ContextManager> self(this);
    const StepRunner::Done done = _done;
    dispatch(event.type(), name);
    done();
}

void ContextManager::context_onFailed(Event& event) {
    // A failure of another step is ignored: while a context opens, a failure with
    // "create_completed" as data leaves the step running.
    if (event.data().text() != UIEvent::COMPLETED[_current->type]) return;
    logError(fmt::format("{}: the step failed before {}", _current->name, event.data().text()));
    stopListening();
    releaseMask();
    _current = nullptr;
    _done();
}

// --- the mask

void ContextManager::releaseMask() {
    if (_current && std::exchange(_current->masked, false)) hideMask();
}

void ContextManager::showMask(double maskExpiration) {
    ++_maskCount;
    if (!_mask) return;
    if (maskExpiration > 0) {
        _expiry = _expiries.after(maskExpiration, [this] { takeMaskOff(); });
    } else {
        // an earlier request's timer must not hide the mask before this request is released
        _expiries.end();
        _expiry = 0;
    }
    ORVO::uiManager().topLayer().add(_mask);
}

void ContextManager::hideMask(bool force) {
    // disposeAll() may have ended the request already
    if (_maskCount > 0) --_maskCount;
    // With two requests, the first call lowers the count to 1 and the mask stays; the second
    // reaches 0 and removes it.
    if (_maskCount == 0 || force) takeMaskOff();
}

// Leaves _maskCount alone, so requests can still be released one by one after a timer has removed
// the mask.
void ContextManager::takeMaskOff() {
    _expiries.cancel(std::exchange(_expiry, 0));
    if (_mask) _mask->removeFromParent();
}

bool ContextManager::isMasked() const { return _mask && _mask->parent(); }

void ContextManager::align() {
    // A copy is passed, because align() returns a reference, perhaps to the very string that
    // setAlign() overwrites.
    for (const auto& [name, context] : _contexts) context->setAlign(std::string(context->align()));
}

}
