#include "core/utils/redaction.h"

#include <algorithm>

namespace app {

bool isSecretKey(std::string_view key) {
  std::string name(key);
  std::ranges::transform(name, name.begin(),
                         [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; });
  return std::ranges::any_of(
      std::initializer_list{"password", "passcode", "secret", "token", "dialinpin"},
      [&](const char* part) { return name.contains(part); });
}

bool isSentSecretKey(std::string_view key) {
  return isSecretKey(key) || key == "ticket" || key == "code" || key == "codeVerifier";
}

Value redacted(const Value& value, bool (*isSecret)(std::string_view)) {
  if (const auto* list = value.as<ValueList>()) {
    ValueList copy;
    for (const Value& item : *list) copy.push_back(redacted(item, isSecret));
    return copy;
  }
  const auto* map = value.as<ValueMap>();
  if (!map) return value;
  ValueMap copy;
  for (const auto& [key, item] : *map)
    copy[key] = isSecret(key) ? Value(kRedacted) : redacted(item, isSecret);
  return copy;
}

}  // namespace app
