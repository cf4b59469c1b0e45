/*
 * Forwards to the objects that the current Runtime holds, and fills in those that need start
 * options. startup() creates the resource and UI managers and ends with reset(), which brings them
 * to their empty state. Classes are looked up by name in the Runtime's registry, and create()
 * calls the factory it finds.
 */
#include "orvo/engine/ORVO.h"

#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"

#include <stdexcept>

namespace dunmire {

void ORVO::startup(Startup options) {
    Runtime& runtime = Runtime::current();
    runtime.locale = std::move(options.locale);
    // "zh_TW" becomes "zh_tw". The cast is needed because tolower() is undefined for negative char
    // values.
    for (char& c : runtime.locale) c = char(std::tolower(static_cast<unsigned char>(c)));
    Console::initialize(stage());
    runtime.resourceManager = make<ResourceManager>(std::move(options.rootPath));
    runtime.uiManager =
        options.uiManager ? std::move(options.uiManager) : make<UIManager>(runtime.engine.stage());
    // Must come last, because it uses both managers.
    reset();
}

void ORVO::reset() {
    Assets::disposeAll();
    // Has to run before setData() below, or the "null" layout would be lost again.
    resourceManager().clear();
    uiManager().disposeAll();
    // the layout for UIs without a layout of their own
    resourceManager().setData("null",
                              Value::object({{"null", Value::object({{"_class", "scene.display.Sprite"}})}}));
}

ResourceManager& ORVO::resourceManager() { return *Runtime::current().resourceManager; }
UIManager& ORVO::uiManager() { return *Runtime::current().uiManager; }
// startup() sets the UI manager after the resource manager, so testing this one covers both.
// exists() is asked first because current() needs a Runtime.
bool ORVO::started() { return Runtime::exists() && Runtime::current().uiManager; }
const std::string& ORVO::locale() { return Runtime::current().locale; }
Stage& ORVO::stage() { return Runtime::current().engine.nativeStage(); }
ClassRegistry& ORVO::classes() { return Runtime::current().classes; }

const Class::Factory& ORVO::getClass(std::string_view name) {
    // find() gives a null pointer for an unknown name, which hasClass() turns into false and this
    // method into an exception.
    if (const Class::Factory* factory = classes().find(name)) return *factory;
    throw std::runtime_error(fmt::format("class {} is not exist.", name));
}

bool ORVO::hasClass(std::string_view name) { return classes().find(name); }

// Throws for an unknown name, like getClass(); ask hasClass() first if the name may be missing.
Ref<Object> ORVO::create(std::string_view name, const Value& arguments) { return getClass(name)(arguments); }

}
