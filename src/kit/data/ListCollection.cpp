/*
 * Wraps script-like values as observable collections, one flat and one nested. Methods that alter
 * the items dispatch "change" afterwards, so a listener can read the new state at once. Indices
 * out of range are ignored by the flat collection's setters, except by insert(), which clamps
 * them.
 */
#include "kit/data/ListCollection.h"

#include "base/Class.h"
#include "scene/SceneEvents.h"

namespace dunmire::kit {

// A value that isn't a list is replaced by an empty one, so the other methods can rely on _items
// being a list.
ListCollection::ListCollection(Value items) : _items(items.isList() ? std::move(items) : Value::list()) {}

int ListCollection::indexOf(const Value& item) const {
    // lists and objects are compared by identity, because two items may have equal content
    bool shared = item.isList() || item.isObject();
    for (int i = 0; i < size(); ++i) {
        // Numbers and texts match by value, and the first match wins.
        if (shared ? at(i).same(item) : at(i) == item) return i;
    }
    return -1;
}

void ListCollection::add(Value item) {
    _items.push(std::move(item));
    dispatch(SceneEvent::CHANGE);
}

void ListCollection::insert(int index, Value item) {
    // With three items, index -2 inserts at the front and index 9 appends.
    _items.insert(size_t(std::clamp(index, 0, size())), std::move(item));
    dispatch(SceneEvent::CHANGE);
}

void ListCollection::set(int index, Value item) {
    if (index < 0 || index >= size()) return;
    _items.set(size_t(index), std::move(item));
    dispatch(SceneEvent::CHANGE);
}

// An unknown item gives -1, which removeAt() ignores without an event.
void ListCollection::remove(const Value& item) { removeAt(indexOf(item)); }

void ListCollection::removeAt(int index) {
    if (index < 0 || index >= size()) return;
    _items.removeAt(size_t(index));
    dispatch(SceneEvent::CHANGE);
}

void ListCollection::removeAll() {
    if (size() == 0) return;
    _items.clear();
    dispatch(SceneEvent::CHANGE);
}

void ListCollection::setData(Value items) {
    _items = items.isList() ? std::move(items) : Value::list();
    dispatch(SceneEvent::CHANGE);
}

void ListCollection::updateAt(int index) {
    // The event carries the index, so a listener can refresh one row instead of the whole list.
    if (index >= 0 && index < size()) dispatch(UPDATE, index);
}

const Class& ListCollection::staticType() {
    static const Class type = Class("kit.data.ListCollection", nullptr)
                                  .property<&ListCollection::data, &ListCollection::setData>("data")
                                  .readable<&ListCollection::size>("length");
    return type;
}

const Value& HierarchicalCollection::branch(const std::vector<int>& path) const {
    const Value* branch = &_items;
    // Each index descends one level: the path {2, 0} leads to
    // _items[2]["children"][0]["children"]. An empty path stays at the top list.
    for (int index : path) branch = &(*branch)[index]["children"];
    return *branch;
}

const Value& HierarchicalCollection::at(const std::vector<int>& path) const {
    if (path.empty()) return _items;
    // The last index picks an item within its parent's branch, so {2, 0} gives
    // _items[2]["children"][0] itself, not its children.
    return branch({path.begin(), path.end() - 1})[path.back()];
}

void HierarchicalCollection::setData(Value items) {
    _items = std::move(items);
    dispatch(SceneEvent::CHANGE);
}

const Class& HierarchicalCollection::staticType() {
    static const Class type =
        Class("kit.data.HierarchicalCollection", nullptr)
            .property<&HierarchicalCollection::data, &HierarchicalCollection::setData>("data");
    return type;
}

}
