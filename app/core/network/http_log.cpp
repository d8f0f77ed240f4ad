/*
 * Turns a request and its outcome into GLib log messages: debug level for requests and replies, a
 * warning for failures. The three functions at the end share the helpers above them, which make
 * text of the address, query, headers and body. Values whose names mark them as secret are
 * replaced while a text is put together, and long parts are cut only after that.
 */
#include "core/network/http_log.h"

#include <fmt/format.h>
#include <glib.h>

#include <algorithm>

#include "core/utils/json.h"
#include "core/utils/redaction.h"

namespace app {
namespace {

/// The first 2000 characters of one part of an entry.
std::string cut(const std::string& text) {
  // Counts characters, not bytes, so that the cut cannot split a UTF-8 sequence. A text of 2500
  // characters gives its first 2000 and then "...<truncated 500 chars>".
  constexpr glong kLimit = 2000;
  const glong length = g_utf8_strlen(text.c_str(), -1);
  if (length <= kLimit) return text;
  const std::string_view shown(text.c_str(), g_utf8_offset_to_pointer(text.c_str(), kLimit) - text.c_str());
  return fmt::format("{}...<truncated {} chars>", shown, length - kLimit);
}

std::string listed(const HttpRequest::Pairs& pairs, bool (*isSecret)(const std::string& name)) {
  std::string text;
  for (const auto& [name, value] : pairs) {
    text += (text.empty() ? "" : ", ") + name + ": " + (isSecret(name) ? kRedacted : value);
  }
  return cut("{" + text + "}");
}

std::string headers(const HttpRequest::Pairs& pairs) {
  return listed(pairs, [](const std::string& name) {
    // Compares whole names without regard to case, as HTTP does. A new header that carries a
    // credential has to be added to this list.
    return std::ranges::any_of(
        std::initializer_list{"authorization", "cookie", "set-cookie", "x-api-key", "x-auth-token", "x-chat-token"},
        [&](const char* secret) { return g_ascii_strcasecmp(secret, name.c_str()) == 0; });
  });
}

std::string query(const HttpRequest& request) {
  return listed(request.query, [](auto& key) { return isSentSecretKey(key); });
}

std::string body(const HttpRequest& request) {
  // A form shows only the names of its parts and files, so no file is read for the log.
  if (request.parts.empty()) return cut(toJsonText(redacted(request.body, isSentSecretKey)));
  std::string text = "form:";
  for (const auto& part : request.parts) text += fmt::format(" {} ({})", part.name, part.fileName);
  return text;
}

std::string body(const HttpReply& reply) {
  // Binary data shows as its size, because the GLib calls in cut() need valid UTF-8.
  if (!g_utf8_validate(reply.data.data(), reply.data.size(), nullptr))
    return fmt::format("{} bytes", reply.data.size());
  const Value json = reply.json();
  const auto* text = json.as<std::string>();
  return cut(text ? *text : toJsonText(redacted(json)));
}

std::string address(const HttpRequest& request, const std::string& baseUrl) {
  std::string address = baseUrl + request.path;
  // The first pair follows a '?', later ones a '&': page=2 and size=10 give "?page=2&size=10".
  char before = '?';
  for (const auto& [key, value] : request.query) {
    address += std::exchange(before, '&') + key + "=" + (isSentSecretKey(key) ? kRedacted : value);
  }
  return address;
}

}  // namespace

void logRequest(const HttpRequest& request, const std::string& baseUrl) {
  g_debug("➡️ REQUEST[%s]\nEndpoint: %s\nURL: %s\nQuery: %s\nHeaders: %s\nBody: %s", request.method,
          request.path.c_str(), address(request, baseUrl).c_str(), query(request).c_str(),
          headers(request.headers).c_str(), body(request).c_str());
}

void logReply(const HttpRequest& request, const std::string& baseUrl, const HttpReply& reply) {
  g_debug("⬅️ RESPONSE[%d]\nEndpoint: %s\nURL: %s\nHeaders: %s\nData: %s", reply.status, request.path.c_str(),
          address(request, baseUrl).c_str(), headers(reply.headers).c_str(), body(reply).c_str());
}

void logFailure(const HttpRequest& request, const std::string& baseUrl, const HttpReply* reply,
                const std::string& message) {
  // The temporary strings live until the whole call ends, so the pointers from c_str() stay valid.
  g_warning(
      "❌ ERROR[%s]\nEndpoint: %s\nURL: %s\nQuery: %s\nRequest Headers: %s\nRequest Body: %s\n"
      "Response Headers: %s\nMessage: %s\nData: %s",
      reply ? std::to_string(reply->status).c_str() : "NO_STATUS", request.path.c_str(),
      address(request, baseUrl).c_str(), query(request).c_str(), headers(request.headers).c_str(),
      body(request).c_str(), reply ? headers(reply->headers).c_str() : "null", message.c_str(),
      reply ? body(*reply).c_str() : "null");
}

}  // namespace app
