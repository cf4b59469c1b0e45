#pragma once
#include "base/Scope.h"
#include "definition/SNSId.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// Counts a theme's win up before the player's eyes, with "shareButton" and "collectButton" when it is done.
class PrizePopUp : public PopUpCommand {
public:
    struct Prize {
        std::string table; ///< all of it is the layout
        double win;
        std::string sound = {};
        std::string group = {}; ///< the part of the layout that shows this prize; the text may lie in it
        std::string text = "winText";
        int snsId = SNSId::BONUS;
    };
    explicit PrizePopUp(Prize prize);

protected:
    void onOpen() override;
    void onClose() override;
    /// The win can be collected from now on.
    virtual void onCounted() {}
    void write(std::string_view name, const std::string& text) const;

private:
    void showWin(double coins) const;
    void offerShare();
    const Prize _prize;
};

}
