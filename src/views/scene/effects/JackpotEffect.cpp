/*
 * Puts a popup between the last win and the report of the end: complete() opens it, and only when
 * it is disposed do the music and ReelEffect::complete() follow.
 */
#include "views/scene/effects/JackpotEffect.h"

#include "Qel.h"
#include "SoundManager.h"
#include "kit/controls/ImageLoader.h"
#include "views/scene/contexts/casino/slots/popups/JackpotPopUp.h"

namespace dunmire {

void JackpotEffect::play() {
    _isShown = false;
    Qel::soundManager().stop(music());
    ReelEffect::play();
}

void JackpotEffect::complete() {
    // The base's _isComplete stays false while the popup is open, so this flag keeps a second call
    // from opening another.
    if (std::exchange(_isShown, true)) return;
    const std::string url = _slotSetting->getJackpotCollectionImage(_result->jackpot_id());
    Ref<kit::ImageLoader> image = Qel::loadImage(url);
    image->setWidth(270);
    image->setHeight(270);
    auto popup = make<JackpotPopUp>();
    popup->setData({.win = _result->win(), .image = image, .jackpotUrl = url, .slotId = _slotSetting->id()});
    push(popup, [this] {
        Qel::soundManager().play(music());
        ReelEffect::complete();
    });
}

}
