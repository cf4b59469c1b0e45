#pragma once
#include "base/Value.h"

#include <functional>
#include <string_view>
#include <vector>

namespace dunmire {

class Scope;
class Sprite;

/// How the widgets of a room hang together with its buttons and with the application's bus, until their scope
/// ends.
namespace BarWires {

void whenBusSays(Scope& scope, std::string_view event, std::function<void(const Value&)> call);
/// The button of that name in the container; a layout may lack it.
void whenPressed(Scope& scope, const Sprite& in, std::string_view button, std::function<void()> call);
/// Buttons that rest from the beginning of a spin until all that follows from it is over.
void restDuringSpins(Scope& scope, const Sprite& in, const std::vector<const char*>& buttons);

}

}
