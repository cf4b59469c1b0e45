#pragma once
#include "base/Object.h"

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// What JSON, data tables, layouts and event payloads hold.
///
/// Lists, objects and texts are shared: a copy of the value is the same list, and what one reader writes
/// into a row, all see. clone() makes an independent copy. Objects keep the order of insertion.
/// The reading functions never fail: what is not there, or is of another kind, reads as the fallback.
/// The looser rules of the data files ("0x10" is a number, any text is true) are in Loose.h.
///
/// A value belongs to one thread; a decoder builds a whole tree and moves it over. It must not contain itself.
class Value {
public:
    enum class Kind : uint8_t { none, boolean, number, text, list, object, handle };
    struct Entry;

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : _kind(Kind::boolean) { _data.boolean = value; }
    template <typename T>
        requires((std::is_arithmetic_v<T> || std::is_enum_v<T>) && !std::is_same_v<T, bool>)
    Value(T value) : _kind(Kind::number) {
        _data.number = static_cast<double>(value);
    }
    Value(std::string text);
    Value(std::string_view text) : Value(std::string(text)) {}
    Value(const char* text) : Value(std::string(text)) {}
    /// An engine object that travels in an event or a layout.
    Value(Object* handle);
    template <typename T>
    Value(const Ref<T>& handle) : Value(static_cast<Object*>(handle.get())) {}
    static Value list(std::initializer_list<Value> items = {});
    static Value list(std::vector<Value> items);
    static Value object(std::initializer_list<Entry> entries = {});

    Value(const Value& other);
    Value(Value&& other) noexcept : _kind(std::exchange(other._kind, Kind::none)), _data(other._data) {}
    Value& operator=(Value other) noexcept {
        std::swap(_kind, other._kind);
        std::swap(_data, other._data);
        return *this;
    }
    ~Value() {
        if (_kind >= Kind::text) drop();
    }

    Kind kind() const { return _kind; }
    bool isNone() const { return _kind == Kind::none; }
    bool isBoolean() const { return _kind == Kind::boolean; }
    bool isNumber() const { return _kind == Kind::number; }
    bool isText() const { return _kind == Kind::text; }
    bool isList() const { return _kind == Kind::list; }
    bool isObject() const { return _kind == Kind::object; }
    bool isHandle() const { return _kind == Kind::handle; }

    bool boolean(bool fallback = false) const { return isBoolean() ? _data.boolean : fallback; }
    double number(double fallback = 0) const { return isNumber() ? _data.number : fallback; }
    /// Cut toward zero and held within the range of the type; NaN is the fallback.
    int integer(int fallback = 0) const;
    int64_t wide(int64_t fallback = 0) const;
    /// The text, or the empty text for every other kind.
    const std::string& text() const;
    std::string text(std::string_view fallback) const { return isText() ? text() : std::string(fallback); }
    template <typename T>
    T* handle() const {
        return dynamic_cast<T*>(handleObject());
    }

    /// get<int>(), get<double>(), get<bool>(), get<std::string>(), get<int64_t>(), get<Value>().
    template <typename T>
    T get(T fallback = {}) const;

    // --- lists
    size_t size() const; ///< items of a list, entries of an object, otherwise 0
    bool empty() const { return size() == 0; }
    const Value& at(size_t index) const; ///< none when there is no such item
    const Value& operator[](size_t index) const { return at(index); }
    const Value& operator[](int index) const { return index < 0 ? at(~size_t(0)) : at(size_t(index)); }
    void push(Value item); ///< makes an empty value a list
    void set(size_t index, Value item);
    void insert(size_t index, Value item);
    void removeAt(size_t index);
    void resize(size_t size);
    /// The items of a list; empty for every other kind. Invalid as soon as the list grows.
    std::span<const Value> items() const;

    // --- objects
    const Value& operator[](std::string_view key) const; ///< none when there is no such key
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    template <typename T>
    T get(std::string_view key, T fallback = {}) const {
        return (*this)[key].template get<T>(std::move(fallback));
    }
    /// Without this, get<bool>("key") would take the key for a fallback, as any pointer is a true one.
    template <typename T>
    T get(const char* key, T fallback = {}) const {
        return get<T>(std::string_view(key), std::move(fallback));
    }
    bool has(std::string_view key) const;
    void set(std::string_view key, Value value); ///< makes an empty value an object
    bool remove(std::string_view key);
    /// The entries in order of insertion; empty for every other kind. Invalid as soon as the object grows.
    std::span<const Entry> entries() const;

    void clear();        ///< removes all items or entries; other readers of the list see that too
    Value clone() const; ///< deep; engine objects inside stay the same ones

    /// Same kind and same content; lists and objects are compared item by item.
    friend bool operator==(const Value& a, const Value& b);
    /// Whether both are the very same list, object, text or handle.
    bool same(const Value& other) const { return _kind == other._kind && _data.shared == other._data.shared; }

private:
    struct Shared;
    struct Text;
    struct List;
    struct Map;
    union Data {
        bool boolean;
        double number;
        Shared* shared;
        Object* handle;
    };

    Value(Kind kind, Shared* shared) : _kind(kind) { _data.shared = shared; }
    Object* handleObject() const { return isHandle() ? _data.handle : nullptr; }
    List& asList();
    Map& asMap();
    void drop();

    Kind _kind = Kind::none;
    Data _data{.number = 0};
};

struct Value::Entry {
    std::string key;
    Value value;
};

template <>
inline int Value::get<int>(int fallback) const {
    return integer(fallback);
}
template <>
inline int64_t Value::get<int64_t>(int64_t fallback) const {
    return wide(fallback);
}
template <>
inline double Value::get<double>(double fallback) const {
    return number(fallback);
}
template <>
inline bool Value::get<bool>(bool fallback) const {
    return boolean(fallback);
}
template <>
inline std::string Value::get<std::string>(std::string fallback) const {
    return isText() ? text() : fallback;
}
template <>
inline Value Value::get<Value>(Value fallback) const {
    return isNone() ? fallback : *this;
}

}
