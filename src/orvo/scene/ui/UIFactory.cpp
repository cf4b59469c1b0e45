/*
 * Turns a layout setting into a tree of display objects. For each setting createUI() converts the
 * values, builds the object with the handler of its class or by its class name, adds the children
 * by calling itself, and sets the properties last. The created handlers pass on what a constructor
 * needs, and disposeUI() finds a disposed handler by the same class name. Settings that can't be
 * built end in an exception.
 */
#include "orvo/scene/ui/UIFactory.h"

#include "base/Loose.h"
#include "kit/controls/Button.h"
#include "kit/controls/Label.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/display/SkeletonSprite.h"
#include "orvo/scene/display/TextureButton.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Clip.h"
#include "scene/Sprite.h"

namespace dunmire {

namespace {

Ref<Texture> texture(const Value& setting, const char* key) { return setting[key].handle<Texture>(); }

Ref<DisplayObject> createQuad(const Value& setting) {
    auto quad = make<Quad>(float(toNumber(setting["_width"])), float(toNumber(setting["_height"])),
                           toUint32(setting["_color"]));
    const Value &alphas = setting["_vertexAlpha"], &colors = setting["_vertexColor"];
    // Either list may be shorter than four; the remaining corners keep what the constructor gave
    // them.
    for (size_t corner = 0; corner < 4; ++corner) {
        if (corner < alphas.size()) quad->setVertexAlpha(int(corner), float(toNumber(alphas[corner])));
        if (corner < colors.size()) quad->setVertexColor(int(corner), toUint32(colors[corner]));
    }
    return quad;
}

TextFormat createTextFormat(const Value& from) {
    auto format = Instantiator::textFormat(from, {.horizontal = Align::start, .vertical = Align::start});
    // properties with the builder format's names override the others
    DataConverter::setProperties(*format, from);
    return format->format;
}

// "text" wins over "_text", and if neither is truthy the field starts empty. Without a "format"
// the setting itself is read as the format, so font properties may stand directly beside the size.
Ref<DisplayObject> createText(const Value& setting) {
    const Value& text = truthy(setting["text"]) ? setting["text"] : setting["_text"];
    return make<TextField>(float(toNumber(setting["width"])), float(toNumber(setting["height"])),
                           truthy(text) ? toText(text) : std::string(),
                           createTextFormat(truthy(setting["format"]) ? setting["format"] : setting));
}

// The background is optional: without an "_image" the bar gets a null reference instead of an
// image without a texture.
Ref<DisplayObject> createProgressBar(const Value& setting) {
    Ref<Texture> background = texture(setting, "_image");
    return make<ProgressBar>(make<Image>(texture(setting, "_texture")),
                             background ? make<Image>(background) : Ref<Image>());
}

Ref<DisplayObject> createControlButton(const Value& setting) {
    auto button = make<kit::Button>();
    for (const Value& name : setting["_nameList"].items()) button->addStyleName(toText(name));
    return button;
}

Ref<DisplayObject> createButton(const Value& setting) {
    return make<TextureButton>(texture(setting, "_upState"),
                               truthy(setting["_text"]) ? toText(setting["_text"]) : std::string(),
                               texture(setting, "_downState"));
}

Ref<DisplayObject> createImage(const Value& setting) { return make<Image>(texture(setting, "_texture")); }

Ref<DisplayObject> createClip(const Value& setting) {
    // Only a missing or wrong type is refused here; an empty list passes.
    if (!setting["_textures"].isList()) throw std::runtime_error("a clip has no textures");
    std::vector<Ref<Texture>> frames;
    for (const Value& frame : setting["_textures"].items()) frames.push_back(frame.handle<Texture>());
    return make<Clip>(std::move(frames));
}

Ref<DisplayObject> createLabel(const Value& setting) {
    // Gives 0 for the start, 1 for the end and 0.5 for anything else. With "right" and "middle"
    // the pivot is at the right edge, halfway down.
    auto part = [&](const char* key, std::string_view start, std::string_view end) {
        const std::string& align = setting[key].text();
        return align == start ? 0 : align == end ? 1 : 0.5f;
    };
    auto label = make<kit::Label>();
    label->alignPivot(part("hAlign", "left", "right"), part("vAlign", "top", "bottom"));
    return label;
}

Ref<DisplayObject> createSkeletonSprite(const Value& setting) {
    std::string name = toText(setting["_skeletonData"]);
    const Value& resource = ORVO::resourceManager().getData(name);
    // Checked before the fields are read, so that the error names the skeleton. The same name is
    // used for its data and its texture.
    if (!truthy(resource)) throw std::runtime_error("skeleton data " + name + " is not loaded");
    return make<SkeletonSprite>(resource["json"], resource["atlas"].text(), Assets::getTexture(name));
}

void disposedImage(const Value& setting, DisplayObject& object) {
    auto* image = dynamic_cast<Image*>(&object);
    if (!image || !truthy(setting["autoDisposed"])) return;
    // The texture is reached through the image, so it is disposed of first.
    if (image->texture()) image->texture()->dispose();
    image->dispose();
}

void disposedClip(const Value& setting, DisplayObject& object) {
    auto* clip = dynamic_cast<Clip*>(&object);
    if (!clip || !truthy(setting["autoDisposed"])) return;
    for (int i = 0; i < clip->frameCount(); ++i) {
        if (clip->frame(i)) clip->frame(i)->dispose();
    }
}

// An empty result means a plain container, for which createUI() makes a Sprite. A name that isn't
// registered with ORVO throws, even if a handler exists for it.
std::string className(const Value& setting) {
    if (!truthy(setting["_class"])) return {};
    std::string name = toText(setting["_class"]);
    if (!ORVO::hasClass(name)) throw std::runtime_error("class " + name + " is not exist.");
    return name;
}

}

// The keys must match the settings' "_class" exactly. A class without a created handler is made by
// ORVO::create(), which gets only the name, so a class whose constructor needs values from the
// setting needs a handler here.
UIFactory::UIFactory() : _instantiator(*this) {
    setCreatedHandler("scene.display.Quad", createQuad);
    setCreatedHandler("scene.text.TextField", createText);
    setCreatedHandler("orvo.scene.ui.loading.ProgressBar", createProgressBar);
    setCreatedHandler("kit.controls.Button", createControlButton);
    setCreatedHandler("scene.display.Button", createButton);
    setCreatedHandler("scene.display.Image", createImage);
    setCreatedHandler("scene.display.Clip", createClip);
    setCreatedHandler("kit.controls.Label", createLabel);
    setCreatedHandler("orvo.scene.display.SkeletonSprite", createSkeletonSprite);
    setDisposedHandler("scene.display.Image", disposedImage);
    setDisposedHandler("scene.display.Clip", disposedClip);
}

Ref<DisplayObject> UIFactory::createUI(const Value& setting) {
    // Counts the nested calls of createUI(). The outermost call resets the number of objects, and
    // the destructor lowers the depth even when an exception leaves the function, so a failed
    // layout doesn't use up the limit of the next one.
    struct Level {
        UIFactory& factory;
        explicit Level(UIFactory& owner) : factory(owner) {
            if (factory._depth++ == 0) factory._objects = 0;
        }
        ~Level() { --factory._depth; }
    } level(*this);
    // The depth stops a setting that contains itself, and the number of objects stops one that
    // grows in width: two children per object on 10 levels below the root make 2047 objects at a
    // depth of only 11.
    if (_depth > UISettingConverter::DEEPEST || ++_objects > UISettingConverter::LARGEST)
        throw std::runtime_error("ui setting is nested too deeply or refers to itself , name = " +
                                 toText(setting["name"]));

    Value converted = _settings.convert(setting);
    std::string name = className(converted);
    // The children are taken out before the conversion below, because createUI() converts each of
    // them by itself and "_child" must not be set as a property.
    Value children = converted["_child"];
    converted.remove("_child");
    // Both forms are needed from here on: `made` goes to the handler and the properties, while
    // addChild() reads the parent's position from `converted`.
    Value made = _instantiator.convert(converted);

    Ref<DisplayObject> object;
    // A handler takes precedence over ORVO::create(), whose result becomes null here if it isn't a
    // display object.
    if (auto handler = _createdHandlers.find(name); handler != _createdHandlers.end())
        object = handler->second(made);
    else if (name.empty())
        object = make<Sprite>();
    else
        object = Ref<DisplayObject>(dynamic_cast<DisplayObject*>(ORVO::create(name).get()));
    if (!object) throw std::runtime_error("class " + name + " can't be created by a layout");

    if (truthy(children)) {
        // A single child may stand in the setting without a list around it.
        if (!children.isList()) {
            addChild(*object, converted, children);
        } else {
            for (const Value& child : children.items()) addChild(*object, converted, child);
        }
    }
    if (dynamic_cast<TextField*>(object.get())) {
        // createText() has already used "format" and "text"; setting an empty text would delete the one from
        // "_text"
        made.remove("format");
        if (!truthy(made["text"])) made.remove("text");
    }
    // Comes last, when the handler has used its values and the children are in place. Until then
    // the object's own position isn't set from the layout.
    DataConverter::setProperties(*object, made);
    return object;
}

void UIFactory::addChild(DisplayObject& parent, const Value& setting, const Value& child) {
    // Checked before the child is built, so a parent that can't hold children fails without
    // creating objects in vain.
    auto* container = dynamic_cast<Sprite*>(&parent);
    if (!container) throw std::runtime_error(parent.type().name() + " can't have children");
    Ref<DisplayObject> object = createUI(child);
    // A child at x = 130 in a parent at x = 100 is moved to 30, so it appears at 130 in the
    // parent's own surroundings. The parent's position is taken from its setting, because its
    // properties are set only after the children are added.
    if (setting["coordinate"] == Value("global")) {
        // convert only positions that the child's own setting contains, not inherited ones
        if (truthy(child["x"])) object->setX(object->x() - float(toNumber(setting["x"])));
        if (truthy(child["y"])) object->setY(object->y() - float(toNumber(setting["y"])));
    }
    container->add(object);
}

// A handler replaces the plain dispose() completely, so it decides by itself what is released. An
// object without a class or without a handler is simply disposed of.
void UIFactory::disposeUI(const Value& setting, DisplayObject& ui) {
    Value converted = _settings.convertData("_class", setting);
    auto handler = _disposedHandlers.find(className(converted));
    if (handler != _disposedHandlers.end())
        handler->second(converted, ui);
    else
        ui.dispose();
}

}
