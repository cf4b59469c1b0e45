#pragma once

namespace dunmire {

class DisplayObject;
class Sprite;

/// Sets one object in motion, if it is one that can move by itself.
void startMotion(DisplayObject& object);
void stopMotion(DisplayObject& object);

/// Sets everything in motion that lies directly in a layout: clips, animation components, particle systems.
/// What lies deeper is left alone.
void startScenery(Sprite* root);
void stopScenery(Sprite* root);

/// Starts the animation components in it, however deep they lie. They end when they are disposed.
void startActions(DisplayObject* object);

}
