#include "server/FreeSpins.h"

namespace dunmire::server {

Value FreeSpins::list(Value state, const char* name) {
    if (!state[name].isList()) state.set(name, Value::list());
    return state[name];
}

void FreeSpins::played(int won) {
    Value present = block();
    present.set("played", present.get<int>("played") + 1);
    FreeSpinSession::played(won);
}

void FreeSpins::hold() {
    Value spins = list(_state, "spins"), held = Value::list();
    for (const Value& blocks : {spins, list(_state, "held")})
        for (const Value& block : blocks.items())
            if (!block.get<bool>("reward")) held.push(block);
    spins.clear();
    _state.set("held", held);
}

Value FreeSpins::resume() {
    Value held = list(_state, "held"), block = held[0];
    held.removeAt(0);
    block.set("before", block.get<int>("before") + block.get<int>("played"));
    block.remove("played");
    grant(block);
    return block;
}

}
