#pragma once

namespace dunmire {

class Sprite;

/// Sets everything in motion that lies directly in a layout: clips, animation components, particle systems.
/// What lies deeper is left alone.
void startScenery(Sprite* root);
void stopScenery(Sprite* root);

}
