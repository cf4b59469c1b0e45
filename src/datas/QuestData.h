#pragma once
#include "base/Value.h"

namespace dunmire {

/// The quest of a quest machine, as the server tells it.
class QuestData : public Object {
public:
    explicit QuestData(Value data) : _data(data.isObject() ? std::move(data) : Value::object()) {}

    int questType() const { return _data.get<int>("type"); } ///< a row of "quest_type"; 6 collects a symbol
    int index() const { return _data.get<int>("index"); }    ///< its place in the machine's chain
    double current() const { return _data.get<double>("current"); }
    void setCurrent(double value) { _data.set("current", value); }
    double complete() const { return _data.get<double>("complete"); }           ///< the goal
    int item() const { return _data.has("item") ? _data.get<int>("item") : 1; } ///< the symbol to collect
    double bet() const { return _data.get<double>("bet"); }
    int multiply() const {
        return _data.get<int>("multiply");
    } ///< above 0 once it is done; pays bet * multiply

    Value _data; ///< a newer one can take its place while somebody shows the quest
};

}
