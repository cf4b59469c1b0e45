#pragma once
#include <vector>

namespace dunmire {

class Random;

/// The timing of wheels that come to rest where the server wants them: the seconds of each step, from the first
/// to the last. ScriptedGame::turn() plays them.
namespace WheelPlan {
using Steps = std::vector<double>;

/// Turns five times around and `further` sectors more: faster and faster at first, slowly at the end.
Steps toSector(int sectors, int further, Random& random);

/// The amusement park's wheel has eight boxes and turns by a third of a box at a time. It begins at step
/// `start`, where it has stopped the last time, and ends with `box` (from 0) below its middle.
constexpr int CARNIVAL_STEPS = 24;
Steps toBox(int box, int start, Random& random);

/// A light runs three times around a ring of eight, and `further` places more. It rests for the last step.
Steps toLight(int further, Random& random);

/// A light runs twice around a ring of twelve, and `further` places more; it slows down before it stops. If
/// `further` is 0, it runs around once more.
Steps toOutcome(int further, Random& random);
}

}
