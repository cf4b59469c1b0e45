#pragma once
#include "views/scene/display/topbanner/BaseButton.h"

namespace dunmire {

class BarButton;

/// What a button of the bars shows and does. All of them stand in one table, in BarButton.cpp.
struct BarWidget {
    const char* name;                  ///< of its class, as layouts write it
    int toolTip = 0;                   ///< the id of a text
    const char* toolTipText = nullptr; ///< or the text itself
    void (*onTap)(BarButton& button) = nullptr;
    /// How many things wait there: the badge "remind" shows while there are any, "remindText" says how many.
    /// Asked when the button appears, and with each of the events of the player's state.
    int (*count)(bool isNews) = nullptr;
    const char* events[2] = {};
    /// Whether there is anything to be had here; the button goes when there is not.
    bool (*isOffered)() = nullptr;
    void (*onMade)(BarButton& button) = nullptr;
};

class BarButton : public BaseButton {
public:
    explicit BarButton(const BarWidget& widget);

    Scope alive; ///< what the widget needs as long as it exists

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
