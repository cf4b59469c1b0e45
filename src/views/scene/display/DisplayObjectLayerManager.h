#pragma once
#include "scene/Sprite.h"

#include <string>
#include <vector>

namespace dunmire {

/// Stacks the children of a container by one of their properties: the larger it is, the further back. It does
/// not watch them; whoever changes the property calls resetLayer().
class DisplayObjectLayerManager {
public:
    DisplayObjectLayerManager(Sprite& container, std::string sortProperty);

    void add(Ref<DisplayObject> item); ///< twice counts once
    /// Only those that were added here; with dispose they end.
    void remove(DisplayObject* item, bool dispose = false);
    void removeChildren(bool dispose = false);
    void resetLayer();

private:
    WeakRef<Sprite> _container;
    std::string _sortProperty;
    std::vector<Ref<DisplayObject>> _items;
};

}
