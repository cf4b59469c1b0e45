#pragma once
#include "base/Event.h"

namespace dunmire::kit {

/// The items of a list, which hears of every change. It works on the very list it was made from.
/// Dispatches "change".
class ListCollection : public EventDispatcher {
public:
    static constexpr const char* UPDATE = "update"; ///< data: the index of the item that changed inside

    explicit ListCollection(Value items = {});

    int size() const { return int(_items.size()); }
    const Value& at(int index) const { return _items[index]; }
    int indexOf(const Value& item) const; ///< -1 when it is not there
    bool contains(const Value& item) const { return indexOf(item) >= 0; }

    void add(Value item);
    void insert(int index, Value item);
    void set(int index, Value item);
    void remove(const Value& item);
    void removeAt(int index);
    void removeAll();
    /// Another list takes the place of this one's.
    void setData(Value items);
    const Value& data() const { return _items; }
    /// An item has changed inside: its row is drawn anew.
    void updateAt(int index);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Value _items;
};

/// Items that hold further items under "children", reached by a path of indices.
class HierarchicalCollection : public EventDispatcher {
public:
    explicit HierarchicalCollection(Value items = {}) : _items(std::move(items)) {}
    int size(const std::vector<int>& path = {}) const { return int(branch(path).size()); }
    const Value& at(const std::vector<int>& path) const;
    const Value& data() const { return _items; }
    void setData(Value items);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    const Value& branch(const std::vector<int>& path) const;
    Value _items;
};

}
