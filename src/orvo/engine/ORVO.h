#pragma once
#include "base/Class.h"

#include <string>

namespace dunmire {

class ResourceManager;
class Stage;
class UIManager;

/// The door to the in-house engine: resources, screens, classes by name. The engine itself is Runtime.
class ORVO {
public:
    ORVO() = delete;

    struct Startup {
        std::string rootPath = {};     ///< of the content, with a slash at its end
        std::string locale = {};       ///< like "zh_tw"
        Ref<UIManager> uiManager = {}; ///< empty: the engine's plain one
    };
    static void startup(Startup options);
    /// Empties textures, resources and UIs. All screens must have been disposed before.
    static void reset();

    static ResourceManager& resourceManager();
    static UIManager& uiManager();
    static bool started(); ///< before that, the two above must not be asked for
    static const std::string& locale();
    static Stage& stage();                        ///< above the scene, in window pixels
    static const char* loaderUrl() { return ""; } ///< an installed program comes from no address

    /// Classes by the full name that data gives them. An unknown name is an error.
    static const Class::Factory& getClass(std::string_view name);
    static bool hasClass(std::string_view name);
    static Ref<Object> create(std::string_view name, const Value& arguments = {});
    /// Where the game makes its own classes known at the start.
    static ClassRegistry& classes();
};

}
