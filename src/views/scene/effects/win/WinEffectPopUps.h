#pragma once
#include "views/scene/effects/win/CoinEffectPopup.h"

namespace dunmire {

/// Creates one of the five popups for a big win; index from 0.
Ref<CoinEffectPopup> createWinEffectPopUp(size_t index);

}
