// What must never be readable in a log.
#pragma once

#include <string_view>

#include "toolkit/channel/value.h"

namespace app {

inline constexpr const char* kRedacted = "<redacted>";

/// Passwords, passcodes, PINs, tokens and secrets, by the names of their keys.
bool isSecretKey(std::string_view key);

/// A copy in which the value of every secret key is kRedacted, at any depth. `sent`: also what only
/// requests carry (tickets and codes that sign in).
Value redacted(const Value& value, bool sent = false);

}  // namespace app
