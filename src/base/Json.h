#pragma once
#include "base/Result.h"
#include "base/Value.h"

namespace dunmire {

/// Reads a JSON text; a byte-order mark is skipped. Keys that come twice keep the last value.
Result<Value> parseJson(std::string_view text);

/// Compact JSON. Whole numbers below 10^21 are written out in full; NaN, infinities and engine objects are
/// null.
std::string toJson(const Value& value);

}
