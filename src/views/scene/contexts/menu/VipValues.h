#pragma once
#include <array>
#include <string>

namespace dunmire {

class Sprite;

/// Shows what a VIP level is worth in a column with the texts "item_0" to "item_6". The head frame among them
/// is a picture, with the player's own face in it; it is added to `frames`, or to the column if that is null.
void showVipValues(Sprite& column, int level, Sprite* frames = nullptr);
/// Starts the light behind the title, which fades out above and below it.
void startVipLogo(Sprite* root);
void stopVipLogo(Sprite* root);

}
