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

/// Everything behind ORVO, Console, Profiler and Assets: the in-house engine as one object. The application
/// makes it on the display engine before anything else, a test makes one for itself, and nothing survives it.
class Runtime {
public:
    explicit Runtime(Engine& engine);
    ~Runtime();
    Runtime(const Runtime&) = delete;
    static Runtime& current();
    static bool exists();

    Engine& engine;
    Random random = Random::unpredictable();
    ClassRegistry classes; ///< what layouts and tables may name; the display kinds are in it from the start
    /// Code that a "movie" resource makes known: classes linked into the program, by the name of their package.
    std::map<std::string, std::function<void(ClassRegistry&)>> modules;

    std::unique_ptr<Worker> worker; ///< decodes beside the main loop
    std::unique_ptr<DeveloperConsole> console;
    std::unique_ptr<ProfilerTree> profiler;
    std::unique_ptr<TextureCache> textures;
    std::unique_ptr<AddressPictures> pictures; ///< for the image loaders of the controls
    Ref<ResourceManager> resourceManager;
    Ref<UIManager> uiManager;
    std::string locale;
    std::string uploadBoundary; ///< see UploadPostHelper
};

}
