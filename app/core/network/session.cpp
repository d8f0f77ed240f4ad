/*
 * Keeps the tokens and user data of whoever is signed in and renews the access token over HTTP.
 * The copy in memory is the one in use: load() fills it from the secret store, and later changes
 * are made there first and then written out by store(). Replacing the session raises number_; a
 * coroutine that must not act on a newer session notes the number before it waits and compares it
 * afterwards. Concurrent renewals share one request through refreshing_.
 */
#include "core/network/session.h"

#include <glib.h>

#include <algorithm>

#include "core/utils/json.h"
#include "core/utils/server_time.h"
#include "l10n/in_english.h"
#include "l10n/texts.h"
#include "toolkit/async/keep_running.h"

namespace app {
namespace {

using namespace std::chrono_literals;

/// By the server's clock. Anything that isn't a proper token counts as expired.
bool hasExpired(const std::string& token, std::chrono::seconds leeway) {
  const Value claims = claimsOf(token);
  const auto* expiry = claims.get<std::int64_t>("exp");
  // The leeway makes a token expire early: with "exp" at 1000 and the server at 975, it has
  // expired for 30 s of leeway but not for 0 s.
  return !expiry ||
         std::chrono::floor<std::chrono::seconds>(serverNow() + leeway).time_since_epoch().count() >= *expiry;
}

/// Where the parts of a session are stored. The refresh token comes first: a crash must not lose
/// it.
const std::vector<std::pair<std::string, std::string Session::Content::*>> kEntries = {
    {"refresh_token", &Session::Content::refreshToken},
    {"access_token", &Session::Content::accessToken},
    {"user_data", &Session::Content::user}};

}  // namespace

ApiException sessionOver() { return {.message = "Request was cancelled", .code = "session_over"}; }

Session::Session(std::shared_ptr<HttpClient> http, std::shared_ptr<SecretStore> secrets)
    : http_(std::move(http)), secrets_(std::move(secrets)) {}

Task<void> Session::load() {
  if (content_) co_return;
  Content stored;
  try {
    for (const auto& [key, entry] : kEntries) stored.*entry = (co_await secrets_->read(key)).value_or("");
  } catch (const std::exception& failure) {
    g_warning("The session cannot be read: %s", failure.what());
  }
  // With half a session nobody is signed in, and nobody may speak for that user.
  if (stored.accessToken.empty() || stored.user.empty()) stored = {};
  // A session may have begun during the reads; what was stored before must not overwrite it.
  if (!content_) content_ = std::move(stored);
}

/// Queues all writes before the first wait, so that nothing comes between them.
Task<bool> Session::store() {
  std::vector<Future<void>> writes;
  for (const auto& [key, entry] : kEntries) {
    const std::string& value = (*content_).*entry;
    // An empty value removes its key, so storing an empty session clears the store.
    writes.push_back(start(value.empty() ? secrets_->remove(key) : secrets_->write(key, value)));
  }
  try {
    for (const auto& write : writes) co_await write;
    co_return true;
  } catch (const std::exception& failure) {
    g_warning("The session is not stored: %s", failure.what());
    co_return false;
  }
}

void Session::replace(Content content) {
  ++number_;
  // A renewal still under way belongs to the old session; the new one must not join it.
  refreshing_.reset();
  content_ = std::move(content);
}

Task<Result<>> Session::begin(Content content) {
  replace(std::move(content));
  const int number = number_;
  secrets_->askAgain();
  const bool stored = co_await store();
  // Another session has taken over during the wait. Calling end() here would wipe that one.
  if (number != number_) co_return std::unexpected(sessionOver());
  if (stored && !content_->accessToken.empty()) co_return {};
  co_await end();
  co_return std::unexpected(
      ApiException{.message = inEnglish("Login succeeded but session could not be saved on this device.")});
}

void Session::renew(Content content) {
  replace(std::move(content));
  std::ignore = start(store());
}

Task<Result<>> Session::end() {
  replace({});
  // The session is already gone from memory here. The second try reads content_ anew, so it stores
  // a session that has begun meanwhile instead of removing it.
  if (co_await store() || co_await store()) co_return {};
  co_return std::unexpected(ApiException{.message = texts.failure_unexpected});
}

Task<std::string> Session::user() {
  co_await load();
  co_return content_->user;
}

void Session::setUser(std::string user) {
  if (!hasUser()) return;
  content_->user = std::move(user);
  // number_ stays the same, so calls that are waiting for this session go on.
  std::ignore = start(store());
}

Task<Result<std::string>> Session::accessToken() {
  const int number = number_;
  co_await load();
  if (hasUser() && hasExpired(content_->accessToken, 0s)) {
    if (const auto renewed = co_await refresh(); !renewed) co_return std::unexpected(renewed.error());
  }
  if (number != number_) co_return std::unexpected(sessionOver());
  co_return content_->accessToken;
}

Task<Result<>> Session::refresh() {
  if (refreshing_) co_return co_await *refreshing_;
  const Completer<Result<>> everybody;
  // Set before the work is spawned, since refreshFor() clears it at its end. Three callers at once
  // thus cause one request and get the same result.
  refreshing_ = everybody.future();
  spawn(refreshFor(everybody));
  co_return co_await everybody.future();
}

/// The server takes each refresh token once: a new one that gets lost would sign the user out.
Task<void> Session::refreshFor(Completer<Result<>> everybody) {
  const auto self = shared_from_this();
  const KeepRunning untilStored;
  const int number = number_;
  const auto result = co_await refreshOnce();
  // After a change of session, refreshing_ may hold the renewal of the new one. It is cleared
  // before the callers are answered, so that one who asks again starts afresh.
  if (number == number_) refreshing_.reset();
  everybody.complete(result);
}

Task<Result<>> Session::refreshOnce() {
  const int number = number_;
  co_await load();
  if (content_->refreshToken.empty()) {
    expire();
    co_return std::unexpected(
        ApiException{.message = inEnglish("No refresh token available", texts.failure_notAuthorized)});
  }
  const auto reply = co_await http_->send(
      {.method = "POST", .path = "/auth/refresh", .body = ValueMap{{"refreshToken", content_->refreshToken}}});
  if (number != number_) co_return std::unexpected(sessionOver());
  if (!reply) {
    // Only a refusal by the server ends the session; after a lost connection or a status 500 it
    // stays as it is. heed() goes first, as it can tell the user a more exact reason.
    const bool refused = reply.error().status == 401 || reply.error().status == 403;
    if (refused && !heed(reply.error())) expire();
    co_return std::unexpected(reply.error());
  }
  const Value json = reply->json();
  const Value* data = json.at("data");
  const auto* access = data ? data->get<std::string>("accessToken") : nullptr;
  const auto* refresh = data ? data->get<std::string>("refreshToken") : nullptr;
  if (!access) co_return std::unexpected(ApiException{.message = texts.failure_unexpected});
  // Changed in place without raising number_, so that waiting calls can go on with the new token.
  // A reply without a refresh token keeps the old one.
  content_->accessToken = *access;
  if (refresh) content_->refreshToken = *refresh;
  std::ignore = start(store());  // if that fails, the session goes on from memory
  co_return {};
}

Task<std::string> Session::newerToken(std::string refusedToken) {
  const int number = number_;
  // If the refused token still looks valid, the clock is set from the server's reply before it is
  // judged again. With an expiry at 12:00, our clock at 11:50 and the server's at 12:05, the token
  // turns out to have expired and is renewed below.
  if (hasUser() && content_->accessToken == refusedToken && !hasExpired(refusedToken, 30s)) {
    // Our clock may have missed some time, as in a virtual machine that was paused.
    const auto config = co_await http_->send({.path = "/public/config", .headers = {{"Cache-Control", "no-cache"}}});
    if (config) setServerClock(config->json());
  }
  if (!hasUser() || number != number_) co_return "";
  // If the token differs by now, it has been renewed already and is returned without another
  // request. If it is the same and has not expired, renewing is not tried, and the empty text says
  // that there is no newer one.
  if (content_->accessToken == refusedToken) {
    if (!hasExpired(refusedToken, 30s)) co_return "";
    if (!co_await refresh() || number != number_) co_return "";
  }
  co_return content_->accessToken;
}

void Session::expire() {
  std::ignore = start(end());
  sessionExpiredProvider()->set(true);
}

bool Session::heed(const ApiException& refusal) {
  SessionEndedReason reason;
  if (refusal.status != 401) return false;
  // While this is set, a revoked session or disabled account counts as dealt with, and nothing is
  // ended or announced here. An unusable token ends the session regardless.
  const bool isExpected = ownSessionEndsProvider()->state();
  if (refusal.code == "SESSION_REVOKED") {
    if (isExpected) return true;
    reason = SessionEndedReason::passwordChanged;
  } else if (refusal.code == "TOKEN_UNUSABLE") {
    reason = SessionEndedReason::tokenUnusable;
  } else if (refusal.code == "ACCOUNT_DISABLED") {
    if (isExpected) return true;
    reason = SessionEndedReason::accountDisabled;
  } else {
    return false;
  }
  std::ignore = start(end());
  // The reason is set before the flag, so that whoever reacts to the flag finds it.
  sessionEndedReasonProvider()->set(reason);
  sessionRevokedProvider()->set(true);
  return true;
}

}  // namespace app
