#pragma once
#include "base/Value.h"

namespace dunmire {

// Session tokens, access tokens and passwords never reach a log line. Whoever logs packets, records or what a
// developer typed passes it through one of these.

/// A copy without passwords, tokens and gift tokens, however deep they lie. Of a login by way of a social
/// network or of Google, "id" is left out too: it is the access token.
Value redact(const Value& value);

/// For text that is not, or not yet, JSON: puts *** in place of the values after these names.
std::string redactText(std::string_view text);

}
