// What must never be readable in a log.
#pragma once

#include <string>
#include <string_view>

#include "toolkit/channel/value.h"

namespace app {

inline constexpr const char* kRedacted = "<redacted>";

/// Passwords, passcodes, PINs, tokens and secrets, by the names of their keys.
bool isSecretKey(std::string_view key);

/// Also what is secret only on its way to the server: tickets and codes that sign in.
bool isSentSecretKey(std::string_view key);

/// A copy in which the value of every secret key is kRedacted, at any depth.
Value redacted(const Value& value, bool (*isSecret)(std::string_view key) = isSecretKey);

/// A text in which the values of such keys are masked, however they are written ("accessToken": "...",
/// chatToken=...), what follows "Bearer", and whatever looks like a token.
std::string redactSecrets(const std::string& text);

/// From now on everything that the program logs is masked like this, also messages from servers and libraries.
void keepSecretsOutOfTheLog();

}  // namespace app
