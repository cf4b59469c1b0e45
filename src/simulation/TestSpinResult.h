#pragma once
#include "simulation/TestDefaultSpinResult.h"

namespace dunmire {

/// Names of the scripted windows that every machine has, and a factory for a machine's generator of windows.
/// The live server uses it too.
struct TestSpinResult {
    // clang-format off
    enum {
        NO_WIN, WIN_JACKPOT,
        WIN_LUCKYx3, WIN_LUCKYx4, WIN_LUCKYx5, WIN_LUCKYx6, WIN_LUCKYx7,
        WIN_BONUS_3, WIN_BONUS_4, WIN_BONUS_5, WIN_BONUS_6, WIN_BONUS_7,
        WIN_SOSO, WIN_WIN, WIN_BIG_WIN,
        WIN_SCATTER2, WIN_SCATTER3, WIN_SCATTER4, WIN_SCATTER5,
        WIN_ICON1x3, WIN_ICON1x4, WIN_ICON1x5, WIN_ICON2x3, WIN_ICON2x4, WIN_ICON2x5,
        WIN_ICON3x3, WIN_ICON3x4, WIN_ICON3x5, WIN_ICON4x3, WIN_ICON4x4, WIN_ICON4x5,
        WIN_ICON5x3, WIN_ICON5x4, WIN_ICON5x5, WIN_ICON6x3, WIN_ICON6x4, WIN_ICON6x5,
        WIN_ICON7x3, WIN_ICON7x4, WIN_ICON7x5, WIN_ICON8x3, WIN_ICON8x4, WIN_ICON8x5,
        WIN_ICON9x3, WIN_ICON9x4, WIN_ICON9x5, WIN_ICON10x3, WIN_ICON10x4, WIN_ICON10x5
    };
    // clang-format on

    /// Creates the machine's generator of windows. `isFreeSpin` tells whether the next spin is a free spin;
    /// without it all spins count as paid.
    static Ref<TestDefaultSpinResult> create(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin = {});
};

}
