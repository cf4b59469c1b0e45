#pragma once
#include "base/Value.h"

namespace dunmire {

/// The present quest of a quest machine, as the server sent it.
class QuestData : public Object {
public:
    /// Kinds of quests, rows of the table "quest_type".
    enum Type { SPINS = 1, SPINS_AT_MAXIMUM = 2, WIN_COINS = 3, COLLECT_SYMBOL = 6 };

    explicit QuestData(Value data) : _data(data.isObject() ? std::move(data) : Value::object()) {}

    int questType() const { return _data.get<int>("type"); }
    int index() const { return _data.get<int>("index"); } ///< position in the machine's chain of quests
    double current() const { return _data.get<double>("current"); }
    void setCurrent(double value) { _data.set("current", value); }
    /// Progress at which the quest is complete.
    double complete() const { return _data.get<double>("complete"); }
    int item() const { return _data.has("item") ? _data.get<int>("item") : 1; } ///< the symbol to collect
    double bet() const { return _data.get<double>("bet"); }
    /// Factor of the reward, which is bet * multiply; 0 until the quest is complete.
    int multiply() const { return _data.get<int>("multiply"); }

    Value _data; ///< replaced by a newer quest, possibly while a screen shows this one
};

}
