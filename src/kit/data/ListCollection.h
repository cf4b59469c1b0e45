#pragma once
#include "base/Event.h"

namespace dunmire::kit {

/// The items of a List control. It shares the list that it was created from, and dispatches "change" after
/// every change.
class ListCollection : public EventDispatcher {
public:
    static constexpr const char* UPDATE = "update"; ///< an item's content has changed; data: its index

    explicit ListCollection(Value items = {});

    int size() const { return int(_items.size()); }
    const Value& at(int index) const { return _items[index]; }
    int indexOf(const Value& item) const; ///< -1 if the item is not in the collection
    bool contains(const Value& item) const { return indexOf(item) >= 0; }

    void add(Value item);
    void insert(int index, Value item);
    void set(int index, Value item);
    void remove(const Value& item);
    void removeAt(int index);
    void removeAll();
    /// Replaces all items by those of another list.
    void setData(Value items);
    const Value& data() const { return _items; }
    /// Dispatches "update", so that the item's row is drawn again after the item's content has changed.
    void updateAt(int index);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Value _items;
};

/// Items that contain further items under "children". A path of indices leads to an item.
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
