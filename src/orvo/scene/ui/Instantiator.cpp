/*
 * Registers converters that replace plain layout values by the objects that display properties
 * need, such as textures, skins, filters and layouts. Each converter is registered under a field
 * name and gets that name with the setting that contains it. It writes its result back into the
 * same setting, mostly under the same name; filters, sprite sheets and cut atlases write to
 * another field. Texture names go through textureOf() in most converters, while sprite sheets
 * search for their frames by themselves.
 */
#include "orvo/scene/ui/Instantiator.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "kit/controls/List.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIFactory.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"

namespace dunmire {

namespace {

Value textureOf(const Value& name) {
    // A value that already holds an object passes through, so a field may be converted twice.
    if (name.isHandle()) return name;
    return truthy(name) ? Assets::getTexture(toText(name)) : Value();
}

void instantiate_texture(const std::string& field, Value& setting) {
    setting.set(field, textureOf(setting[field]));
}

void convert_textures(const std::string& field, Value& setting) {
    const Value& names = setting[field];
    // _spritesheet and _cutatlas have already made textures
    if (!names.isList() || (!names.empty() && !names[0].isText())) return;
    Value textures = Value::list();
    for (const Value& name : names.items()) textures.push(textureOf(name));
    setting.set(field, textures);
}

void instantiate_source(const std::string& field, Value& setting) {
    const std::string& source = setting[field].text();
    // "{photo}" asks for the address of the resource `photo`, with the root path in front. Other
    // values are treated as texture names.
    if (!source.starts_with('{') || !source.ends_with('}')) return instantiate_texture(field, setting);
    std::string name = source.substr(1, source.size() - 2);
    std::string url = ORVO::resourceManager().getResourceUrl(name);
    if (url.empty()) logWarning("no url of the picture " + source);
    setting.set(field, url.empty() ? Value() : Value(ORVO::resourceManager().rootPath() + url));
}

void instantiate_skin(const std::string& field, Value& setting) {
    auto skin = make<Image>(Ref<Texture>(textureOf(setting[field]).handle<Texture>()));
    // The image's own settings stand beside the skin: for `upSkin` they are in `upSkinProperties`.
    DataConverter::setProperties(*skin, setting[field + "Properties"]);
    setting.set(field, skin);
}

// The result goes to `filter`, not to the field that was read. An unknown type sets nothing.
void instantiate_filter(const std::string& field, Value& setting) {
    const Value& from = setting[field];
    const std::string& type = from["type"].text();
    auto number = [&](const char* key, double fallback) {
        return float(from.has(key) ? toNumber(from[key]) : fallback);
    };
    Color color = from.has("color") ? toUint32(from["color"]) : 0xFFFF00;
    if (type == "blur") {
        setting.set("filter", make<BlurFilter>());
    } else if (type == "glow") {
        setting.set("filter",
                    make<GlowFilter>(color, number("alpha", 1), number("blur", 1), number("resolution", 0.5)));
    } else if (type == "drop_shadow") {
        setting.set("filter",
                    make<DropShadowFilter>(number("distance", 4), number("angle", 0.785), color,
                                           number("alpha", 1), number("blur", 1), number("resolution", 0.5)));
    } else if (type == "color") {
        auto filter = make<ColorMatrixFilter>();
        // An adjustment that is absent or 0 is left out.
        if (float value = number("adjustBrightness", 0)) filter->adjustBrightness(value);
        if (float value = number("adjustContrast", 0)) filter->adjustContrast(value);
        if (float value = number("adjustHue", 0)) filter->adjustHue(value);
        // The tint is a list of a colour and an optional second number, which is 1 if left out.
        if (const Value& tint = from["tint"]; truthy(tint))
            filter->tint(toUint32(tint[0]), tint.size() > 1 ? float(toNumber(tint[1])) : 1);
        setting.set("filter", filter);
    }
}

void instantiate_layout(const std::string& field, Value& setting) {
    Value from = setting[field];
    std::string name = toText(from["_class"]);
    Ref<Object> layout = ORVO::create(name);
    // A layout that can't be created stops the conversion, so the error carries the class name
    // instead of showing up later as a missing layout.
    if (!layout) throw std::runtime_error("layout " + name + " can't be created");
    DataConverter::setProperties(*layout, from);
    setting.set(field, layout);
}

void instantiate_fontStyles(const std::string& field, Value& setting) {
    setting.set(field, Instantiator::textFormat(setting[field], {.color = 0xFFFFFF}));
}

void instantiate_itemRendererType(const std::string& field, Value& setting) {
    std::string name = toText(setting[field]);
    // Checked here because the function below runs later, when a renderer is wanted. It holds its
    // own copy of the name and creates a new object at each call.
    if (!ORVO::hasClass(name)) throw std::runtime_error("class [[" + name + "]] is not exist.");
    setting.set(field, make<kit::ItemRendererType>([name] { return ORVO::create(name); }));
}

void instantiate_cutatlas(const std::string& field, Value& setting) {
    const Value& from = setting[field];
    std::string atlasName = toText(from["name"]), cutName = toText(from["cutName"]) + "__";
    Ref<TextureAtlas> atlas = Assets::getTextureAtlas(atlasName);
    if (!atlas) throw std::runtime_error("_cutatlas: no atlas " + atlasName);
    Value textures = Value::list();
    float width = float(toInt32(from["cutWidth"])), height = float(toInt32(from["cutHeight"]));
    // The cells share one size and differ in position. With the cutName `coin`, the second cell
    // becomes the region `coin__1`.
    for (size_t i = 0; i < from["cutSheet"].size(); ++i) {
        const Value& cell = from["cutSheet"][i];
        std::string name = cutName + std::to_string(i);
        // The regions stay in the shared atlas, so a second use of the same cut finds them and
        // adds nothing.
        if (!atlas->get(name)) {
            const double x = toNumber(cell["x"]), y = toNumber(cell["y"]);
            // The sum is finite only if both numbers are, which rejects a missing coordinate.
            if (!std::isfinite(x + y)) throw std::runtime_error("_cutatlas: no position for " + name);
            atlas->add(name, {.area = {float(x), float(y), width, height}});
        }
        textures.push(textureOf(atlasName + "::" + name));
    }
    setting.set("_textures", textures);
}

/// Collects the frames of an animation by their numbered names. The number of leading zeros is found by trying.
void instantiate_spritesheet(const std::string& field, Value& setting) {
    const Value& from = setting[field];
    double last = from.has("maxframe") ? toNumber(from["maxframe"]) : NAN;
    // `maxframe` is the last number itself, so 12 gives an end of 13. Without it, or with -1, the
    // search stops before 60. The clamp keeps the conversion to int in range.
    int end = std::isnan(last) || last == -1 ? 60 : int(std::clamp(last + 1, -1e6, 1e6));
    auto text = [&](const char* key) { return truthy(from[key]) ? toText(from[key]) : std::string(); };
    std::string stem = toText(from["name"]), separator = text("separate"), suffix = text("suffix");
    int base = toInt32(from["base"]);
    Value frames = Value::list();

    if (!separator.empty()) {
        // the still picture of a symbol is the first frame of its animation
        if (auto still = Assets::findTexture(stem + suffix)) frames.push(still);
    }
    auto frame = [&](int number, size_t width) {
        std::string digits = std::to_string(number);
        // Pads with zeros up to the width: 7 with a width of 3 becomes "007", and 1000 stays as it
        // is.
        if (digits.size() < width) digits.insert(0, width - digits.size(), '0');
        return Assets::findTexture(stem + separator + digits + suffix);
    };
    auto widthOf = [&](int probe) -> size_t {
        size_t digits = std::to_string(probe).size();
        // Tries the bare number first, then up to nine zeros before it. If just "001" exists, a
        // probe of 1 gives 3; 0 means that nothing was found.
        for (size_t width = digits; width < digits + 10; ++width) {
            if (frame(probe, width)) return width;
        }
        return 0;
    };
    // A series with base 0 may lack frame 0, so 1 is tried first. Frame 0 is the second choice,
    // for a series that has no frame 1.
    size_t width = widthOf(base > 0 ? base : 1);
    if (!width && base == 0) width = widthOf(0);
    for (int number = base; width && number < end; ++number) {
        if (auto texture = frame(number, width))
            frames.push(texture);
        else if (number != 0)
            break;
    }
    if (frames.empty()) {
        logError("convert_spritesheet { name: '" + stem + "' , separate: '" + separator + "' , base: '" +
                 std::to_string(base) + "' , suffix: '" + suffix + "' , maxframe: '" + std::to_string(end) +
                 "' }");
        throw std::invalid_argument("no texture array");
    }
    setting.set("_textures", frames);
}

}

Ref<TextFormatObject> Instantiator::textFormat(const Value& from, TextFormat defaults) {
    auto made = make<TextFormatObject>(std::move(defaults));
    // Pairs the names used in layouts with the properties of the format object. Empty and zero
    // values count as not given and leave the default, so a `color` of 0 doesn't replace it.
    constexpr std::pair<const char*, const char*> KEYS[] = {{"fontName", "font"},
                                                            {"fontSize", "size"},
                                                            {"color", "color"},
                                                            {"hAlign", "horizontalAlign"},
                                                            {"vAlign", "verticalAlign"}};
    for (auto [key, property] : KEYS) {
        if (truthy(from[key])) setProperty(*made, property, from[key]);
    }
    return made;
}

Instantiator::Instantiator(UIFactory& factory) {
    for (const char* skin : {"upSkin", "hoverSkin", "downSkin", "disabledSkin", "defaultSelectedSkin"})
        registerConverter(skin, instantiate_skin);
    registerConverter("_filter", instantiate_filter);
    registerConverter("layout", instantiate_layout);
    registerConverter("fontStyles", instantiate_fontStyles);
    // The converter keeps a reference to the factory, which must therefore live as long as the
    // converter can be called.
    registerConverter("mask", [&factory](const std::string& field, Value& setting) {
        const Value& from = setting[field];
        Ref<DisplayObject> mask;
        // With both sizes given, the mask is a plain rectangle that takes its other properties
        // from the same settings. Otherwise the settings describe a whole display object, which
        // the factory builds.
        if (truthy(from["_width"]) && truthy(from["_height"])) {
            mask = make<Quad>(float(toNumber(from["_width"])), float(toNumber(from["_height"])));
            setProperties(*mask, from);
        } else {
            mask = factory.createUI(from);
        }
        setting.set(field, mask);
    });
    registerConverter("itemRendererType", instantiate_itemRendererType);
    for (const char* texture : {"texture", "_texture", "_image", "_upState", "_downState"})
        registerConverter(texture, instantiate_texture);
    registerConverter("_textures", convert_textures);
    registerConverter("_spritesheet", instantiate_spritesheet);
    registerConverter("_cutatlas", instantiate_cutatlas);
    registerConverter("source", instantiate_source);
}

}
