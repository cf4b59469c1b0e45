/*
 * Starts the scenery below the layout's root on opening and stops it on closing.
 */
#include "views/scene/contexts/ScenesContext.h"

#include "views/scene/display/actions/scenery.h"

namespace dunmire {

void ScenesContext::onOpened() { startScenery(root()); }
void ScenesContext::onClosed() { stopScenery(root()); }

}
