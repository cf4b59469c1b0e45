#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// Shows the treasure that a full set of quest symbols has bought. Then the treasure flies to the button of the
/// collections in the top bar.
class JackpotExchangeInfoPopup : public PopUpCommand {
public:
    explicit JackpotExchangeInfoPopup(std::string jackpotImageUrl);

protected:
    void onCreate() override;
    void onOpen() override;
    void dispose() override;

private:
    void closeExchangeInfo();

    std::string _jp_url;
};

}
