#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

namespace dunmire {

class PaytableButtonModule : public SlotGameModule {
public:
    PaytableButtonModule();
};

/// Buttons for more machines, and for fewer.
class SlotCountButton : public SlotGameModule {
public:
    SlotCountButton();
};

class BetButtonModule : public SlotGameModule {
public:
    BetButtonModule();
};

/// A text that shows the data of an event on the bus: {"textName", "eventName", "textSetting": {"type",
/// "args"}}.
class TextModule : public SlotGameModule {
public:
    void setData(const Value& data) override;
    void setText(const Value& value);
    /// The type "currency" or "short" formats the value with NumberUtil; every other type shows it as it is.
    static std::string format(const Value& value, const Value& setting);

private:
    std::string _textFieldName;
    Value _textSetting;
};

}
