#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

namespace kit {
class Button;
class List;
}

/// How far the player is on the way to the next VIP level, and how the points bar reads.
struct VipProgress {
    int points = 0, span = 0; ///< since the level was reached, and to the next one
    double part = 1;          ///< of the bar
    int missing = 0;          ///< to the next level; 0 at the top
    bool operator==(const VipProgress&) const = default;
};

/// The VIP levels: where the player stands, and what each level is worth. His own is in the middle; those below
/// and above it lie on pages to the left and to the right.
class VipInformationContext : public MenuScreen {
public:
    VipInformationContext() : MenuScreen("ui_common", "vip_ui") {}
    void onOpened() override;
    void close(const Value& args = {}) override;
    /// Of somebody with so many points at a level.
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
    Sprite* container() const; ///< what slides
    kit::List* list(const char* name) const;
};

}
