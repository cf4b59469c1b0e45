/*
 * Implements a dynamic value whose texts, lists and objects live in blocks with a count of
 * holders, while handles use the engine object's own count. Copying raises the count and drop()
 * lowers it, so changes made through one copy show in the others. Readers return shared empty
 * constants when something is missing; writers go through asList() or asMap(), which first replace
 * a value of another kind. Code that removes content takes care to destroy it last, since a
 * destructor may come back to the same container.
 */
#include "base/Value.h"

#include <cmath>
#include <limits>

namespace dunmire {

namespace {

// Getters return references to these two, so they must outlive every call and stay unchanged.
const Value none;
const std::string emptyText;

template <typename T>
T clamped(double number, T fallback) {
    // The limits are tested before the cast, because casting a double that is out of range is
    // undefined. As an int, 3e9 gives 2147483647 and -2.9 gives -2. The largest int64_t rounds up
    // to 2^63 as a double, so >= also catches that value.
    if (std::isnan(number)) return fallback;
    if (number <= double(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
    if (number >= double(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
    return T(number);
}

}

// The creator is the first holder. The count is not atomic, and there is no virtual destructor, so
// drop() must cast to the exact type before it deletes.
struct Value::Shared {
    unsigned holders = 1;
};

struct Value::Text : Shared {
    std::string text;
};

struct Value::List : Shared {
    std::vector<Value> items;
};

/// Entries in order of insertion. Above LINEAR entries a hash index speeds up the search.
struct Value::Map : Shared {
    std::vector<Entry> entries;
    std::vector<uint32_t> index; ///< position + 1 by hash, open addressing; empty for small objects

    static constexpr size_t LINEAR = 12;

    size_t find(std::string_view key) const {
        if (index.empty()) {
            for (size_t i = 0; i < entries.size(); ++i) {
                if (entries[i].key == key) return i;
            }
            return entries.size();
        }
        // Ends at a free slot, which always exists because put() keeps the index at most half
        // full. The mask wraps the search around and needs a size that is a power of two.
        for (size_t slot = slotOf(key); index[slot]; slot = (slot + 1) & (index.size() - 1)) {
            if (entries[index[slot] - 1].key == key) return index[slot] - 1;
        }
        return entries.size();
    }

    Value& put(std::string_view key, Value value) {
        size_t at = find(key);
        if (at == entries.size()) {
            entries.push_back({std::string(key), std::move(value)});
            // The 13th entry creates an index of 64 slots; the 33rd makes it grow to 128.
            if (entries.size() > LINEAR && entries.size() * 2 > index.size())
                rebuild();
            else if (!index.empty())
                enter(at);
        } else {
            // the old value is destroyed last, because its destructor may access this object
            std::swap(entries[at].value, value);
        }
        return entries[at].value;
    }

    void erase(size_t at) {
        // Moved out first, so that the old entry is destroyed only after the entries and the index
        // agree again.
        Entry old = std::move(entries[at]);
        entries.erase(entries.begin() + ptrdiff_t(at));
        // Later entries have moved down by one, so their stored positions are wrong. With 12
        // entries or fewer, the rebuild leaves the index empty and find() scans again.
        if (!index.empty()) rebuild();
    }

    void rebuild() {
        size_t size = 32;
        while (size < entries.size() * 3) size *= 2;
        index.assign(entries.size() > LINEAR ? size : 0, 0);
        for (size_t i = 0; i < entries.size() && !index.empty(); ++i) enter(i);
    }

private:
    size_t slotOf(std::string_view key) const {
        return std::hash<std::string_view>{}(key) & (index.size() - 1);
    }
    void enter(size_t at) {
        size_t slot = slotOf(entries[at].key);
        while (index[slot]) slot = (slot + 1) & (index.size() - 1);
        // Stored plus one, because 0 marks a free slot.
        index[slot] = uint32_t(at + 1);
    }
};

Value::Value(std::string text) : _kind(Kind::text) {
    auto* shared = new Text;
    shared->text = std::move(text);
    _data.shared = shared;
}

Value::Value(Object* handle) : _kind(handle ? Kind::handle : Kind::none) {
    if (handle) {
        handle->retain();
        _data.handle = handle;
    }
}

Value::Value(const Value& other) : _kind(other._kind), _data(other._data) {
    // Kinds are ordered so that text and all after it own a reference; the destructor relies on
    // the same order.
    if (_kind == Kind::handle)
        _data.handle->retain();
    else if (_kind >= Kind::text)
        ++_data.shared->holders;
}

void Value::drop() {
    if (_kind == Kind::handle) {
        _data.handle->release();
    } else if (--_data.shared->holders == 0) {
        if (_kind == Kind::text) delete static_cast<Text*>(_data.shared);
        if (_kind == Kind::list) delete static_cast<List*>(_data.shared);
        if (_kind == Kind::object) delete static_cast<Map*>(_data.shared);
    }
}

Value Value::list(std::initializer_list<Value> items) { return list(std::vector<Value>(items)); }

Value Value::list(std::vector<Value> items) {
    auto* shared = new List;
    shared->items = std::move(items);
    return Value(Kind::list, shared);
}

Value Value::object(std::initializer_list<Entry> entries) {
    auto* shared = new Map;
    // For a repeated key the last value wins, at the position of the first.
    for (const Entry& entry : entries) shared->put(entry.key, entry.value);
    return Value(Kind::object, shared);
}

Value::List& Value::asList() {
    // Only this value turns to the new list; copies of it keep the old content.
    if (!isList()) *this = list();
    return *static_cast<List*>(_data.shared);
}

Value::Map& Value::asMap() {
    if (!isObject()) *this = object();
    return *static_cast<Map*>(_data.shared);
}

int Value::integer(int fallback) const { return isNumber() ? clamped<int>(_data.number, fallback) : fallback; }

int64_t Value::wide(int64_t fallback) const {
    return isNumber() ? clamped<int64_t>(_data.number, fallback) : fallback;
}

const std::string& Value::text() const {
    return isText() ? static_cast<const Text*>(_data.shared)->text : emptyText;
}

size_t Value::size() const {
    if (isList()) return static_cast<const List*>(_data.shared)->items.size();
    if (isObject()) return static_cast<const Map*>(_data.shared)->entries.size();
    return 0;
}

std::span<const Value> Value::items() const {
    if (!isList()) return {};
    return static_cast<const List*>(_data.shared)->items;
}

std::span<const Value::Entry> Value::entries() const {
    if (!isObject()) return {};
    return static_cast<const Map*>(_data.shared)->entries;
}

const Value& Value::at(size_t index) const {
    auto all = items();
    return index < all.size() ? all[index] : none;
}

void Value::push(Value item) { asList().items.push_back(std::move(item)); }

void Value::set(size_t index, Value item) {
    auto& items = asList().items;
    // Gaps are filled with empty values: setting index 3 in a list of one item gives four items,
    // with 1 and 2 empty.
    if (index >= items.size()) items.resize(index + 1);
    std::swap(items[index], item);
}

void Value::insert(size_t index, Value item) {
    auto& items = asList().items;
    // An index beyond the end appends.
    items.insert(items.begin() + ptrdiff_t(std::min(index, items.size())), std::move(item));
}

void Value::removeAt(size_t index) {
    if (!isList() || index >= size()) return;
    auto& items = asList().items;
    Value old = std::move(items[index]);
    items.erase(items.begin() + ptrdiff_t(index));
}

void Value::resize(size_t size) { asList().items.resize(size); }

const Value& Value::operator[](std::string_view key) const {
    if (!isObject()) return none;
    const auto& map = *static_cast<const Map*>(_data.shared);
    size_t at = map.find(key);
    return at < map.entries.size() ? map.entries[at].value : none;
}

bool Value::has(std::string_view key) const {
    if (!isObject()) return false;
    const auto& map = *static_cast<const Map*>(_data.shared);
    return map.find(key) < map.entries.size();
}

void Value::set(std::string_view key, Value value) { asMap().put(key, std::move(value)); }

bool Value::remove(std::string_view key) {
    // Also makes sure that this is an object, so asMap() below can't replace it, and that find()
    // gives a valid position.
    if (!has(key)) return false;
    auto& map = asMap();
    map.erase(map.find(key));
    return true;
}

void Value::clear() {
    if (isList()) {
        // The items are destroyed at the end of the block, when the list is already empty for
        // anyone who looks at it.
        auto old = std::move(asList().items);
        asList().items.clear();
    } else if (isObject()) {
        auto old = std::move(asMap().entries);
        asMap().entries.clear();
        // Old positions would point past the entries; an empty index makes find() scan.
        asMap().index.clear();
    }
}

Value Value::clone() const {
    if (isList()) {
        Value copy = list();
        copy.asList().items.reserve(size());
        for (const Value& item : items()) copy.push(item.clone());
        return copy;
    }
    if (isObject()) {
        Value copy = object();
        copy.asMap().entries.reserve(size());
        for (const Entry& entry : entries()) copy.set(entry.key, entry.value.clone());
        return copy;
    }
    // A text gets a block of its own; a plain copy would share it. The remaining kinds are copied
    // as they are.
    return isText() ? Value(text()) : *this;
}

bool operator==(const Value& a, const Value& b) {
    if (a._kind != b._kind) return false;
    switch (a._kind) {
    case Value::Kind::none: return true;
    case Value::Kind::boolean: return a._data.boolean == b._data.boolean;
    // NaN differs from itself, so a list that contains NaN is not equal even to its own copy.
    case Value::Kind::number: return a._data.number == b._data.number;
    case Value::Kind::text: return a.text() == b.text();
    case Value::Kind::handle: return a._data.handle == b._data.handle;
    case Value::Kind::list: {
        auto left = a.items(), right = b.items();
        return std::equal(left.begin(), left.end(), right.begin(), right.end());
    }
    case Value::Kind::object:
        // Order doesn't matter for objects: with equal sizes and unique keys, finding each entry
        // of `a` in `b` is enough.
        if (a.size() != b.size()) return false;
        for (const auto& [key, value] : a.entries()) {
            if (!b.has(key) || !(b[key] == value)) return false;
        }
        return true;
    }
    return false;
}

}
