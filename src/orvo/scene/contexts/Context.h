#pragma once
#include "base/Scope.h"
#include "base/Timers.h"
#include "kit/Transition.h"
#include "orvo/scene/ISceneContext.h"

#include <array>
#include <string>
#include <vector>

namespace dunmire {

class UIEvent;

/// A screen, or a part of one: the display objects of a layout row, and child contexts that take part in every
/// step of its life.
///
/// A step is complete when the context's own UI and all children have completed it; the children's hooks are
/// called first. The context manager runs the steps of registered screens, a parent those of its children.
/// Derived classes override the hooks, or override a step and call the base class.
class Context : public ISceneContext {
public:
    /// An empty key means that the whole table is the layout.
    explicit Context(std::string tableName = {}, std::string key = {});
    ~Context() override;

    /// Adds a child. Throws if the name is taken.
    void addContext(const std::string& name, Ref<Context> context);
    Context* getContext(std::string_view name) const;
    template <typename T>
    T* getContext(std::string_view name) const {
        return dynamic_cast<T*>(getContext(name));
    }
    void removeContext(std::string_view name);

    void create(const Value& args = {}) override;
    void open(const Value& args = {}) override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override; ///< also closes the context if it is open
    void onCreated() override {}
    void onOpened() override {}
    void onClosed() override {}
    void onDisposed() override {}

    bool isCreated() const override { return _created; }
    bool isOpened() const override { return _opened; }
    bool isDisposed() const { return _disposed; }

    Sprite* root() const override; ///< null until the context is created
    std::string name() const;      ///< the root's name, or the layout's key if there is no root
    Context* owner() const { return _owner; }
    /// "top" or "bottom" keeps the context at that edge of the display, whatever the scale.
    const std::string& align() const override { return _align; }
    void setAlign(const std::string& align) override;

protected:
    void setIsOpened(bool value) override { _opened = value; }
    void setDisposed(bool value) override;
    void ending() override;

    int _uiid = 0;
    kit::Transition _transitions, _closeTransition; ///< transitions for opening and closing
    std::vector<int> _actionType; ///< which animations start on opening; if empty, the UI manager's default

    /// `shown` ends when close() begins, and also when open() begins, in case the screen is still open. `alive`
    /// ends when dispose() begins.
    Scope shown, alive;

private:
    enum Step : uint8_t { CREATE, OPEN, CLOSE, DISPOSE };
    struct Child {
        std::string name;
        Ref<Context> context;
    };
    /// The parts of a step that are not completed yet.
    struct Progress {
        bool running = false;
        /// Number of requests for its own UI; if a step was requested twice, it ends with the second
        int own = 0;
        std::vector<const Context*> children;
    };

    void run(Step step, const Value& args);
    void request(Step step);
    void check(Step step);
    void finish(Step step);
    void fail(Step step);
    void ui_onCompleted(UIEvent& event);
    void ui_onDropped(UIEvent& event);
    void child_onCompleted(Event& event);
    void child_onFailed(Event& event);
    void applyAlign();

    std::string _table, _key, _align;
    std::vector<Child> _children;
    Context* _owner = nullptr;
    std::array<Progress, 4> _progress;
    std::vector<int> _replaced; ///< UIs of earlier creations, disposed when the new one is complete
    bool _created = false, _opened = false, _disposed = false;
    TimerScope _timers;
};

}
