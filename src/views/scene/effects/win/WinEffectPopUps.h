#pragma once
#include "views/scene/effects/win/CoinEffectPopup.h"

namespace dunmire {

/// One of the five shows of a big win, counted from 0.
Ref<CoinEffectPopup> createWinEffectPopUp(size_t index);

}
