#pragma once
#include "orvo/scene/contexts/Context.h"

#include <map>

namespace dunmire {

namespace viproom {
class Celebration;
}

/// The layer over a VIP room on which it celebrates. It is opened with what there is to celebrate, {"type",
/// ...}, a type of BingoData, and says "slot_bingo_effect_complete" on the bus when that is over, however it
/// ends.
class WinEffectContext : public Context {
public:
    explicit WinEffectContext(std::string table = "ui_slot_common", std::string key = "win_effect");
    ~WinEffectContext() override;

    void open(const Value& args = {}) override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

private:
    viproom::Celebration& celebration(int type);
    void finish();
    std::map<int, Ref<viproom::Celebration>> _effects; ///< by type
    Ref<viproom::Celebration> _current;
};

}
