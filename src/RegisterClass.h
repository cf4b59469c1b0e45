#pragma once

namespace dunmire {

class ClassRegistry;

/// The list of all machine screens, bonus games and theme effects that a row of the slot lists can name.
struct RegisterClass {
    RegisterClass() = delete;
    static void registerAll(ClassRegistry& classes);
};

}
