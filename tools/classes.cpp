// Writes what layouts can name:   classes FILE.json
// Each class that the game registers, with the properties that can be set. The content pack is checked by it.
#include "Application.h"
#include "RegisterClass.h"
#include "base/Class.h"
#include "base/Json.h"
#include "base/Log.h"
#include "orvo/engine/ORVO.h"

#include <fstream>

using namespace dunmire;

int main(int count, char** arguments) {
    if (count != 2) return 2;
    setLogSink([](std::string_view, std::string_view) {});
    Platform platform = Platform::silent();
    Engine engine(platform);
    Application game(engine);
    game.initialize();
    game.startup();
    engine.turn(0);
    Value classes = Value::object();
    for (const std::string& name : ORVO::classes().names()) {
        Value properties;
        // screens and their parts need a machine, and layouts set none of their properties
        const bool isScreen = name.find(".contexts.") != name.npos;
        if (const Ref<Object> object = isScreen ? nullptr : ORVO::create(name)) {
            properties = Value::object();
            for (const Property* property : object->type().properties())
                if (property->set) properties.set(property->name, true);
        }
        classes.set(name, properties);
    }
    return std::ofstream(arguments[1]) << toJson(classes) << std::endl ? 0 : 1;
}
