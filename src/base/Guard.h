#pragma once
#include "base/Log.h"

#include <exception>

namespace dunmire {

/// Calls something of which others must not suffer when it fails: what it throws becomes an Error line.
template <typename Function>
bool guarded(Function&& function) {
    try {
        function();
        return true;
    } catch (const std::exception& error) {
        logError(error.what());
        return false;
    }
}

}
