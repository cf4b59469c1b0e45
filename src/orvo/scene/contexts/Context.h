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

/// A screen, or a part of one: the display objects of one layout row, and child contexts that go with it
/// through every step of its life.
///
/// A step is over when its own UI and all children have completed it, children first: a parent's hook always
/// finds its children's done. Screens that the application shows are stepped by the context manager, children
/// by their parent. Subclasses override the hooks, or the steps themselves and call the base.
class Context : public ISceneContext {
public:
    /// Without a key the whole table is the layout.
    explicit Context(std::string tableName = {}, std::string key = {});
    ~Context() override;

    /// Makes the context a child. A name that is taken is an error.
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
    void dispose(const Value& args = {}) override; ///< closes first when it is open
    void onCreated() override {}
    void onOpened() override {}
    void onClosed() override {}
    void onDisposed() override {}

    bool isCreated() const override { return _created; }
    bool isOpened() const { return _opened; }
    bool isDisposed() const { return _disposed; }

    Sprite* root() const override; ///< null until it is created
    std::string name() const;      ///< the root's, else the layout's key
    Context* owner() const { return _owner; }
    /// "top" and "bottom" keep it at that edge of the screen, however the screen is scaled.
    const std::string& align() const override { return _align; }
    void setAlign(const std::string& align) override;

protected:
    void setIsOpened(bool value) override { _opened = value; }
    void setDisposed(bool value) override;
    void ending() override;

    int _uiid = 0;
    kit::Transition _transitions, _closeTransition; ///< for opening and closing
    std::vector<int> _actionType; ///< what starts to move when it opens; empty: the UI manager's default

    /// What goes on while it is open, and what goes on until it is disposed. Both end as soon as the step
    /// begins.
    Scope shown, alive;

private:
    enum Step : uint8_t { CREATE, OPEN, CLOSE, DISPOSE };
    struct Child {
        std::string name;
        Ref<Context> context;
    };
    /// What a step still waits for.
    struct Progress {
        bool running = false;
        int own = 0; ///< requests for its own UI; asked twice, the step ends with the second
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
    std::vector<int> _replaced; ///< UIs of earlier creations, gone when the new one stands
    bool _created = false, _opened = false, _disposed = false;
    TimerScope _timers;
};

}
