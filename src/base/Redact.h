#pragma once
#include "base/Value.h"

namespace dunmire {

// Session tokens, access tokens and passwords never reach a log line. Whoever logs packets, records or what a
// developer typed passes it through one of these.

/// A copy without passwords, tokens and gift tokens, however deep they lie. Records of commands, which have a
/// "cid", lose besides what signs a player in ("id" of a login) and the data that is a gift token itself.
Value redact(const Value& value);

/// For addresses, and for text that is not, or not yet, JSON: puts *** in place of the values after these
/// names.
std::string redactText(std::string_view text);

}
