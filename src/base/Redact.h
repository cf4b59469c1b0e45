#pragma once
#include "base/Value.h"

namespace dunmire {

// Session tokens, access tokens and passwords must never reach the log. Pass packets, records and console input
// through one of these functions before logging them.

/// A deep copy without passwords, tokens and gift tokens. Records of commands (with a "cid") also lose the "id"
/// of a login and gift tokens in "data".
Value redact(const Value& value);

/// For addresses and for text that may not be valid JSON: replaces the values of secret fields by ***.
std::string redactText(std::string_view text);

}
