#pragma once
#include "base/Result.h"
#include "base/Value.h"

namespace dunmire {

/// Parses JSON. A byte-order mark is skipped; of duplicate keys the last one counts.
Result<Value> parseJson(std::string_view text);

/// Compact JSON. Whole numbers below 10^21 have no exponent; NaN, infinities and handles become null.
std::string toJson(const Value& value);

}
