#pragma once
#include "base/Timers.h"
#include "orvo/engine/StepRunner.h"
#include "orvo/engine/context/IContext.h"

#include <map>

namespace dunmire {

class DisplayObject;

/// The application's screens by name. Their steps run one after another; whoever asks for one only queues it,
/// and learns of its end from the manager's events: "create_completed", "open_completed", "close_completed" and
/// "dispose_completed" with the screen's name, and "complete" when nothing is left to do.
///
/// It also keeps the mask that covers the screen while something is being built: counted, so that several can
/// share it, and taken off by a timer should nobody do it.
class ContextManager : public EventDispatcher {
public:
    explicit ContextManager(Ref<DisplayObject> mask = {});
    ~ContextManager() override;

    struct Adding {
        bool create = true;       ///< queues its creation, unless it is created already
        bool needShowMask = true; ///< covers the screen until that is done
    };
    /// A name that is taken is an error.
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

    // Names that are not registered are passed over in silence.
    void create(std::string_view name, const Value& args = {}, bool needShowMask = true);
    void open(std::string_view name, const Value& args = {});
    void close(std::string_view name, const Value& args = {});
    void dispose(std::string_view name, const Value& args = {});
    void disposeAll();
    /// Whether steps wait behind the running one.
    bool isBusy() const { return _steps.waiting() > 0; }

    static constexpr double MASK_EXPIRATION = 10000;
    /// Covers the screen for so many milliseconds at most; 0 until it is released, whoever asked before.
    void showMask(double maskExpiration = MASK_EXPIRATION);
    void hideMask(bool force = false);

    /// Puts every screen back to its edge, after the screen was scaled anew.
    void align();

private:
    struct Process {
        int type;
        std::string name;
        Value args;
        bool masked = false; ///< holds a mask request
    };
    bool add(int type, std::string_view name, const Value& args, bool masked = false);
    void start(const std::shared_ptr<Process>& process, StepRunner::Done done);
    void context_onCompleted(Event& event);
    void context_onFailed(Event& event);
    void stopListening();
    void releaseMask();
    void takeMaskOff();

    std::map<std::string, Ref<IContext>, std::less<>> _contexts;
    std::shared_ptr<Process> _current;
    StepRunner::Done _done;
    StepRunner _steps;

    Ref<DisplayObject> _mask;
    int _maskCount = 0;
    Timers::Id _expiry = 0; ///< of the latest request; earlier ones run on
    TimerScope _expiries, _timers;
};

}
