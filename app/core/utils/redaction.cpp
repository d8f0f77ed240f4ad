/*
 * Masks secrets in structured values by the names of their keys, and in free text by patterns. The
 * log writer installed at the end sends the message of each entry through the text patterns before
 * GLib's default writer gets it.
 */
#include "core/utils/redaction.h"

#include <algorithm>
#include <vector>

#include "core/utils/pattern.h"

namespace app {

bool isSecretKey(std::string_view key) {
  std::string name(key);
  std::ranges::transform(name, name.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; });
  // A part may stand anywhere in the name: "chatToken" and "tokenCount" both count as secret.
  return std::ranges::any_of(std::initializer_list{"password", "passcode", "secret", "token", "dialinpin"},
                             [&](const char* part) { return name.contains(part); });
}

bool isSentSecretKey(std::string_view key) {
  // These must match whole and in the same case: "code" is secret, "codec" is not.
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
  // A secret key hides all that is under it, also a whole list or map.
  for (const auto& [key, item] : *map) copy[key] = isSecret(key) ? Value(kRedacted) : redacted(item, isSecret);
  return copy;
}

std::string redactSecrets(const std::string& text) {
  // These are never destroyed: something is logged until the very end of the program.
  // A key, perhaps quoted, and its value: a quoted text, or all up to the next separator.
  static const Pattern& pair = *new Pattern(
      R"(([\w-]*(?:api[\s_-]?key|token|secret|password|passcode)[\w-]*"?)\s*[:=]\s*("(?:[^"\\]|\\.)*"|[^\s,;&}]+))",
      Pattern::Case::ignored);
  // The next word needs a digit, dot, underscore or hyphen, so "bearer of news" stays as it is.
  static const Pattern& bearer = *new Pattern(R"(\b(bearer)\s+(?=[^\s,;]*[\d._-])[^\s,;]+)", Pattern::Case::ignored);
  static const Pattern& token = *new Pattern(R"(\beyJ[\w-]+\.[\w.-]+)");  // what every JSON Web Token begins with
  // Bearer goes before the pairs: in "token: Bearer abc1" the pair pattern alone would take
  // "Bearer" for the value and leave "abc1" readable.
  return pair.replace(bearer.replace(token.replace(text, "***"), "\\1 ***"), "\\1: ***");
}

void keepSecretsOutOfTheLog() {
  const auto write = [](GLogLevelFlags level, const GLogField* given, gsize count, gpointer) {
    std::vector<GLogField> fields(given, given + count);
    const auto find = [&](const char* key) {
      return std::ranges::find_if(fields, [=](const GLogField& field) { return g_str_equal(field.key, key); });
    };
    const auto domain = find("GLIB_DOMAIN");
    // Asked first, so that entries nobody will see are not searched.
    if (g_log_writer_default_would_drop(level,
                                        domain == fields.end() ? nullptr : static_cast<const char*>(domain->value)))
      return G_LOG_WRITER_HANDLED;
    const auto message = find("MESSAGE");
    std::string text;
    if (message != fields.end()) {
      const auto* said = static_cast<const char*>(message->value);
      text = redactSecrets(message->length < 0 ? said : std::string(said, message->length));
      // The field only borrows the text, which must live until the default writer has returned.
      message->value = text.c_str();
      message->length = -1;
    }
    return g_log_writer_default(level, fields.data(), count, nullptr);
  };
  // GLib accepts a writer only once in a program, so this must not run twice.
  g_log_set_writer_func(write, nullptr, nullptr);
}

}  // namespace app
