#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// Counts a theme's win up before the player's eyes, with "shareButton" and "collectButton" when it is done.
class PrizePopUp : public PopUpCommand {
public:
    PrizePopUp(std::string table, double win);

protected:
    void onOpen() override;
    void onClose() override;
    void write(std::string_view name, const std::string& text) const;

private:
    void offerShare();
    double _win;
    Scope _shown;
};

}
