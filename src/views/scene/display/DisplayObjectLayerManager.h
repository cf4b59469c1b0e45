#pragma once
#include "scene/Sprite.h"

#include <string>
#include <vector>

namespace dunmire {

/// Stacks the children of a container by one of their properties: the larger its value, the further back. After
/// a change of the property, resetLayer() must be called.
class DisplayObjectLayerManager {
public:
    DisplayObjectLayerManager(Sprite& container, std::string sortProperty);

    void add(Ref<DisplayObject> item); ///< does nothing if `item` was added before
    /// Only children that were added by add() are removed; `dispose` also disposes of them.
    void remove(DisplayObject* item, bool dispose = false);
    void removeChildren(bool dispose = false);
    void resetLayer();

private:
    WeakRef<Sprite> _container;
    std::string _sortProperty;
    std::vector<Ref<DisplayObject>> _items;
};

}
