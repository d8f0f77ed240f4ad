/*
 * Sends calls to the service with the session's credentials and hands back JSON values, raw data
 * or files. The public methods only build a request; `send` adds the headers, gets a token and
 * repeats a refused call at most once with a newer one. Where a token is used, the session's
 * number is compared before and after the waiting, so that a reply to an earlier session comes
 * back as a failure.
 */
#include "core/network/api_client.h"

#include <glib.h>

#include <algorithm>

#include "l10n/texts.h"

namespace app {
namespace {

/// Calls that guests may make, and those that bring a session: they are sent without a token. A refusal there doesn't
/// end anybody's session.
constexpr const char* kForGuests[] = {
    "/auth/login",           "/auth/register",      "/auth/forgot-password",
    "/auth/reset-password",  "/auth/verify-email",  "/auth/resend-verification",
    "/auth/invitation-info", "/auth/accept-invite", "/auth/refresh",
    "/auth/google/",         "/sso/consume",        "/meetings/join/",
    "/meetings/links/",      "/meetings/public/",   "/public/config",
};

// Works on a copy, so that a second attempt carries the new token alone and not the refused one as
// well.
HttpRequest withToken(HttpRequest request, const std::string& token) {
  if (!token.empty()) request.headers.emplace_back("Authorization", "Bearer " + token);
  return request;
}

}  // namespace

ApiClient::ApiClient(std::shared_ptr<HttpClient> http, std::shared_ptr<Session> session)
    : http_(std::move(http)), session_(std::move(session)) {}

Task<Result<HttpReply>> ApiClient::send(HttpRequest request, Options options) {
  // ApiPath gives an empty path for an id that can't stand in one. Nothing is sent then.
  if (request.path.empty()) co_return std::unexpected(ApiException{.status = 404});
  request.query = std::move(options.query);
  request.transfer = std::move(options.transfer);
  if (!options.chatToken.empty()) request.headers.emplace_back("X-Chat-Token", options.chatToken);

  // Taken before the first wait, so that a change of session during any later one is noticed.
  const int session = session_->number();
  const bool open = std::ranges::any_of(kForGuests, [&](const char* part) { return request.path.contains(part); });
  std::string token;
  if (!open) {
    const auto valid = co_await session_->accessToken();
    if (!valid) co_return std::unexpected(valid.error());
    token = *valid;
    // A guest in a meeting has a chat token only, which is enough.
    if (token.empty() && options.chatToken.empty()) {
      g_warning("Sending %s %s with NO credentials: no access or refresh token in storage", request.method,
                request.path.c_str());
    }
  }
  for (bool again = false;; again = true) {
    auto reply = co_await http_->send(withToken(request, token));
    // Even a success is dropped here, as it belongs to somebody who is no longer signed in.
    if (!token.empty() && session != session_->number()) co_return std::unexpected(sessionOver());
    if (reply || reply.error().status != 401) co_return reply;
    // While a user is signed in, the refusal of a guest call is not reported to the session.
    if (open && session_->hasUser()) co_return reply;
    const bool hasGoneOut = request.transfer && request.transfer->sent.state() > 0;  // a film isn't sent twice
    // `heed` stands first, so that the session hears of this 401 even if another condition already
    // rules out a second attempt.
    if (session_->heed(reply.error()) || open || again || hasGoneOut) co_return reply;
    token = co_await session_->newerToken(token);
    // Without a newer token the caller gets the first refusal.
    if (token.empty()) co_return reply;
  }
}

// A body that isn't JSON is no failure: `json` returns it as a string.
Task<Result<Value>> ApiClient::sendForJson(HttpRequest request, Options options) {
  auto reply = co_await send(std::move(request), std::move(options));
  if (!reply) co_return std::unexpected(std::move(reply.error()));
  if (reply->data.size() < 200'000) co_return reply->json();
  // The lambda takes the data with it, so the parsing doesn't depend on `reply`.
  co_return co_await inBackground([large = std::move(*reply)] { return large.json(); });
}

Task<Result<Value>> ApiClient::get(ApiPath path, Options options) {
  return sendForJson({.path = path.text()}, std::move(options));
}

Task<Result<Value>> ApiClient::post(ApiPath path, Value body, Options options) {
  return sendForJson({.method = "POST", .path = path.text(), .body = std::move(body)}, std::move(options));
}

Task<Result<Value>> ApiClient::put(ApiPath path, Value body, Options options) {
  return sendForJson({.method = "PUT", .path = path.text(), .body = std::move(body)}, std::move(options));
}

Task<Result<Value>> ApiClient::remove(ApiPath path, Value body, Options options) {
  return sendForJson({.method = "DELETE", .path = path.text(), .body = std::move(body)}, std::move(options));
}

Task<Result<Value>> ApiClient::upload(ApiPath path, std::vector<HttpPart> parts, Options options) {
  return sendForJson({.method = "POST", .path = path.text(), .parts = std::move(parts)}, std::move(options));
}

Task<Result<std::string>> ApiClient::download(ApiPath path, Options options) {
  auto reply = co_await send({.path = path.text()}, std::move(options));
  if (!reply) co_return std::unexpected(std::move(reply.error()));
  co_return std::move(reply->data);
}

Task<Result<>> ApiClient::downloadTo(std::string file, ApiPath path, Options options) {
  // On success the data is in the file, so the reply itself can be dropped.
  co_return done(co_await send({.path = path.text(), .saveTo = std::move(file)}, std::move(options)));
}

}  // namespace app
