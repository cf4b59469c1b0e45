#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

namespace kit {
class Button;
class List;
}

/// The player's progress towards the next VIP level, as the points bar shows it.
struct VipProgress {
    int points = 0, span = 0; ///< points since the level was reached, and points between the two levels
    double part = 1;          ///< filled part of the bar, 0 to 1
    int missing = 0;          ///< points to the next level; 0 at the highest one
    bool operator==(const VipProgress&) const = default;
};

/// The VIP levels: the player's progress, and what each level is worth. The player's own level is in the
/// middle; lower and higher levels are on pages to the left and to the right.
class VipInformationContext : public MenuScreen {
public:
    VipInformationContext() : MenuScreen("ui_common", "vip_ui") {}
    void onOpened() override;
    void close(const Value& args = {}) override;
    /// The progress of a player with this level and these points.
    static VipProgress progress(int level, int points);

private:
    void showLevel();
    void showPoints(const VipProgress& progress);
    void showLists();
    void moveLight();
    void glowStore(bool isFirst = true);
    void openStore();

    void next();
    void back();
    void slide(float x, double seconds);
    void updateButtons();

    Sprite* userInfo() const;
    kit::Button* button(const char* name) const;
    Sprite* container() const; ///< the part that slides between the lists
    kit::List* list(const char* name) const;
};

}
