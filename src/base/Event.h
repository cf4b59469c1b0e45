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

/// Something that has happened, on its way through the listeners of one dispatcher after the other.
/// Kinds of events that carry more derive from this; a listener takes the kind that its event name promises.
class Event {
public:
    explicit Event(std::string type, Value data = {}, bool bubbles = false)
        : _type(std::move(type)), _data(std::move(data)), _bubbles(bubbles) {}
    virtual ~Event() = default;

    const std::string& type() const { return _type; }
    const Value& data() const { return _data; }
    bool bubbles() const { return _bubbles; }
    EventDispatcher* target() const { return _target; }   ///< where it was dispatched
    EventDispatcher* current() const { return _current; } ///< whose listeners hear it now

    /// Later listeners hear nothing any more, here or further up.
    void stop() { _stopped = true; }
    bool stopped() const { return _stopped; }
    /// Asks whoever dispatched it not to do what usually follows.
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

/// Tells its listeners by name what has happened, at once and in the order in which they registered.
///
///     bus.on("slot_spin", this, &Reel::bus_onSpin);    // void Reel::bus_onSpin(Event&), or without argument
///
/// Owner and function are a listener's identity: the same pair twice counts once, off() takes it out, and
/// with its owner it ends. One added while an event is on its way hears the next event, one removed hears
/// nothing more. For a lambda, use a Scope, which takes it out again.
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

    /// A listener without owner; the number takes it out. Scope does that for you.
    ListenerId listen(std::string_view type, std::function<void(Event&)> function);
    void unlisten(ListenerId id);
    /// Hears the next one only, or the next that the filter lets through. For an answer that counts even when
    /// whoever has asked is gone by then.
    void once(std::string_view type, std::function<void(Event&)> function,
              std::function<bool(Event&)> filter = {});

    /// All listeners of one event, or of all.
    void removeListeners(std::string_view type = {});
    bool hasListener(std::string_view type) const;

    void dispatch(Event& event);
    void dispatch(std::string type, Value data = {}, bool bubbles = false) {
        // most events of most objects are heard by nobody
        if (!_listeners && !bubbles) return;
        Event event(std::move(type), std::move(data), bubbles);
        dispatch(event);
    }

protected:
    /// Where a bubbling event goes next.
    virtual EventDispatcher* bubbleParent() const { return nullptr; }

private:
    /// Any pointer to a member function, comparable.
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
