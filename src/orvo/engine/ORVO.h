#pragma once
#include "base/Class.h"

#include <string>

namespace dunmire {

class ResourceManager;
class Stage;
class UIManager;

/// Static access to the in-house engine: resources, screens, classes by name. Runtime holds its objects.
class ORVO {
public:
    ORVO() = delete;

    struct Startup {
        std::string rootPath = {};     ///< root path of the content, ends with a slash
        std::string locale = {};       ///< like "zh_tw"
        Ref<UIManager> uiManager = {}; ///< if null, a plain UIManager is created
    };
    static void startup(Startup options);
    /// Removes all textures, resources and UIs. All screens must be disposed before.
    static void reset();

    static ResourceManager& resourceManager();
    static UIManager& uiManager();
    /// False before startup(); resourceManager() and uiManager() must not be called then
    static bool started();
    static const std::string& locale();
    static Stage& stage(); ///< the native stage, above the game's stage, in window pixels
    static const char* loaderUrl() { return ""; } ///< empty, because an installed program has no web address

    /// Factory of a class by its full name in data files. Throws if the name is unknown.
    static const Class::Factory& getClass(std::string_view name);
    static bool hasClass(std::string_view name);
    static Ref<Object> create(std::string_view name, const Value& arguments = {});
    /// The registry to which the game adds its own classes at the start.
    static ClassRegistry& classes();
};

}
