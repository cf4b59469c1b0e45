#include "InvokeParameterProcess.h"

#include "Qel.h"

namespace dunmire {

void InvokeParameterProcess::setParameterPayload(const Value& payload) {
    for (const auto& [key, value] : payload.entries()) Qel::parameters().set(key, value);
}

}
