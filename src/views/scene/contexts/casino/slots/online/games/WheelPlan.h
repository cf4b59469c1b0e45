#pragma once
#include <vector>

namespace dunmire {

class Random;

/// How wheels turn until they rest where the server wants them: the seconds of each step, from the first to the
/// last. The wheels only show it (ScriptedGame::turn).
namespace WheelPlan {
using Steps = std::vector<double>;

/// Five times around and so many sectors further: faster and faster, and at last slow and slower.
Steps toSector(int sectors, int further, Random& random);

/// The carnival's wheel has eight boxes and goes a third of a box at a time. It begins where it has stopped the
/// last time, and ends with the box, from 0, below its middle.
constexpr int CARNIVAL_STEPS = 24;
Steps toBox(int box, int start, Random& random);

/// A light that runs three times around a ring of eight and so many places further. It rests for the last step.
Steps toLight(int further, Random& random);

/// A light that runs twice around a ring of twelve, and slows down before the one on which it stops. From the
/// light where it stands to that one it takes another turn.
Steps toOutcome(int further, Random& random);
}

}
