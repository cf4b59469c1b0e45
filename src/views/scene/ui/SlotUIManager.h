#pragma once
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

/// The engine's UI manager with what the game's own layouts need besides: its classes, reels and particle
/// systems, and the keys "_icons" (names of textures) and "config" (the table of a particle system).
///
/// Backgrounds on layer 0 cover the screen, whatever its proportions; everything above fits inside. Screens lie
/// on the layers 0 to 3, the loading screen on 4, popups on 5; the top layer, 7, takes masks, tooltips and
/// texts that rise.
class SlotUIManager : public UIManager {
public:
    explicit SlotUIManager(Sprite& stage, int width = 0, int height = 0, int layerCount = 5);

protected:
    /// One line for each class that layouts may name. Machines' classes have a list of their own.
    void registerClass() override;
};

}
