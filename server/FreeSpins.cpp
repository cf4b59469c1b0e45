#include "server/FreeSpins.h"

namespace dunmire::server {

Value FreeSpins::list(const char* name) {
    if (!_state[name].isList()) _state.set(name, Value::list());
    return _state[name];
}

void FreeSpins::grant(Value block) {
    if (block.get<int>("count") <= 0) return;
    const bool scatter = block.get<bool>("scatter");
    Value spins = list("spins");
    // scatter spins take the place of what was on, others come after it
    if (scatter) spins.clear();
    spins.push(std::move(block));
    _state.set("scatterMode", scatter);
}

void FreeSpins::played(int won) {
    Value spins = list("spins"), first = spins[0];
    const int count = first.get<int>("count") - 1 + won;
    if (count <= 0) return spins.removeAt(0);
    first.set("count", count);
    first.set("played", first.get<int>("played") + 1);
}

void FreeSpins::hold() {
    Value held = Value::list();
    for (const char* name : {"spins", "held"})
        for (const Value& block : list(name).items())
            if (!block.get<bool>("reward")) held.push(block);
    _state.set("spins", Value::list());
    _state.set("held", held);
}

void FreeSpins::resume() {
    Value held = list("held"), block = held[0];
    held.removeAt(0);
    block.set("before", block.get<int>("before") + block.get<int>("played"));
    block.remove("played");
    grant(block);
}

}
