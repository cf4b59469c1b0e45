/*
 * Turns the element tree of a builder layout into display objects, depth first: an element is
 * created, recorded as a part, and then given its children and an optional external layout. Its
 * "cls" names either an entry of a fixed resource table or a class that ORVO creates from
 * arguments and then gives properties. Arguments and properties may themselves be elements, which
 * are built before they are passed on. An external layout gets a Builder of its own, one level
 * deeper, so its parts don't reach the result. A missing class, texture or data entry ends the
 * build with an exception.
 */
#include "orvo/scene/ui/LayoutBuilder.h"

#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "kit/data/ListCollection.h"
#include "kit/textures/ScaleTextures.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/utils/DataConverter.h"
#include "scene/Sprite.h"

namespace dunmire {

namespace {

constexpr size_t MOST_ARGUMENTS = 9;
constexpr int DEEPEST_LAYOUT = 32; ///< limit of nested external layouts, because a layout may refer to itself

class Builder {
public:
    explicit Builder(int depth) : _depth(depth) {}

    Ref<DisplayObject> buildNode(const Value& element) {
        Value made = build(element);
        Ref<DisplayObject> object = made.handle<DisplayObject>();
        if (!object) throw std::runtime_error(toText(element["cls"]) + " is not a display object");
        // Recorded before the children, so a parent precedes its descendants in the list. Elements
        // inside constructorParams and params go through build() alone and get neither a part nor
        // children.
        _parts.push_back({object, element});
        addChildren(*object, element);
        return object;
    }
    std::vector<BuiltLayout::Part> takeParts() { return std::move(_parts); }

private:
    /// Creates the object or resource that an element describes.
    Value build(const Value& element) {
        std::string cls = toText(element["cls"]);
        // Resource names are looked up first, so customComponentClass has no effect on them.
        if (auto resource = RESOURCES.find(cls); resource != RESOURCES.end()) return resource->second(element);

        // The custom class wins if it is registered. The name "null" falls back to "cls" silently,
        // another unknown name only after a log line.
        std::string name = toText(element["customParams"]["customComponentClass"]);
        if (name == "null" || !ORVO::hasClass(name)) {
            if (name != "null") logLine(LogType::DEBUG, "Class " + name + " can't be instantiated.");
            name = cls;
        }
        if (!ORVO::hasClass(name)) throw std::runtime_error("class " + name + " is not exist.");

        Value arguments = Value::list();
        // A parameter with "cls" is an element and is built recursively; otherwise its "value" is
        // passed unchanged. Nine arguments are accepted, a tenth throws.
        for (const Value& parameter : element["constructorParams"].items())
            arguments.push(parameter.has("cls") ? build(parameter) : parameter["value"]);
        if (arguments.size() > MOST_ARGUMENTS) throw std::runtime_error("Number of arguments not supported!");
        Ref<Object> object = ORVO::create(name, arguments);
        // A class that returns nothing for these arguments gets a second chance without them.
        if (!object) object = ORVO::create(name);
        if (!object) throw std::runtime_error("class " + name + " can't be created by a layout");

        Value properties = Value::object();
        // Unlike constructor parameters, a plain entry here is the value itself, without a "value"
        // wrapper.
        for (const auto& [key, value] : element["params"].entries())
            properties.set(key, value.has("cls") ? build(value) : value);
        DataConverter::setProperties(*object, properties);
        return object;
    }

    void addChildren(DisplayObject& object, const Value& element) {
        // Only sprites can hold children; for other objects "children" and "source" are ignored.
        auto* container = dynamic_cast<Sprite*>(&object);
        if (!container) return;
        for (const Value& child : element["children"].items()) {
            // An element marked forEditor is skipped together with its whole subtree.
            if (child["customParams"]["forEditor"] != Value(true)) container->add(buildNode(child));
        }
        if (const Value& source = element["customParams"]["source"]; truthy(source))
            container->add(buildExternal(toText(source)));
    }

    Ref<DisplayObject> buildExternal(const std::string& name) {
        const Value& layout = ORVO::resourceManager().getData(name);
        if (!truthy(layout)) throw std::runtime_error("ExternalData " + name + " not found");
        // The outermost builder has depth 0, so 32 nested external layouts can be built and the
        // 33rd throws.
        if (_depth == DEEPEST_LAYOUT) throw std::runtime_error("ExternalData " + name + " refers to itself");
        // The temporary Builder takes its parts with it when it is destroyed; the returned root
        // keeps the objects alive.
        Ref<DisplayObject> root =
            Builder(_depth + 1).buildNode(layout.has("layout") ? layout["layout"] : layout);
        // move the children to the top left corner, because the editor keeps their positions on its canvas
        if (auto* sprite = dynamic_cast<Sprite*>(root.get())) {
            // The bounds of all children are needed before the first one moves, hence two loops.
            // If bounds.x is 100, children at x 100 and 140 move to 0 and 40 and keep their
            // distance.
            Rect bounds;
            for (const auto& child : sprite->children()) bounds = bounds.united(child->bounds(sprite));
            for (const auto& child : sprite->children())
                child->setPosition(child->x() - bounds.x, child->y() - bounds.y);
        }
        return root;
    }

    static Ref<Texture> texture(const Value& element) {
        std::string name = toText(element["textureName"]);
        Ref<Texture> found = Assets::findTexture(name);
        if (!found) throw std::runtime_error("Texture " + name + " not found");
        return found;
    }
    static Value data(const Value& element, const char* kind) {
        std::string name = toText(element["name"]);
        const Value& found = ORVO::resourceManager().getData(name);
        if (!truthy(found)) throw std::runtime_error(std::string(kind) + " " + name + " not found");
        return found;
    }
    static float ratio(const Value& element, size_t index) {
        return float(toNumber(element["scaleRatio"][index]));
    }

    using Resource = Value (*)(const Value& element);
    // Maps a "cls" to the function that makes its value. The lambdas capture nothing, so they
    // convert to plain function pointers.
    static inline const std::unordered_map<std::string, Resource> RESOURCES = {
        {"scene.textures.Texture", [](const Value& element) { return Value(texture(element)); }},
        {"scene.textures.TextureAtlas",
         [](const Value& element) { return Value(Assets::getTextureAtlas(toText(element["atlasName"]))); }},
        {"TextureList",
         [](const Value& element) {
             // The value is a single prefix or a list; a list is handed over as its JSON text,
             // because the lookup takes one string.
             const Value& prefix = element["value"];
             Value textures = Value::list();
             for (auto& found : Assets::getAllTextures(prefix.isList() ? toJson(prefix) : toText(prefix)))
                 textures.push(found);
             return textures;
         }},
        {"kit.textures.Scale3Textures",
         [](const Value& element) {
             using kit::Scale3Textures;
             // The third entry of scaleRatio is the direction. If it is missing or "horizontal"
             // the texture is horizontal; another non-empty text, such as "vertical", makes it
             // vertical.
             const Value& direction = element["scaleRatio"][2];
             bool vertical = truthy(direction) && direction != Value("horizontal");
             return Value(make<Scale3Textures>(texture(element), ratio(element, 0), ratio(element, 1),
                                               vertical ? Scale3Textures::Direction::vertical
                                                        : Scale3Textures::Direction::horizontal));
         }},
        {"kit.textures.Scale9Textures",
         [](const Value& element) {
             Rect middle{ratio(element, 0), ratio(element, 1), ratio(element, 2), ratio(element, 3)};
             return Value(make<kit::Scale9Textures>(texture(element), middle));
         }},
        {"XML", [](const Value& element) { return data(element, "XML"); }},
        {"Object", [](const Value& element) { return data(element, "Object"); }},
        {"kit.data.ListCollection",
         [](const Value& element) { return Value(make<kit::ListCollection>(element["data"])); }},
        {"kit.data.HierarchicalCollection",
         [](const Value& element) { return Value(make<kit::HierarchicalCollection>(element["data"])); }},
    };

    // Number of external layouts around the one being built.
    int _depth;
    std::vector<BuiltLayout::Part> _parts;
};

}

// Recognizes the wrapper, which needs both keys, or a bare root element by its "children".
bool isBuilderLayout(const Value& layout) {
    return (layout.has("layout") && layout.has("version")) || layout.has("children");
}

BuiltLayout buildLayout(const Value& layout) {
    Builder builder(0);
    // a layout without "layout" is the root element itself
    Ref<DisplayObject> root = builder.buildNode(layout.has("layout") ? layout["layout"] : layout);
    // The parts hold weak references, so the root has to be kept for them to stay valid.
    return {root, builder.takeParts()};
}

}
