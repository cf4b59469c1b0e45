#pragma once
#include <cstdint>
#include <type_traits>
#include <utility>

namespace dunmire {

class Class;

/// Base of all reference-counted objects: display objects, screens, owners of listeners.
///
/// An object lives as long as a Ref holds it. The creator counts as the first holder, so an object that is a
/// plain variable or member is never deleted. expire() ends the object early: every WeakRef to it becomes empty
/// and its listeners and tweens stop, even if a Ref still holds it.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// The class's name and named properties; see Class.h.
    virtual const Class& type() const;

    void retain() const { ++_holders; }
    void release() const {
        if (--_holders == 0) end();
    }
    /// The number of holders; a pool reuses an object that only the pool holds.
    unsigned holders() const { return _holders; }

protected:
    virtual ~Object() { expire(); }
    void expire();
    /// Called when the last holder lets go, while the object is still complete: the place to stop whatever may
    /// call a derived class. It is not called for plain variables and members.
    virtual void ending() {}

private:
    template <typename T>
    friend class WeakRef;
    struct Link {
        Object* object;
        unsigned pointers;
    };
    void end() const;
    static Link* noLink();
    Link* link();

    mutable unsigned _holders = 1;
    Link* _link = nullptr;
};

/// A counted reference: the object lives at least as long as the Ref.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _object(object) {
        if (_object) _object->retain();
    }
    Ref(const Ref& other) : Ref(other._object) {}
    Ref(Ref&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    template <typename U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : Ref(other.get()) {}
    template <typename U>
        requires std::is_convertible_v<U*, T*>
    Ref(Ref<U>&& other) noexcept : _object(other.detach()) {}
    ~Ref() {
        if (_object) _object->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(_object, other._object);
        return *this;
    }

    /// Takes over the creator's reference without counting it again.
    static Ref adopt(T* object) {
        Ref ref;
        ref._object = object;
        return ref;
    }
    T* detach() { return std::exchange(_object, nullptr); }

    T* get() const { return _object; }
    T* operator->() const { return _object; }
    T& operator*() const { return *_object; }
    explicit operator bool() const { return _object != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a._object == b._object; }
    friend bool operator==(const Ref& a, const T* b) { return a._object == b; }

private:
    T* _object = nullptr;
};

template <typename T, typename... Arguments>
Ref<T> make(Arguments&&... arguments) {
    return Ref<T>::adopt(new T(std::forward<Arguments>(arguments)...));
}

/// A reference that doesn't keep the object alive; it becomes empty when the object expires.
template <typename T>
class WeakRef {
public:
    WeakRef() = default;
    WeakRef(T* object) : _object(object) {
        if (_object) {
            _link = const_cast<std::remove_const_t<T>*>(_object)->link();
            ++_link->pointers;
        }
    }
    WeakRef(const Ref<T>& object) : WeakRef(object.get()) {}
    WeakRef(const WeakRef& other) : _object(other._object), _link(other._link) {
        if (_link) ++_link->pointers;
    }
    WeakRef(WeakRef&& other) noexcept
        : _object(std::exchange(other._object, nullptr)), _link(std::exchange(other._link, nullptr)) {}
    ~WeakRef() {
        if (_link && --_link->pointers == 0 && !_link->object) delete _link;
    }
    WeakRef& operator=(WeakRef other) noexcept {
        std::swap(_object, other._object);
        std::swap(_link, other._link);
        return *this;
    }

    T* get() const { return _link && _link->object ? _object : nullptr; }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    T* _object = nullptr;
    Object::Link* _link = nullptr;
};

}
