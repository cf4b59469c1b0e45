/*
 * Keeps the children of a container sorted by depth. add() and remove() change the container and
 * `_items` together, and add() then sorts again through resetLayer().
 */
#include "views/scene/display/DisplayObjectLayerManager.h"

#include "base/Loose.h"

namespace dunmire {

DisplayObjectLayerManager::DisplayObjectLayerManager(Sprite& container, std::string sortProperty)
    : _container(&container), _sortProperty(std::move(sortProperty)) {}

void DisplayObjectLayerManager::add(Ref<DisplayObject> item) {
    if (!_container || std::ranges::find(_items, item) != _items.end()) return;
    _container->add(item);
    _items.push_back(std::move(item));
    resetLayer();
}

void DisplayObjectLayerManager::remove(DisplayObject* item, bool dispose) {
    auto known = std::ranges::find(_items, item, &Ref<DisplayObject>::get);
    if (known == _items.end()) return;
    // Holds the object until the end, since the list may have had the last reference to it.
    Ref<DisplayObject> removed = *known;
    _items.erase(known);
    if (_container) _container->remove(item);
    if (dispose) removed->dispose();
}

void DisplayObjectLayerManager::removeChildren(bool dispose) {
    while (!_items.empty()) remove(_items.front().get(), dispose);
}

// Sorts all children of the container, not just those in `_items`. Values of 10, 30 and 20 end up
// as 30, 20, 10 from back to front; equal values keep their order.
void DisplayObjectLayerManager::resetLayer() {
    if (!_container) return;
    std::vector<std::pair<double, DisplayObject*>> order;
    for (const auto& child : _container->children())
        order.emplace_back(toNumber(getProperty(*child, _sortProperty)), child.get());
    std::ranges::stable_sort(order, std::greater(), &std::pair<double, DisplayObject*>::first);
    for (size_t i = 0; i < order.size(); ++i) _container->setIndex(order[i].second, i);
}

}
