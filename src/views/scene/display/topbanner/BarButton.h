#pragma once
#include "views/scene/display/topbanner/BaseButton.h"

namespace dunmire {

class BarButton;

/// What a button of the bars shows and does. The table of all buttons is in BarButton.cpp.
struct BarWidget {
    const char* name;                  ///< name of its class in layouts
    int toolTip = 0;                   ///< id of the tooltip's text
    const char* toolTipText = nullptr; ///< the tooltip's text itself, instead of an id
    void (*onTap)(BarButton& button) = nullptr;
    /// Returns how many things wait for the player. If there are any, the badge "remind" is visible and
    /// "remindText" shows the number. Called when the button appears, and at each of `events` on the player's
    /// UserData.
    int (*count)(bool isNews) = nullptr;
    const char* events[2] = {};
    /// If this returns false, the button disappears.
    bool (*isOffered)() = nullptr;
    void (*onMade)(BarButton& button) = nullptr;
};

class BarButton : public BaseButton {
public:
    explicit BarButton(const BarWidget& widget);

    Scope alive; ///< listeners and commands that last as long as the button

protected:
    void appear() override;
    void onTap() override;
    std::string toolTip() const override;

private:
    void update(bool isNews);
    const BarWidget& _widget;
};

void registerBarButtons(ClassRegistry& registry);

}
