#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

namespace dunmire {

class PaytableButtonModule : public SlotGameModule {
public:
    PaytableButtonModule();
};

/// More machines, and fewer.
class SlotCountButton : public SlotGameModule {
public:
    SlotCountButton();
};

class BetButtonModule : public SlotGameModule {
public:
    BetButtonModule();
};

/// A text that shows what an event of the bus says: {"textName", "eventName", "textSetting": {"type", "args"}}.
class TextModule : public SlotGameModule {
public:
    void setData(const Value& data) override;
    void setText(const Value& value);
    /// "currency" or "short", as NumberUtil writes them, or the value as it is.
    static std::string format(const Value& value, const Value& setting);

private:
    std::string _textFieldName;
    Value _textSetting;
};

}
