#pragma once
#include "base/Value.h"

namespace dunmire {

class ClassRegistry;

/// The list of all machine screens, bonus games and theme effects that a row of the slot lists can name.
struct RegisterClass {
    RegisterClass() = delete;
    static void registerAll(ClassRegistry& classes);
};

/// Creates a theme's class, which is declared in its own .cpp file only; see online/games/Theme.h.
template <typename T>
Ref<Object> makeTheme(const Value& arguments);

}
