/*
 * Creates and destroys the engine's shared objects and publishes itself through a global pointer,
 * which current() returns. The constructor leaves the resource and UI managers null;
 * ORVO::startup() sets them later.
 */
#include "orvo/engine/Runtime.h"

#include "kit/register.h"
#include "orvo/engine/Worker.h"
#include "orvo/engine/debug/DeveloperConsole.h"
#include "orvo/engine/debug/Profiler.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/TextureCache.h"
#include "orvo/scene/register.h"
#include "orvo/scene/ui/AddressPictures.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/register.h"

namespace dunmire {

namespace {
Runtime* theRuntime = nullptr;
}

// Dereferences the pointer unchecked, so code that may run without a Runtime must ask exists()
// first.
Runtime& Runtime::current() { return *theRuntime; }
bool Runtime::exists() { return theRuntime != nullptr; }

Runtime::Runtime(Engine& engine)
    : engine(engine),
      // without a window this is a test, which advances the time itself and needs the same order in every run
      worker(std::make_unique<Worker>(
          engine.timers(), engine.platform().window->hasGl() ? Worker::Pace::free : Worker::Pace::inStep)),
      console(std::make_unique<DeveloperConsole>()), profiler(std::make_unique<ProfilerTree>()),
      textures(std::make_unique<TextureCache>()), pictures(std::make_unique<AddressPictures>()) {
    // The members above are constructed before this line, so their constructors can't use
    // current().
    theRuntime = this;
    kit::ImageLoader::setPictureSource(pictures.get());
    registerSceneClasses(classes);
    kit::registerKitClasses(classes);
    registerUIClasses(classes);
}

Runtime::~Runtime() {
    // The image loader holds a plain pointer to the pictures, which are destroyed after this body.
    kit::ImageLoader::setPictureSource(nullptr);
    worker = nullptr;
    uiManager = nullptr;
    // Without startup() there is no resource manager, and this step is skipped.
    if (resourceManager) textures->disposeAll();
    resourceManager = nullptr;
    console = nullptr;
    // Cleared last, so that the objects released above can still reach current() while they are
    // destroyed.
    theRuntime = nullptr;
}

}
