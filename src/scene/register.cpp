/*
 * Fills the registry with the classes that can be created by name. Classes without constructor
 * arguments are added by type alone; the others get a function that picks its arguments by
 * position from a Value and converts them. Such a function has to cope with missing or unsuitable
 * arguments, which the two helpers do for numbers and texts.
 */
#include "scene/register.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Particles.h"
#include "scene/PixelMask.h"
#include "scene/RenderTexture.h"
#include "scene/Sprite3D.h"
#include "scene/Text.h"

namespace dunmire {

namespace {

// NaN and infinity become 0, so that they can't spread from a size into later computations.
float number(const Value& arguments, int index) {
    double value = toNumber(arguments[index]);
    return std::isfinite(value) ? float(value) : 0;
}

std::string text(const Value& value) { return value.isNone() ? std::string() : toText(value); }

}

void registerSceneClasses(ClassRegistry& registry) {
    registry.add<Sprite>("scene.display.Sprite");
    registry.add<Sprite3D>("scene.display.Sprite3D");
    registry.add<Shape>("scene.display.Shape");
    registry.add<PixelMaskSprite>("views.scene.extensions.pixelmask.PixelMaskDisplayObject");
    registry.add("scene.display.Quad", [](const Value& arguments) -> Ref<Object> {
        Color color = arguments[2].isNone() ? 0xFFFFFF : toUint32(arguments[2]);
        return make<Quad>(number(arguments, 0), number(arguments, 1), color);
    });
    registry.add("scene.display.Image", [](const Value& arguments) -> Ref<Object> {
        return make<Image>(Ref<Texture>(arguments[0].handle<Texture>()));
    });
    registry.add("scene.display.Clip", [](const Value& arguments) -> Ref<Object> {
        std::vector<Ref<Texture>> frames;
        // Entries that aren't textures are skipped, so the frames after them move up by one.
        for (const Value& frame : arguments[0].items()) {
            if (auto* texture = frame.handle<Texture>()) frames.emplace_back(texture);
        }
        return make<Clip>(std::move(frames));
    });
    registry.add("scene.text.TextField", [](const Value& arguments) -> Ref<Object> {
        return make<TextField>(number(arguments, 0), number(arguments, 1), text(arguments[2]));
    });
    registry.add("scene.text.TextFormat", [](const Value& arguments) -> Ref<Object> {
        auto format = make<TextFormatObject>();
        constexpr const char* names[] = {"font", "size", "color", "horizontalAlign", "verticalAlign"};
        // The position in the list selects the property: the third argument sets "color".
        // Properties without an argument keep the defaults of TextFormat, and arguments after the
        // fifth are ignored.
        for (size_t i = 0; i < std::min(arguments.size(), std::size(names)); ++i)
            setProperty(*format, names[i], arguments[i]);
        return format;
    });
    registry.add("scene.extensions.PDParticleSystem", [](const Value& arguments) -> Ref<Object> {
        auto config = ParticleSystem::Config::parse(arguments[0].text());
        auto* texture = arguments[1].handle<Texture>();
        if (!config) logWarning(config.error());
        // The result is null if the description can't be parsed or the texture is missing; only
        // the first case is logged.
        if (!config || !texture) return {};
        return make<ParticleSystem>(std::move(*config), Ref<Texture>(texture));
    });
    registry.add<BlurFilter>("scene.filters.BlurFilter");
    registry.add<GlowFilter>("scene.filters.GlowFilter");
    registry.add<DropShadowFilter>("scene.filters.DropShadowFilter");
    registry.add<ColorMatrixFilter>("scene.filters.ColorMatrixFilter");
}

}
