#pragma once
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

#include <string>
#include <vector>

namespace dunmire {

/// Keeps in sight what the bonus game can pay: texts on the machine's screen that follow the bet.
class PrizeEffect : public DefaultEffect {
public:
    void onOpened() override;

protected:
    struct Prize {
        const char* text; ///< its name on the machine's screen
        double value;     ///< in bets
    };
    virtual std::vector<Prize> prizes() const = 0;
    /// The numbers of such a list in the machine's settings of the bonus.
    static Value payout(std::string_view key);

    // --- pictures over the reels, which the theme takes away again
    /// Builds a row of "ui_slot" over that cell's symbol. The machine's own screen lies below the reels.
    Ref<DisplayObject> cover(int cell, const std::string& row);
    Ref<DisplayObject> add(const std::string& row, Sprite& to);
    void removeAll();
    const std::vector<Ref<DisplayObject>>& added() const { return _added; }
    void onDisposed() override;

private:
    void showPrizes();
    std::vector<Ref<DisplayObject>> _added;
};

}
