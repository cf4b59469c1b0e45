/*
 * Takes the file's text as a package name, looks it up in Runtime::modules and calls the function
 * found there with the runtime's classes; an unknown name fails the load.
 */
#include "orvo/engine/resource/loader/MovieResourceLoader.h"

#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"

namespace dunmire {

void MovieResourceLoader::source_load_onComplete(const Bytes& data) {
    // Only the first 200 bytes count, and blanks at the end are cut. For blank text the search
    // gives npos, npos + 1 is 0, and the name becomes empty.
    std::string package = data->substr(0, 200);
    package.erase(std::min(package.find_last_not_of(" \t\r\n") + 1, package.size()));
    Runtime& runtime = Runtime::current();
    auto module = runtime.modules.find(package);
    if (module == runtime.modules.end()) {
        Console::println("movie " + name + " does not name a package of this program", LogType::ERROR);
        return failDamaged();
    }
    module->second(runtime.classes);
    onLoaded();
}

}
