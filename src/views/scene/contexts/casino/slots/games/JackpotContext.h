#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// The jackpot that grows on an online machine.
class JackpotContext : public Context {
public:
    /// In coins; the id is the collection item that goes with it.
    void setJackpot(double value, int id) {
        _value = value;
        _id = id;
    }
    double jackpot() const { return _value; }
    int jackpot_id() const { return _id; }

private:
    double _value = 0;
    int _id = -1;
};

}
