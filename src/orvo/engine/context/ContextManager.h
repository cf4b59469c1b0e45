#pragma once
#include "base/Timers.h"
#include "orvo/engine/StepRunner.h"
#include "orvo/engine/context/IContext.h"

#include <map>
#include <memory>
#include <vector>

namespace dunmire {

class DisplayObject;

/// The application's screens by name. create(), open(), close() and dispose() only queue a step; steps run one
/// after another. When a step is done, the manager dispatches "create_completed", "open_completed",
/// "close_completed" or "dispose_completed" with the screen's name, and "complete" when the queue is empty.
///
/// It also shows the mask that covers the display while a screen is being created. Requests are counted, so
/// that several callers can share the mask, and a timer removes it if hideMask() is never called.
class ContextManager : public EventDispatcher {
public:
    explicit ContextManager(Ref<DisplayObject> mask = {});
    ~ContextManager() override;

    struct Adding {
        bool create = true;       ///< queues the creation, unless the context is already created
        bool needShowMask = true; ///< shows the mask until the context is created
    };
    /// Registers a context. Throws if the name is taken.
    void addContext(const std::string& name, Ref<IContext> context, Adding adding);
    void addContext(const std::string& name, Ref<IContext> context) {
        addContext(name, std::move(context), {});
    }
    IContext* getContext(std::string_view name) const;
    template <typename T>
    T* getContext(std::string_view name) const {
        return dynamic_cast<T*>(getContext(name));
    }
    bool hasContext(std::string_view name) const { return getContext(name); }
    /// True from the request to open a context until the request to close it.
    bool isShown(std::string_view name) const;

    // unknown names are ignored
    void create(std::string_view name, const Value& args = {}, bool needShowMask = true);
    void open(std::string_view name, const Value& args = {});
    void close(std::string_view name, const Value& args = {});
    void dispose(std::string_view name, const Value& args = {});
    void disposeAll();
    /// True if further steps wait behind the running one.
    bool isBusy() const { return _steps.waiting() > 0; }

    static constexpr double MASK_EXPIRATION = 10000;
    /// Shows the mask for at most maskExpiration milliseconds; with 0 it stays until hideMask(), even if an
    /// earlier request expires.
    void showMask(double maskExpiration = MASK_EXPIRATION);
    void hideMask(bool force = false);
    bool isMasked() const;

    /// Aligns all screens again after the display's scale has changed.
    void align();

private:
    struct Process {
        int type;
        std::string name;
        Value args;
        bool masked = false; ///< the step has shown the mask and must release it
    };
    bool add(int type, std::string_view name, const Value& args, bool masked = false);
    void start(const std::shared_ptr<Process>& process, StepRunner::Done done);
    void context_onCompleted(Event& event);
    void context_onFailed(Event& event);
    void stopListening();
    void releaseMask();
    void takeMaskOff();

    std::map<std::string, Ref<IContext>, std::less<>> _contexts;
    std::shared_ptr<Process> _current;             ///< null between two steps
    std::vector<std::weak_ptr<Process>> _openings; ///< requests to open a context; expired when they are done
    StepRunner::Done _done;
    StepRunner _steps;

    Ref<DisplayObject> _mask;
    int _maskCount = 0;
    Timers::Id _expiry = 0; ///< timer of the latest request; timers of earlier requests go on
    TimerScope _expiries, _timers;
};

}
