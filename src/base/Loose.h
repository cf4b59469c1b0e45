#pragma once
#include "base/Value.h"

#include <optional>

namespace dunmire {

// Lenient conversions for data files, layouts and start parameters. Value's own functions are strict.

/// False for an empty text, 0, NaN, false and none. The texts "false" and "0" are true, as is every list,
/// object or handle.
bool truthy(const Value& value);

/// Reads numbers and texts: decimal, or hexadecimal with "0x", with blanks around it. Empty text, none and
/// false are 0, true is 1, everything else is NaN.
double toNumber(const Value& value);

/// Cuts the fraction off and wraps to 32 bits, as an "int" column does; 0 for NaN and infinities.
int32_t toInt32(const Value& value);
uint32_t toUint32(const Value& value);

/// Text for display: numbers in their shortest form, lists joined by ",", none as "null".
std::string toText(const Value& value);

/// The shortest text that parses to the same number; whole numbers below 10^21 have no exponent.
std::string numberText(double number);

/// The number if the whole text is one in toNumber's format, otherwise none.
std::optional<double> parseNumber(std::string_view text);

}
