/*
 * Turns the values of a VIP level into what a column shows, and runs the light behind the title.
 * In showVipValues() a value is plain text unless it names a head frame, which headFrame() builds
 * as a picture to put in the text's place. startVipLogo() and stopVipLogo() are a pair, and both
 * accept a null root or one without the effect.
 */
#include "views/scene/contexts/menu/VipValues.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "datas/UserData.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/PixelMask.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

static constexpr std::string_view FRAME = "frame_";

static Ref<Sprite> headFrame(const std::string& id) {
    Ref<Sprite> view = Qel::uiManager()->createInstance<Sprite>("ui_common", "vipInfo_frame");
    // The caller adds and centres the result without a check, so an empty sprite is returned
    // instead of null.
    if (!view) return make<Sprite>();
    if (auto* place = view->child<Sprite>("player")) {
        Ref<DisplayObject> face =
            Qel::externalAPI().queryUserPicture(Qel::userData().uid(), int(place->width()));
        DisplayObjectUtil::setCircleMaskTo(*face);
        place->add(face);
    }
    if (auto* frame = view->child<kit::ImageLoader>("frame"))
        frame->setSource(Assets::getTexture("head_portrait::headframe_0" + id));
    return view;
}

void showVipValues(Sprite& column, int level, Sprite* frames) {
    const auto values = Qel::vipData().getVipValue(level, Qel::userData().level);
    for (size_t i = 0; i < values.size(); ++i) {
        auto* field = column.child<TextField>(fmt::format("item_{}", i));
        // The first value is shown as text whatever it contains. In the others the part after
        // "frame_" is the frame's id: "frame_3" gives "3", and so the texture "headframe_03".
        const size_t frame = i == 0 ? std::string::npos : values[i].find(FRAME);
        if (frame == std::string::npos) {
            if (field) field->setText(values[i]);
            continue;
        }
        Ref<Sprite> view = headFrame(values[i].substr(frame + FRAME.size()));
        (frames ? frames : &column)->add(view);
        if (!field) continue;
        // The field's position counts in the column, the picture's in `frames`, so the picture
        // lands on the field only if both have the same origin.
        DisplayObjectUtil::setHorizontalToCenter(*field, *view);
        DisplayObjectUtil::setVerticalToCenter(*field, *view);
        field->setVisible(false);
    }
}

void startVipLogo(Sprite* root) {
    auto* window = root ? root->child<PixelMaskSprite>("logo_effect_sprite") : nullptr;
    if (!window) return;
    if (auto* effect = window->child<BaseAction>("logo_effect")) effect->start();
    Ref<Sprite> mask = Qel::uiManager()->createInstance<Sprite>("ui_common", "logo_effect_mask");
    auto fade = [&mask](const char* name, float above, float below) {
        auto* quad = mask ? mask->child<Quad>(name) : nullptr;
        // The corners before Quad::bottomLeft are the upper two. "bottom" is therefore opaque
        // above and clear below, and "top" the other way round.
        for (int corner = 0; quad && corner < 4; ++corner)
            quad->setVertexAlpha(corner, corner < Quad::bottomLeft ? above : below);
    };
    fade("bottom", 1, 0);
    fade("top", 0, 1);
    if (mask) window->setPixelMask(mask);
}

void stopVipLogo(Sprite* root) {
    auto* window = root ? root->child<Sprite>("logo_effect_sprite") : nullptr;
    if (auto* effect = window ? window->child<BaseAction>("logo_effect") : nullptr) effect->close();
}

}
