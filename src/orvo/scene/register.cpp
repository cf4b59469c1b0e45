/*
 * Fills a registry with factories that create display objects from a class name and a list of
 * loose arguments. Some classes are added by type alone; the others get a lambda that converts the
 * arguments to what the constructor takes, and may return an empty Ref if a required one is
 * missing.
 */
#include "orvo/scene/register.h"

#include "base/Loose.h"
#include "orvo/scene/display/BoneSprite.h"
#include "orvo/scene/display/FullscreenContainer.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "orvo/scene/display/SkeletonSprite.h"
#include "orvo/scene/display/TextureButton.h"
#include "orvo/scene/ui/EmptyBitmapFont.h"
#include "orvo/scene/ui/PageList.h"
#include "orvo/scene/ui/loading/ProgressBar.h"

namespace dunmire {

void registerUIClasses(ClassRegistry& registry) {
    registry.add<BoneSprite>("orvo.scene.display.BoneSprite");
    registry.add<FullscreenContainer>("orvo.scene.display.FullscreenContainer");
    registry.add<PageList>("orvo.scene.ui.PageList");
    registry.add("orvo.scene.display.FullscreenQuad",
                 [](const Value& arguments) { return make<FullscreenQuad>(toUint32(arguments[0])); });
    registry.add("orvo.scene.display.SkeletonSprite", [](const Value& arguments) -> Ref<Object> {
        // A figure that isn't an object gives no sprite. An object with invalid data still makes
        // the constructor throw.
        if (!arguments[0].isObject()) return {};
        return make<SkeletonSprite>(arguments[0], arguments[1].text(),
                                    Ref<Texture>(arguments[2].handle<Texture>()));
    });
    registry.add("scene.display.Button", [](const Value& arguments) {
        // A missing or otherwise falsy label becomes an empty string instead of going through
        // toText().
        return make<TextureButton>(Ref<Texture>(arguments[0].handle<Texture>()),
                                   truthy(arguments[1]) ? toText(arguments[1]) : std::string(),
                                   Ref<Texture>(arguments[2].handle<Texture>()));
    });
    registry.add("orvo.scene.ui.loading.ProgressBar", [](const Value& arguments) -> Ref<Object> {
        Ref<DisplayObject> bar(arguments[0].handle<DisplayObject>());
        // The first object is required; the second is handed on even if it is null.
        if (!bar) return {};
        return make<ProgressBar>(bar, Ref<DisplayObject>(arguments[1].handle<DisplayObject>()));
    });
    registry.add("orvo.scene.ui.EmptyBitmapFont", [](const Value& arguments) {
        // The size is checked, so a fourth argument of 0 is kept as 0 and just a missing one
        // becomes 12.
        return make<EmptyBitmapFont>(toText(arguments[0]), float(toNumber(arguments[1])),
                                     float(toNumber(arguments[2])),
                                     arguments.size() > 3 ? float(toNumber(arguments[3])) : 12);
    });
}

}
