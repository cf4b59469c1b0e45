/*
 * Shows one friend as a row with name, picture and a tick for the selection. The constructor
 * builds the row once from a layout; commitData() then runs for new data and calls showFriend()
 * only when the id differs from _id. A tap flips the selection, and the close button leads through
 * a question to an event on the application's bus.
 */
#include "views/scene/display/renderers/GiftItemRenderer.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "base/Loose.h"
#include "kit/controls/Label.h"
#include "orvo/scene/ui/UIManager.h"
#include "utils/textLength.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

GiftItemRenderer::GiftItemRenderer() : _alive(Qel::scheduler()) {
    setItemHasLabel(false);
    _sprite = Qel::uiManager()->createInstance<Sprite>("ui_common", "giftRenderer");
    // An empty sprite stands in for a missing layout, so the other methods can look for children
    // without checking _sprite; they just find none.
    if (!_sprite) _sprite = make<Sprite>();
    add(_sprite);
    setSize(_sprite->width(), _sprite->height());
    const Value prompt = Qel::getDataRow("ui_common", "gift_promptText");
    if (auto* name = _sprite->child<kit::Label>("label")) {
        name->setWordWrap(false);
        name->field().setAutoScale(true);
        name->setFormat({.font = "Microsoft JhengHei",
                         .size = 24,
                         .color = prompt.has("color") ? Color(toNumber(prompt["color"])) : 0xC8D466});
    }
    if (DisplayObject* button = _sprite->child("closeButton"))
        _alive.on(*button, SceneEvent::TRIGGERED, [this](Event&) { askToDelete(); });
}

void GiftItemRenderer::commitData() {
    // A row without an item keeps what it last showed.
    if (!data().isObject()) return;
    DisplayObjectUtil::setVisible(_sprite.get(), "tick", data().get<bool>("isSelected"));
    // The tick follows each commit, but the picture is requested again only for another id, so a
    // change of selection doesn't load it anew.
    if (_id != data()["id"].text()) showFriend();
}

void GiftItemRenderer::showFriend() {
    constexpr const char* PICTURE = "userPicture";
    constexpr int SIZE = 50;
    _id = data()["id"].text();
    if (auto* name = _sprite->child<kit::Label>("label")) name->setText(shortened(data()["name"].text(), 16));
    // The old picture is found by its name, so the new one must get the same name below, or
    // pictures would pile up as the row is reused.
    if (Ref<DisplayObject> old{_sprite->child(PICTURE)}) old->removeFromParent();
    const std::string& address = data()["picture"].text();
    // Without an address the picture is looked up by the friend's id.
    Ref<DisplayObject> face = address.empty() ? Qel::externalAPI().queryUserPicture(_id, SIZE)
                                              : Qel::externalAPI().queryUserPictureByUrl(address, SIZE);
    const Value place = Qel::getDataRow("ui_common", "gift_userPicture");
    face->setName(PICTURE);
    face->setPosition(float(place.get<double>("x")), float(place.get<double>("y")));
    face->setTouchable(false);
    _sprite->add(face);
}

void GiftItemRenderer::triggered() {
    Value item = data();
    item.set("isSelected", !item.get<bool>("isSelected"));
    // The tick is set here at once and doesn't wait for the next commitData().
    DisplayObjectUtil::setVisible(_sprite.get(), "tick", item.get<bool>("isSelected"));
    DefaultListItemRenderer::triggered();
}

void GiftItemRenderer::askToDelete() {
    Qel::showQuestionMessage(Qel::getString(21),
                             [person = data()] { Qel::eventBus().dispatch(DELETE_FRIEND, person); });
}

const Class& GiftItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.GiftItemRenderer",
                            &DefaultListItemRenderer::staticType());
    return type;
}

}
