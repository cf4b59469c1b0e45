#pragma once
#include "RegisterClass.h"

#include <string>

namespace dunmire {

/// A theme's class lives in one file, without a header. The file ends with
///
///     template Ref<Object> makeTheme<HalloweenGame>(const Value&);
///
/// and the list in RegisterClass.cpp has a line for it. Bonus games get the machine's name, its payouts for the
/// bonus, and its index; effects are made without arguments.
template <typename T>
Ref<Object> makeTheme(const Value& arguments) {
    if constexpr (std::is_constructible_v<T, std::string, Value, int>)
        return make<T>(arguments[0].text(), arguments[1], arguments[2].integer());
    else
        return make<T>();
}

}
