#pragma once
#include "base/Object.h"

#include <functional>
#include <vector>

namespace dunmire {

class DisplayObject;

/// Takes a treasure out of a popup and lets it fly to the button of the collections, also after the popup has
/// closed.
void flyToCollections(const Ref<DisplayObject>& treasure, std::function<void()> onArrived = {});

/// Jackpot items that were bought rise on a dark screen and fly into the collection. Meanwhile no other popup
/// of the game opens.
void flyToCollections(const std::vector<int>& jackpotItems);

}
