#include "RegisterClass.h"

#include "base/Class.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

namespace {

constexpr std::string_view SLOTS = "views.scene.contexts.casino.slots.";

/// A machine's screen, and a theme effect: made without arguments.
template <typename T>
void plain(ClassRegistry& classes, std::string_view name) {
    classes.add<T>(fmt::format("{}{}", SLOTS, name));
}

/// A bonus game: made with the machine's name, its payouts for the bonus, and its index.
template <typename T>
void bonus(ClassRegistry& classes, std::string_view name) {
    classes.add(fmt::format("{}{}", SLOTS, name), [](const Value& arguments) -> Ref<Object> {
        return make<T>(arguments[0].text(), arguments[1], arguments[2].integer());
    });
}

}

void RegisterClass::registerAll(ClassRegistry& classes) {
    plain<SlotGame>(classes, "games.SlotGame");
    // a line for each theme, as: bonus<TutGame>(classes, "online.games.tut.TutGame");
}

}
