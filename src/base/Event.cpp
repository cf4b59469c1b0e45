/*
 * Keeps listeners in one ordered list and calls those whose type matches an event, going up the
 * parents if the event bubbles. Listeners either belong to an object, which they hold weakly, or
 * are free functions with an id. Removal only marks an entry; tidy() erases marked and ownerless
 * ones once no dispatch walks the list, so that indexes stay valid in nested dispatches.
 */
#include "base/Event.h"

namespace dunmire {

struct EventDispatcher::Listener {
    std::string type;
    WeakRef<Object> owner;
    Function function;
    Caller caller = nullptr;
    std::shared_ptr<std::function<void(Event&)>> free; ///< set instead of owner and function for listen()
    // Stays 0 for listeners with an owner; unlisten() ignores 0, or it would remove all of these.
    ListenerId id = 0;
    bool removed = false;

    bool gone() const { return removed || (!free && !owner); }
};

/// A running dispatch shares this list, so that a listener may destroy the dispatcher.
struct EventDispatcher::Listeners {
    std::vector<Listener> all;
    ListenerId lastId = 0;
    // The number of hear() calls running on this list, nested ones included.
    int walking = 0;

    void tidy() {
        if (walking == 0) std::erase_if(all, [](const Listener& listener) { return listener.gone(); });
    }
};

EventDispatcher::Listeners& EventDispatcher::listeners() {
    if (!_listeners) _listeners = std::make_shared<Listeners>();
    return *_listeners;
}

void EventDispatcher::add(std::string_view type, Object* owner, Function function, Caller caller) {
    auto& all = listeners().all;
    size_t ended = 0;
    // Removed entries don't count as duplicates, so a listener that is taken off and added again
    // during a dispatch goes to the end.
    for (const Listener& known : all) {
        if (known.gone())
            ++ended;
        else if (known.owner.get() == owner && known.function == function && known.type == type)
            return;
    }
    // Sweeps only when more than half are gone, such as 3 of 4, so that entries of dead owners
    // don't pile up and other calls skip the erase.
    if (ended > all.size() / 2) listeners().tidy();
    all.push_back({.type = std::string(type), .owner = owner, .function = function, .caller = caller});
}

void EventDispatcher::remove(std::string_view type, Object* owner, const Function& function) {
    if (!_listeners) return;
    for (Listener& known : _listeners->all) {
        if (known.owner.get() == owner && known.function == function && known.type == type)
            known.removed = true;
    }
    _listeners->tidy();
}

EventDispatcher::ListenerId EventDispatcher::listen(std::string_view type,
                                                    std::function<void(Event&)> function) {
    Listener listener{.type = std::string(type)};
    // Shared, so that hear() can hold the function while it runs, even if its entry moves in
    // memory.
    listener.free = std::make_shared<std::function<void(Event&)>>(std::move(function));
    listener.id = ++listeners().lastId;
    listeners().all.push_back(std::move(listener));
    return _listeners->lastId;
}

void EventDispatcher::once(std::string_view type, std::function<void(Event&)> function,
                           std::function<bool(Event&)> filter) {
    // The lambda is made before listen() returns the id, so it reads the id through this shared
    // variable.
    auto id = std::make_shared<ListenerId>(0);
    *id = listen(type, [id, function = std::move(function), filter = std::move(filter)](Event& event) {
        if (filter && !filter(event)) return;
        // Removed before the call, so that an event of this type dispatched by the function
        // doesn't trigger it again. The running lambda survives, because hear() holds it.
        event.current()->unlisten(*id);
        function(event);
    });
}

void EventDispatcher::unlisten(ListenerId id) {
    if (!_listeners || !id) return;
    for (Listener& known : _listeners->all) {
        if (known.id == id) known.removed = true;
    }
    _listeners->tidy();
}

void EventDispatcher::removeListeners(std::string_view type) {
    if (!_listeners) return;
    for (Listener& known : _listeners->all) known.removed |= type.empty() || known.type == type;
    _listeners->tidy();
}

bool EventDispatcher::hasListener(std::string_view type) const {
    if (!_listeners) return false;
    for (const Listener& known : _listeners->all) {
        if (!known.gone() && known.type == type) return true;
    }
    return false;
}

void EventDispatcher::dispatch(Event& event) {
    event._target = this;
    // The reference keeps the dispatcher alive while its listeners run.
    Ref<EventDispatcher> current(this);
    while (current && !event._stopped) {
        // the parent is read first: a listener may remove the object from its tree, and the event still goes up
        Ref<EventDispatcher> next(event._bubbles ? current->bubbleParent() : nullptr);
        event._current = current.get();
        current->hear(event);
        current = next;
    }
    event._current = nullptr;
}

void EventDispatcher::hear(Event& event) {
    if (!_listeners) return;
    auto table = _listeners;
    struct Walk {
        Listeners& table;
        explicit Walk(Listeners& walked) : table(walked) { ++table.walking; }
        // Runs on an exception too; otherwise walking would stay above 0 and nothing would be
        // erased any more.
        ~Walk() {
            --table.walking;
            table.tidy();
        }
    } walk(*table);

    // during a dispatch listeners are only appended; new ones are called from the next event on
    for (size_t i = 0, count = table->all.size(); i < count && !event._stopped; ++i) {
        const Listener& listener = table->all[i];
        // Checked at each step, as an earlier listener may have removed this one.
        if (listener.removed || listener.type != event.type()) continue;
        if (auto function = listener.free) {
            (*function)(event);
        } else if (Ref<Object> owner = listener.owner.get()) {
            // copied, because a listener that adds another one may reallocate the list
            auto stored = listener.function;
            listener.caller(owner.get(), stored, event);
        }
    }
}

}
