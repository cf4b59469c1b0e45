#pragma once
#include "base/Scope.h"
#include "datas/StoreSetting.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// Two products side by side that are cheaper for some days. The deal is a row of the store whose package names
/// the product of each button.
class DealPopUp : public PopUpCommand {
public:
    explicit DealPopUp(const std::string& dealId);

protected:
    void onOpen() override;
    void onClose() override;

private:
    void showProduct(const char* button, const std::string& number);
    void showTime(double seconds);
    void listen();
    void buy(const char* button);

    const StoreSetting _dealSetting;
    Scope _buttons;
};

}
