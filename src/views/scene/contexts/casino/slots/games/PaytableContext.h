#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class SlotSetting;

/// What the symbols of a machine pay.
class PaytableContext : public Context {
public:
    explicit PaytableContext(SlotSetting& /*setting*/) {}
};

}
