#pragma once
#include "orvo/scene/contexts/Context.h"

#include <map>

namespace dunmire {

namespace viproom {
class Celebration;
}

/// The layer over a VIP room that celebrates wins. It is opened with {"type", ...}, where "type" is a type of
/// BingoData, and dispatches "slot_bingo_effect_complete" on the bus when the celebration ends, however it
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
    std::map<int, Ref<viproom::Celebration>> _effects; ///< celebrations by type of win
    Ref<viproom::Celebration> _current;
};

}
