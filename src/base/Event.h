#pragma once
#include "base/Value.h"

#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

class EventDispatcher;

/// An event on its way through the listeners of a dispatcher and, if it bubbles, of the dispatcher's parents.
/// Events with more data are derived classes; a listener takes the class that belongs to the event's type.
class Event {
public:
    explicit Event(std::string type, Value data = {}, bool bubbles = false)
        : _type(std::move(type)), _data(std::move(data)), _bubbles(bubbles) {}
    virtual ~Event() = default;

    const std::string& type() const { return _type; }
    const Value& data() const { return _data; }
    bool bubbles() const { return _bubbles; }
    EventDispatcher* target() const { return _target; }   ///< the dispatcher that the event was dispatched on
    EventDispatcher* current() const { return _current; } ///< the dispatcher whose listeners are being called

    /// Calls no further listeners, neither of this dispatcher nor of its parents.
    void stop() { _stopped = true; }
    bool stopped() const { return _stopped; }
    /// Asks the dispatching code to skip its default action; that code checks prevented().
    void preventDefault() { _prevented = true; }
    bool prevented() const { return _prevented; }

private:
    friend class EventDispatcher;
    std::string _type;
    Value _data;
    EventDispatcher* _target = nullptr;
    EventDispatcher* _current = nullptr;
    bool _bubbles, _stopped = false, _prevented = false;
};

/// Calls listeners by event type, at once and in the order in which they registered.
///
///     bus.on("slot_spin", this, &Reel::bus_onSpin);    // void Reel::bus_onSpin(Event&), or without argument
///
/// A listener is identified by its owner and function: adding the same pair twice counts once, off() removes
/// it, and it ends with its owner. A listener that is added during a dispatch is called from the next event on;
/// a removed one is not called any more. For a lambda use a Scope, which removes it at its end.
class EventDispatcher : public Object {
public:
    using ListenerId = unsigned;

    template <typename Owner, typename Base, typename Argument>
    void on(std::string_view type, Owner* owner, void (Base::*function)(Argument&)) {
        add(type, owner, function, [](Object* object, const Function& stored, Event& event) {
            (static_cast<Owner*>(object)->*stored.as<void (Base::*)(Argument&)>())(
                static_cast<Argument&>(event));
        });
    }
    template <typename Owner, typename Base>
    void on(std::string_view type, Owner* owner, void (Base::*function)()) {
        add(type, owner, function, [](Object* object, const Function& stored, Event&) {
            (static_cast<Owner*>(object)->*stored.as<void (Base::*)()>())();
        });
    }
    template <typename Owner, typename Member>
    void off(std::string_view type, Owner* owner, Member function) {
        remove(type, owner, Function(function));
    }

    /// Adds a listener without an owner. It stays until unlisten() gets its id; a Scope does that by itself.
    ListenerId listen(std::string_view type, std::function<void(Event&)> function);
    void unlisten(ListenerId id);
    /// Calls the function for the next event that the filter accepts, then removes it. It has no owner, so that
    /// a server's answer counts even if the screen that sent the command is closed.
    void once(std::string_view type, std::function<void(Event&)> function,
              std::function<bool(Event&)> filter = {});

    /// Removes the listeners of one event type, or all if the type is empty.
    void removeListeners(std::string_view type = {});
    bool hasListener(std::string_view type) const;

    void dispatch(Event& event);
    void dispatch(std::string type, Value data = {}, bool bubbles = false) {
        // fast path: most dispatchers have no listeners
        if (!_listeners && !bubbles) return;
        Event event(std::move(type), std::move(data), bubbles);
        dispatch(event);
    }

protected:
    /// The dispatcher that a bubbling event goes to next; null at the root.
    virtual EventDispatcher* bubbleParent() const { return nullptr; }

private:
    /// A pointer to a member function of any class, stored as comparable bytes.
    struct Function {
        Function() = default;
        template <typename Member>
        explicit Function(Member member) {
            static_assert(sizeof(member) <= sizeof(bytes));
            std::memcpy(bytes.data(), &member, sizeof(member));
        }
        template <typename Member>
        Member as() const {
            Member member;
            std::memcpy(&member, bytes.data(), sizeof(member));
            return member;
        }
        bool operator==(const Function&) const = default;
        std::array<std::byte, 2 * sizeof(void*)> bytes{};
    };
    using Caller = void (*)(Object*, const Function&, Event&);
    struct Listener;
    struct Listeners;

    void add(std::string_view type, Object* owner, Function function, Caller caller);
    template <typename Member>
    void add(std::string_view type, Object* owner, Member function, Caller caller) {
        add(type, owner, Function(function), caller);
    }
    void remove(std::string_view type, Object* owner, const Function& function);
    void hear(Event& event);
    Listeners& listeners();

    std::shared_ptr<Listeners> _listeners;
};

}
