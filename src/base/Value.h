#pragma once
#include "base/Object.h"

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// A value of JSON, data tables, layouts or events.
///
/// Lists, objects and texts are shared: a copy refers to the same list, so a change is visible in all copies;
/// clone() makes an independent copy. Objects keep the order of insertion.
/// Getters never fail: if a value is missing or of another kind, they return the fallback.
/// Loose.h has the lenient conversions of data files ("0x10" is a number, any non-empty text is true).
///
/// A value and its copies belong to one thread; a decoder thread builds a whole tree and moves it to another
/// thread. A value must not contain itself.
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
    /// A reference to an engine object, as in events and layouts.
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
    /// Cuts the fraction off and clamps to the range of the type; the fallback for NaN.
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
    const Value& at(size_t index) const; ///< an empty value if the index is out of range
    const Value& operator[](size_t index) const { return at(index); }
    const Value& operator[](int index) const { return index < 0 ? at(~size_t(0)) : at(size_t(index)); }
    void push(Value item); ///< turns an empty value into a list
    void set(size_t index, Value item);
    void insert(size_t index, Value item);
    void removeAt(size_t index);
    void resize(size_t size);
    /// The items of a list; empty for every other kind. The span is invalid once the list changes.
    std::span<const Value> items() const;

    // --- objects
    const Value& operator[](std::string_view key) const; ///< an empty value if the key is missing
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    template <typename T>
    T get(std::string_view key, T fallback = {}) const {
        return (*this)[key].template get<T>(std::move(fallback));
    }
    /// Without this overload get<bool>("key") would call get(bool fallback), since a pointer converts to bool.
    template <typename T>
    T get(const char* key, T fallback = {}) const {
        return get<T>(std::string_view(key), std::move(fallback));
    }
    bool has(std::string_view key) const;
    void set(std::string_view key, Value value); ///< turns an empty value into an object
    bool remove(std::string_view key);
    /// The entries in order of insertion; empty for every other kind. The span is invalid once the object
    /// changes.
    std::span<const Entry> entries() const;

    void clear();        ///< removes all items or entries, also for copies of this value
    Value clone() const; ///< deep copy; handles refer to the same engine objects

    /// True for the same kind and content; lists and objects are compared item by item.
    friend bool operator==(const Value& a, const Value& b);
    /// True if both values are the same shared list, object, text or handle, not only equal.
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
