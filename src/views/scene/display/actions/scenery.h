#pragma once

namespace dunmire {

class DisplayObject;
class Sprite;

/// Starts the object if it is a clip, an animation component or a particle system.
void startMotion(DisplayObject& object);
void stopMotion(DisplayObject& object);

/// Starts the clips, animation components and particle systems among the layout's direct children.
void startScenery(Sprite* root);
void stopScenery(Sprite* root);

/// Starts all animation components in the object, however deep they lie. They end when they are disposed.
void startActions(DisplayObject* object);

}
