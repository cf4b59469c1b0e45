/*
 * Builds a machine's tile under the lobby's "online" rules and handles taps on it. The base class
 * calls setImage first and initSlotIcon next, which adds the picture and then, by the machine's
 * state, a sign, a lock or the jackpot with a play button. A picture that must be loaded comes
 * later and is fitted again by picture_onLoaded. The light on the jackpot's badge runs in the
 * scope _alive, which the base class ends in dispose.
 */
#include "views/scene/display/renderers/slot/OnlineSlotButtonItemRenderer.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/SlotId.h"
#include "events/UserDataEvent.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/popups/ModeChoicePopUp.h"

namespace dunmire {

namespace {
/// Atlases of pictures that come with the lobby, so that the first halls are complete at once.
constexpr const char* ATLASES[] = {"longicon1", "longicon2", "longicon3"};
constexpr float PICTURE_WIDTH = 159;
}

OnlineSlotButtonItemRenderer::OnlineSlotButtonItemRenderer() = default;

/// Removes a ModeChoicePopUp that still waits. Another tap may have led into a machine, where it must not open.
void OnlineSlotButtonItemRenderer::dispose() {
    if (Ref<PopUpCommand> choice{_choice.get()}) Qel::popupManager().remove(*choice);
    SlotButtonItemRenderer::dispose();
}

// A picture found in an atlas leaves _address empty, so load() has nothing to fetch; otherwise the
// base class makes a loader.
void OnlineSlotButtonItemRenderer::setImage() {
    for (const char* atlas : ATLASES) {
        Ref<Texture> texture = Assets::findTexture(fmt::format("{}::{}", atlas, slotSetting()->name()));
        if (!texture) continue;
        _slotIcon = make<Image>(texture);
        return;
    }
    SlotButtonItemRenderer::setImage();
    // until the picture is loaded, a cloth hangs over the machine
    if (auto* picture = dynamic_cast<kit::ImageLoader*>(_slotIcon.get()))
        picture->setSource(Assets::findTexture("lobby_ui::covered"));
}

void OnlineSlotButtonItemRenderer::initSlotIcon() {
    SlotSetting* machine = slotSetting();
    if (!machine || !Qel::hasData("ui_lobby")) return;
    // decorate() adds on top, so the picture must be in place before signs and locks.
    if (_slotIcon) addPicture();
    const TileState state = this->state();
    if (state == TileState::comingSoon) {
        _isLock = true;
        tintPicture(0x999999);
        if (_slotIcon)
            _lockSprite = decorate("online_comingSoon");
        else if (Qel::hasDataRow("ui_lobby", "online_comingSoon_icon"))
            setIcon(kit::Face::normal, Qel::uiManager()->createInstance("ui_lobby", "online_comingSoon_icon"));
    } else if (!isOpen(state)) {
        // The sign shows one more than level(): a level() of 9 is shown as 10.
        lock("online_lock", machine->level() + 1, 0x00FA96);
        // a featured machine opens with the next lobby
        const int type = machine->lobbyType();
        if (type == SlotSetting::OPEN || type == SlotSetting::NEW_OPEN) follow(UserDataEvent::UPDATE_LEVEL);
    } else {
        if (machine->isJackpotReady()) showJackpot();
        decorate("playButton");
    }
}

void OnlineSlotButtonItemRenderer::addPicture() {
    _slotIcon->setTouchable(false);
    // Fits the atlas picture or the cloth at once; a loaded picture comes through here again when
    // it is complete.
    picture_onLoaded();
    add(_slotIcon);
}

void OnlineSlotButtonItemRenderer::picture_onLoaded() {
    // The scale goes back to 1 first, or the width would still contain the former scale. A width
    // of 318 gives a scale of 0.5, while 120 stays at 1, as small pictures are not enlarged.
    _slotIcon->setScale(1);
    if (const float width = _slotIcon->width(); width > PICTURE_WIDTH)
        _slotIcon->setScale(PICTURE_WIDTH / width);
    _slotIcon->setY((height() - _slotIcon->height()) / 2);
}

// --- the jackpot

void OnlineSlotButtonItemRenderer::showJackpot() {
    auto* badge = dynamic_cast<Sprite*>(decorate("online_jackpot").get());
    if (!badge) return;
    _jackpot = WeakRef<TextField>(badge->child<TextField>("jackpotText"));
    raiseJackpot(0);
    auto* light = badge->child("jackpotImage");
    Ref<Texture> shape = Assets::getTexture("casino_lobby::online_jpopen_mask");
    if (!light || !shape) return;
    light->setBlendMode(BlendMode::add);
    auto mask = make<Image>(shape);
    light->setMask(mask);
    _alive.run(sweep(mask));
}

// Needs a tile with a machine, but not a jackpot text: without one nothing is shown. With jp()
// 100000 and jpRise() 50, 10 seconds give 100500 / 100 = 1005.
void OnlineSlotButtonItemRenderer::raiseJackpot(double seconds) {
    const SlotSetting& machine = *slotSetting();
    if (_jackpot) _jackpot->setText(NumberUtil::toCurrency((machine.jp() + machine.jpRise() * seconds) / 100));
}

/// Lets a light run over the jackpot's badge now and then.
Script OnlineSlotButtonItemRenderer::sweep(Ref<DisplayObject> light) {
    constexpr float EDGE = 200;
    // The loop has no end of its own; it stops with _alive.
    for (;;) {
        light->setX(-EDGE);
        co_await seconds(Qel::random().next() * 2);
        co_await tween(light, {{"x", EDGE}}, {.seconds = 2});
    }
}

// --- fingers

void OnlineSlotButtonItemRenderer::touchHandler(TouchEvent& touch) {
    if (!_isLock && _slotIcon && _slotIcon->parent()) hover(touch, *_slotIcon);
}

void OnlineSlotButtonItemRenderer::onTap() {
    SlotSetting* machine = slotSetting();
    // the tile's look may be outdated or missing, so the machine's state decides
    if (!machine || _isLock || !isOpen(state())) return;
    // Blocks further taps while the machine loads or the popup is open; in this class only the
    // popup's completion lifts the block.
    setTouchable(false);
    if (machine->id() != SlotId::ZOMBIE) return Qel::gameManager().loadSlot(machine->id(), machine->mode());
    auto choice = make<ModeChoicePopUp>();
    choice->setArgs(Ref<SlotSetting>(machine));
    // The popup may outlive the tile, so its callback holds the tile weakly.
    choice->setOnComplete([tile = WeakRef<OnlineSlotButtonItemRenderer>(this)] {
        if (tile) tile->setTouchable(true);
    });
    _choice = WeakRef<PopUpCommand>(choice);
    Qel::popupManager().push(choice);
}

const Class& OnlineSlotButtonItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.slot.OnlineSlotButtonItemRenderer",
                            &SlotButtonItemRenderer::staticType());
    return type;
}

}
