/*
 * Forms the common base of the machine tiles: it makes and loads the picture, passes on taps and
 * keeps the lock in step with the player's state. build() runs once the control is created and
 * calls setImage() before initSlotIcon(), which places the picture; the picture's data is
 * requested only when approach() is first called. follow() ties later events to unlock() or
 * renew(). Its callbacks hang on _alive, so dispose() ends that before it takes the parts down.
 */
#include "views/scene/display/renderers/slot/SlotButtonItemRenderer.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Guard.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/UserDataEvent.h"
#include "kit/controls/ImageLoader.h"
#include "kit/controls/List.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "scene/Text.h"

namespace dunmire {

namespace {

/// Turns "amusement_park" into "Amusement Park".
std::string titleFromName(const std::string& name) {
    std::string title;
    bool first = true;
    for (char letter : name) {
        const bool gap = letter == '_';
        // A letter is raised at the start and after each underscore. The cast is needed because
        // std::toupper is undefined for negative values other than EOF, which a plain char may
        // hold.
        title += gap ? ' ' : first ? char(std::toupper(static_cast<unsigned char>(letter))) : letter;
        first = gap;
    }
    return title;
}

}

SlotButtonItemRenderer::SlotButtonItemRenderer(std::string hall)
    : _alive(Qel::scheduler()), _hall(std::move(hall)) {
    setItemHasLabel(false);
    setItemHasIcon(false);
    // The tile is built on this event and not here, since virtual calls from a constructor
    // wouldn't reach the derived tile.
    on(kit::ControlEvent::CREATION_COMPLETE, this, &SlotButtonItemRenderer::build);
    on(SceneEvent::TOUCH, this, &SlotButtonItemRenderer::touchHandler);
}

void SlotButtonItemRenderer::dispose() {
    if (disposed()) return;
    Ref<SlotButtonItemRenderer> kept(this);
    _alive.end();
    DefaultListItemRenderer::dispose();
    if (auto picture = std::exchange(_slotIcon, {})) picture->dispose();
    // Before approach() nothing was requested for this address, so there is nothing to unload.
    if (_isNear && !_address.empty()) Qel::unload(std::exchange(_address, {}));
}

SlotSetting* SlotButtonItemRenderer::slotSetting() const { return data().handle<SlotSetting>(); }

void SlotButtonItemRenderer::build() {
    if (data().isText()) {
        // the news have skins of their own
        for (kit::Face face : {kit::Face::normal, kit::Face::up}) setSkin(face, {});
        return;
    }
    SlotSetting* machine = slotSetting();
    const int type = machine ? machine->lobbyType() : SlotSetting::HIDDEN;
    if (type != SlotSetting::COMMING_SOON_NO_ICON && type != SlotSetting::HIDDEN) setImage();
    // if a tile's layout lacks something, the rest of the hall must still be built
    guarded([this] { initSlotIcon(); });
    if (!machine) return;
    // Open tiles listen too, since a change may also lock them.
    for (const char* event : {UserDataEvent::UPDATE_ACTIVITY_ID, UserDataEvent::TRIAL_TIME_CHANGE})
        follow(event);
}

void SlotButtonItemRenderer::setImage() {
    SlotSetting* machine = slotSetting();
    // The long picture has precedence. With neither, _slotIcon stays null, and the derived tiles
    // must cope with that.
    _address = machine->longImage().empty() ? machine->image() : machine->longImage();
    if (!_address.empty()) _slotIcon = make<kit::ImageLoader>();
}

void SlotButtonItemRenderer::approach() {
    if (!std::exchange(_isNear, true)) load();
}

void SlotButtonItemRenderer::load() {
    auto* picture = dynamic_cast<kit::ImageLoader*>(_slotIcon.get());
    if (_address.empty() || !picture) return;
    _alive.on(*picture, SceneEvent::COMPLETE, [this](Event&) { picture_onLoaded(); });
    Qel::loadImage(_address, Ref(picture));
}

void SlotButtonItemRenderer::triggered() {
    DefaultListItemRenderer::triggered();
    // two fingers can tap two tiles at once, but the player goes to one machine
    if (!disposed() && !Qel::gameManager().isMoving()) onTap();
}

// --- for the derived tiles

Ref<DisplayObject> SlotButtonItemRenderer::decorate(const char* row) {
    if (!Qel::hasDataRow("ui_lobby", row)) return {};
    Ref<DisplayObject> made = Qel::uiManager()->createInstance("ui_lobby", row);
    made->setTouchable(false);
    add(made);
    return made;
}

void SlotButtonItemRenderer::tintPicture(Color color) {
    if (_slotIcon) setProperty(*_slotIcon, "color", color);
}

void SlotButtonItemRenderer::hover(const TouchEvent& touch, DisplayObject& object) {
    if (touch.phase() == TouchEvent::Phase::hover) {
        // The filter also serves as a mark that the title is open, so another phase closes the
        // title only for an object that glows.
        if (!object.filter()) object.setFilter(make<GlowFilter>(0xFFFF00, 1.f, 10.f));
        showTitle(touch.global());
    } else if (object.filter()) {
        object.setFilter({});
        Qel::slotToolTipClose();
    }
}

void SlotButtonItemRenderer::showTitle(Point global) const {
    const SlotSetting& machine = *slotSetting();
    // Machine 12 has its title in string 5012; if that is empty, one is made from the machine's
    // name.
    const std::string title = Qel::getString(5000 + machine.id());
    const Point place = Qel::uiManager()->topLayer().globalToLocal(global);
    Qel::slotToolTipOpen(title.empty() ? titleFromName(machine.name()) : title, int(place.x), int(place.y));
}

// --- locks

TileState SlotButtonItemRenderer::state() const { return tileState(*slotSetting(), _hall, Qel::userData()); }

TextField* SlotButtonItemRenderer::lock(const char* row, int level, Color glow) {
    _isLock = true;
    _lockSprite = decorate(row);
    tintPicture(0xA0C0A0);
    auto* sprite = dynamic_cast<Sprite*>(_lockSprite.get());
    auto* text = sprite ? sprite->child<TextField>("unlockLevel") : nullptr;
    // The tile counts as locked even if the row or its text is missing; callers must expect null.
    if (!text) return nullptr;
    text->setText(std::to_string(level));
    text->setFilter(make<GlowFilter>(glow));
    return text;
}

void SlotButtonItemRenderer::follow(const char* event) {
    _alive.on(Qel::userData(), event, [this](Event&) {
        const bool isClosed = !isOpen(state());
        // Acts only on a change: a tile that is closed but looks open is replaced, one that is
        // open but looks locked is opened in place.
        if (isClosed != _isLock) isClosed ? renew() : unlock();
    });
}

/// Lets the list build the machine's tile anew, now with a lock.
void SlotButtonItemRenderer::renew() {
    const Ref<kit::List> list(owner());
    if (!list) return;
    const int place = index();
    // Place and nearness are read before the item is replaced, since the list may dispose of this
    // tile then.
    const bool wasNear = _isNear;
    list->dataProvider()->set(place, make<SlotSetting>(Qel::services(), slotSetting()->id()));
    // Makes the list build the new tile now. That one starts as not near, so it must be told
    // again, or its picture would wait for the next approach().
    list->validate();
    auto* tile = dynamic_cast<SlotButtonItemRenderer*>(list->renderer(place));
    if (tile && wasNear) tile->approach();
}

void SlotButtonItemRenderer::unlock() {
    _isLock = false;
    if (auto sprite = std::exchange(_lockSprite, {})) sprite->dispose();
    tintPicture(0xFFFFFF);
}

const Class& SlotButtonItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.slot.SlotButtonItemRenderer",
                            &DefaultListItemRenderer::staticType());
    return type;
}

}
