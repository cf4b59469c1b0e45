/*
 * Shows a dimmed screen with a turning wheel as long as it is on the stage. The constructor builds
 * the parts at once or loads the picture first; start() and stop() then follow the stage events
 * and do nothing while there is no wheel.
 */
#include "views/scene/display/LoadingMask.h"

#include "Qel.h"
#include "orvo/engine/ORVO.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "scene/Filter.h"
#include "views/scene/display/actions/MotionActions.h"

namespace dunmire {

namespace {
const std::string ICON = "image/loading.png";
}

LoadingMask::LoadingMask() {
    on(SceneEvent::ADDED_TO_STAGE, this, &LoadingMask::start);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &LoadingMask::stop);
    if (Assets::hasTexture(ICON))
        build();
    else
        load();
}

void LoadingMask::load() {
    // The picture may arrive after the mask is gone, hence the weak reference.
    Qel::pureloadImage(ICON, [weak = WeakRef(this)] {
        if (weak && !weak->disposed()) weak->build();
    });
}

void LoadingMask::build() {
    // build() runs again after a reload, and the old parts must not stay beneath the new ones.
    disposeAll();
    add<FullscreenQuad>().setAlpha(0.2f);
    auto& icon = add<RotationAction>();
    icon.setName("loadingIcon");
    icon.texture = Assets::getTexture(ICON);
    icon.hAlign = "center";
    icon.vAlign = "center";
    icon.setPosition(480, 320);
    icon.isTurn = true;
    icon.time = 0.7;
    icon.setFilter(make<GlowFilter>(0x00FF00, 0.5f));
    // If the mask was added before its picture came, the event that calls start() has already
    // passed.
    if (stage()) start();
}

RotationAction* LoadingMask::icon() const { return child<RotationAction>("loadingIcon"); }

void LoadingMask::start() {
    RotationAction* wheel = icon();
    if (!wheel) return;
    // a restart of the game has disposed of the picture
    if (Assets::findTexture(ICON) != wheel->texture) return load();
    wheel->start();
}

void LoadingMask::stop() {
    if (RotationAction* wheel = icon()) wheel->close();
}

void LoadingMask::dispose() {
    // The check of disposed() keeps a second call from unloading again.
    if (!disposed() && ORVO::started()) Qel::unload(ICON); // the game itself may be ending
    Sprite::dispose();
}

}
