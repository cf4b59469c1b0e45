#pragma once
#include <array>
#include <string>

namespace dunmire {

class Sprite;

/// Shows what a VIP level is worth in a column with the texts "item_0" to "item_6". The head frame among them
/// is a picture, with the player's own face in it; it goes into `frames`, the column itself if there is none.
void showVipValues(Sprite& column, int level, Sprite* frames = nullptr);
/// Light behind a title, which fades out above and below it.
void startVipLogo(Sprite* root);
void stopVipLogo(Sprite* root);

}
