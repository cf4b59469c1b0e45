#pragma once
#include "base/Value.h"

#include <optional>

namespace dunmire {

// The loose rules by which data files, layouts and start parameters are read. Strict reading is Value's own.

/// Any non-empty text (also "false" and "0"), any number but 0 and NaN, true, and every list, object or handle.
bool truthy(const Value& value);

/// A number, also from text: decimal, "0x..." in hexadecimal, blanks around it; empty text, none and false
/// are 0, true is 1, everything else NaN.
double toNumber(const Value& value);

/// Cut toward zero and wrapped to 32 bits, as an "int" column does; 0 for NaN and infinities.
int32_t toInt32(const Value& value);
uint32_t toUint32(const Value& value);

/// Text as it would be printed: numbers in their shortest form, lists joined by ",", none as "null".
std::string toText(const Value& value);

/// The shortest text that reads back as the same number; whole numbers below 10^21 without exponent.
std::string numberText(double number);

/// Whether a whole text is a number as toNumber reads it.
std::optional<double> parseNumber(std::string_view text);

}
