#pragma once
#include "base/Class.h"
#include "base/Random.h"
#include "base/Timers.h"
#include "scene/Engine.h"

#include <memory>
#include <string>

namespace dunmire {

class AddressPictures;
class DeveloperConsole;
class ProfilerTree;
class ResourceManager;
class TextureCache;
class UIManager;
class Worker;

/// The objects behind ORVO, Console, Profiler and Assets. The application creates a Runtime right after the
/// display engine, and each test creates its own; all state ends with it.
class Runtime {
public:
    explicit Runtime(Engine& engine);
    ~Runtime();
    Runtime(const Runtime&) = delete;
    static Runtime& current();
    static bool exists();

    Engine& engine;
    Random random = Random::unpredictable();
    /// The classes that layouts and tables can name; contains the display classes from the start
    ClassRegistry classes;
    /// Classes that a "movie" resource registers. They are linked into the program; the key is their package's
    /// name.
    std::map<std::string, std::function<void(ClassRegistry&)>> modules;

    std::unique_ptr<Worker> worker; ///< decodes files on other threads
    std::unique_ptr<DeveloperConsole> console;
    std::unique_ptr<ProfilerTree> profiler;
    std::unique_ptr<TextureCache> textures;
    std::unique_ptr<AddressPictures> pictures; ///< loads pictures for the controls' image loaders
    Ref<ResourceManager> resourceManager;
    Ref<UIManager> uiManager;
    std::string locale;
    std::string uploadBoundary; ///< see UploadPostHelper
};

}
