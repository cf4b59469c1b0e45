#pragma once
#include "base/Scope.h"
#include "definition/SNSId.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// Counts up the win of a theme's prize, then shows "shareButton" and "collectButton".
class PrizePopUp : public PopUpCommand {
public:
    struct Prize {
        std::string table; ///< its rows are the popup's layout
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
    /// Called when the win has been counted up, and can be collected.
    virtual void onCounted() {}
    void write(std::string_view name, const std::string& text) const;

private:
    void showWin(double coins) const;
    void offerShare();
    const Prize _prize;
};

}
