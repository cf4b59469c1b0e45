/*
 * Runs one move() script per start() in the scope _motion, after BaseAction has made the picture
 * that the script may need, and ends it before BaseAction stops or closes.
 */
#include "views/scene/display/actions/LoopAction.h"

#include "Qel.h"
#include "base/Random.h"
#include "scene/Engine.h"

namespace dunmire {

LoopAction::LoopAction() : _motion(Engine::current().scheduler()) {}

void LoopAction::start() {
    BaseAction::start();
    _motion.run(move());
}

void LoopAction::stop() {
    _motion.end();
    BaseAction::stop();
}

void LoopAction::close() {
    _motion.end();
    BaseAction::close();
}

double LoopAction::around(double min, double range) { return min + Qel::random().next() * range; }

}
