#pragma once
#include "base/Value.h"

#include <functional>
#include <string_view>
#include <vector>

namespace dunmire {

class Scope;
class Sprite;

/// Connects the widgets of a room with its buttons and with the application's bus, until their scope ends.
namespace BarWires {

void whenBusSays(Scope& scope, std::string_view event, std::function<void(const Value&)> call);
/// Does nothing if the layout `in` has no such button.
void whenPressed(Scope& scope, const Sprite& in, std::string_view button, std::function<void()> call);
/// Disables the buttons from the beginning of a spin until the round is over.
void restDuringSpins(Scope& scope, const Sprite& in, const std::vector<const char*>& buttons);

}

}
