/*
 * Declares a component that turns without end; a new direction or time counts from the next
 * quarter turn, because turn() reads both only when it begins one.
 */
#pragma once
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// Turns for ever.
class RotationAction : public BaseAction {
public:
    bool isTurn() const { return _isTurn; } ///< counter-clockwise
    void setIsTurn(bool value) { _isTurn = value; }
    double time() const { return _time; } ///< seconds for a quarter turn
    void setTime(double seconds) { _time = seconds; }

    void start() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void turn();
    double _time = 1;
    bool _isTurn = false;
};

}
