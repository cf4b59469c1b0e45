#pragma once
#include "base/Log.h"

#include <exception>

namespace dunmire {

/// Calls a function and logs its exception as an error, so that the caller's loop goes on. False if it threw.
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
