#pragma once
#include "base/Value.h"

#include <string>

namespace dunmire {

class Sprite;

/// What the pages of a paytable are, and what is written on them.
namespace Paytable {

/// Types of pages whose texts are filled in; pages of other types are shown as they are.
constexpr int PAYOUTS = 1, JACKPOT = 3;

/// Pages for a machine whose data describes none. They have no layout.
Value usualPages(int lines, int fullLineCount);

/// The text of a field named "symbolText_a_b", entry b of the payouts of symbol a, or "symbolText_id", a string
/// of the game. None for every other name.
Value symbolText(const std::string& name, const Value& payouts);

/// Fills in the layout of a page.
void fill(Sprite& page, int type, const Value& payouts);

}

}
