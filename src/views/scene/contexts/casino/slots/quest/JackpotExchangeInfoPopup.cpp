/*
 * Presents a won treasure and sends it flying to the collections when the popup closes. onCreate()
 * fills the layout and binds two buttons, onOpen() fades the popup in, and both buttons end in
 * closeExchangeInfo(). The share button first has a screenshot taken.
 */
#include "views/scene/contexts/casino/slots/quest/JackpotExchangeInfoPopup.h"

#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/UserDataEvent.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/Assets.h"
#include "scene/PixelMask.h"
#include "scene/Shapes.h"
#include "views/scene/display/actions/BaseAction.h"
#include "views/scene/popups/TreasureFlight.h"

namespace dunmire {

JackpotExchangeInfoPopup::JackpotExchangeInfoPopup(std::string jackpotImageUrl)
    : PopUpCommand("ui_common", "jackpotExchangeInfo"), _jp_url(std::move(jackpotImageUrl)) {}

void JackpotExchangeInfoPopup::onCreate() {
    // Invisible until onOpen() starts the fade, so the popup does not flash up at full strength.
    root()->setAlpha(0);
    if (auto* picture = find<kit::ImageLoader>("jackpot")) Qel::loadImage(_jp_url, Ref(picture));
    if (auto* title = find<PixelMaskSprite>("titleMask"))
        title->setPixelMask(make<Image>(Assets::getTexture("jackpot_collections_ui::congratulations")));
    if (auto* effect = find<BaseAction>("effect")) effect->start();
    shown.on(part("closeButton"), SceneEvent::TRIGGERED, [this](Event&) {
        Qel::soundManager().play(SoundName::CLICK);
        closeExchangeInfo();
    });
    Qel::addNativeMouseEvent(&part("shareButton"), [this] {
        // The buttons are hidden before the command runs, so that they do not appear in the
        // screenshot.
        for (const char* name : {"closeButton", "shareButton"}) part(name).setVisible(false);
        Console::callCommand(CommandName::UPLOAD_PHOTO);
        closeExchangeInfo();
    });
}

void JackpotExchangeInfoPopup::onOpen() {
    PopUpCommand::onOpen();
    shown.tween(root(), {{"alpha", 1}}, {.seconds = 0.6});
}

void JackpotExchangeInfoPopup::closeExchangeInfo() {
    // the player has owned the treasure since the server's answer; the display follows when it arrives
    if (const Ref<DisplayObject> treasure{find<DisplayObject>("jackpot")})
        flyToCollections(treasure, [] { Qel::userData().dispatch(UserDataEvent::UPDATE_ITEM); });
    complete();
}

void JackpotExchangeInfoPopup::dispose() {
    // Uses find() with a check, because the layout need not contain these parts; onCreate() starts
    // the effect on the same condition.
    if (auto* effect = find<BaseAction>("effect")) effect->close();
    // The native listener does not belong to the `shown` scope and has to be removed by hand.
    if (auto* share = find<DisplayObject>("shareButton")) Qel::removeNativeMouseEvent(share);
    PopUpCommand::dispose();
}

}
