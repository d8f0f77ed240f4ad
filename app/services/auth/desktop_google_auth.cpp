/*
 * Runs the browser side of a sign-in with Google. authorize() opens a local port, sends the
 * browser to the sign-in page with a random state and a hashed verifier, then waits until the
 * attempt is answered, cancelled or timed out. The attempt owns the server and is shared by the
 * waiting coroutine and its timer, while the service itself holds only a weak reference for
 * cancel(). The result carries the verifier and the redirect address along with the code, because
 * the exchange needs all three.
 */
#include "services/auth/desktop_google_auth.h"

#include <libsoup/soup.h>
#include <sys/random.h>

#include <algorithm>

#include "config/brand_config.h"
#include "config/env_config.h"
#include "core/utils/hand_over.h"
#include "core/utils/uri.h"
#include "l10n/in_english.h"
#include "l10n/texts.h"

namespace app {

namespace {

/// Characters that need no encoding in an address.
std::string randomToken(std::size_t length) {
  constexpr std::string_view kCharacters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
  // With 66 characters this is 256 / 66 * 66 = 198. Byte 197 gives index 65, the last character;
  // bytes from 198 up are drawn again, as is a byte that getrandom failed to deliver.
  constexpr int kFair = 256 / kCharacters.size() * kCharacters.size();  // the rest would favour the first ones
  std::string token;
  while (token.size() < length) {
    unsigned char byte = 0;
    if (getrandom(&byte, 1, 0) == 1 && byte < kFair) token += kCharacters[byte % kCharacters.size()];
  }
  return token;
}

/// The SHA-256 digest, as base64 for addresses.
std::string challengeFor(const std::string& verifier) {
  guint8 digest[32];
  gsize size = sizeof digest;
  const std::unique_ptr<GChecksum, void (*)(GChecksum*)> sum(g_checksum_new(G_CHECKSUM_SHA256), g_checksum_free);
  g_checksum_update(sum.get(), reinterpret_cast<const guchar*>(verifier.data()), gssize(verifier.size()));
  g_checksum_get_digest(sum.get(), digest, &size);
  const std::unique_ptr<char, void (*)(void*)> encoded(g_base64_encode(digest, size), g_free);
  std::string challenge = encoded.get();
  // The 32 bytes of the digest make 44 characters of base64, the last of them padding. The form
  // for addresses drops it, which leaves 43, and swaps the two characters that have a meaning of
  // their own there.
  std::erase(challenge, '=');
  std::ranges::replace(challenge, '+', '-');
  std::ranges::replace(challenge, '/', '_');
  return challenge;
}

std::string answerPage(bool signedIn) {
  const std::string app = BrandConfig::current().appName;
  return std::string("<!doctype html><html lang=\"") + texts.localeName + "\"><meta charset=\"utf-8\"><title>" + app +
         "</title><body dir=\"auto\" style=\"font-family:system-ui;text-align:center;padding-top:80px\"><h2>" +
         (signedIn ? texts.authBrowserSignedIn : texts.authBrowserFailed) + "</h2><p>" +
         (signedIn ? texts.authBrowserSignedInBody(app) : texts.authBrowserFailedBody(app)) + "</p></body></html>";
}

auto failure(std::string message) {
  return std::unexpected(ApiException{.message = inEnglish(std::move(message), texts.authGoogleSignInFailed)});
}

}  // namespace

/// What came back to the port, or why nothing did.
struct DesktopGoogleAuth::Attempt {
  // The value answered says only that the browser has had its page. Whether the sign-in worked is
  // told by code and error.
  enum class End { answered, cancelled, timedOut };

  std::string state = randomToken(24);
  std::string code, error;
  bool answered = false;
  Completer<End> end;
  // The deleter disconnects before it drops the reference, so the port closes with the attempt
  // even if something else still holds the server.
  std::shared_ptr<SoupServer> server{soup_server_new(nullptr, nullptr), [](SoupServer* server) {
                                       soup_server_disconnect(server);
                                       g_object_unref(server);
                                     }};

  /// The port, or 0.
  int listen() {
    // Port 0 lets the system choose a free one, and only this machine can reach it. The handler
    // gets a bare pointer to the attempt, which holds because the attempt owns the server.
    if (!soup_server_listen_local(server.get(), 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr)) return 0;
    soup_server_add_handler(server.get(), nullptr, answer, this, nullptr);
    GSList* addresses = soup_server_get_uris(server.get());
    const int port = g_uri_get_port(static_cast<GUri*>(addresses->data));
    g_slist_free_full(addresses, reinterpret_cast<GDestroyNotify>(g_uri_unref));
    return port;
  }

  // Checks a request, stores what it brings and answers with a page. The waiting authorize() is
  // woken only later, by the message's finished signal. A parameter that is absent reads as empty,
  // and so does each one if the address has no query.
  static void answer(SoupServer*, SoupServerMessage* message, const char*, GHashTable* query, gpointer data) {
    auto* self = static_cast<Attempt*>(data);
    const auto value = [&](const char* key) -> std::string {
      auto* found = query ? static_cast<const char*>(g_hash_table_lookup(query, key)) : nullptr;
      return found ? found : "";
    };
    // Any program and any web page can ask here. Only the one that we opened knows the state.
    if (value("state") != self->state || std::exchange(self->answered, true)) {
      return soup_server_message_set_status(message, SOUP_STATUS_NOT_FOUND, nullptr);
    }
    self->code = value("code"), self->error = value("error");
    const bool signedIn = self->error.empty() && !self->code.empty();
    const std::string page = answerPage(signedIn);
    soup_server_message_set_status(message, signedIn ? SOUP_STATUS_OK : SOUP_STATUS_BAD_REQUEST, nullptr);
    soup_server_message_set_response(message, "text/html; charset=utf-8", SOUP_MEMORY_COPY, page.data(), page.size());
    // The port closes when the attempt ends: not before the browser has its page.
    auto finished = +[](SoupServerMessage*, Completer<End>* end) { end->complete(End::answered); };
    auto release = +[](gpointer end, GClosure*) { delete static_cast<Completer<End>*>(end); };
    // The handler gets its own completer on the heap instead of a pointer to the attempt, so it
    // doesn't depend on how long that lives. The release function deletes it together with the
    // signal connection.
    g_signal_connect_data(message, "finished", G_CALLBACK(finished), new Completer(self->end), release,
                          GConnectFlags(0));
  }
};

bool DesktopGoogleAuth::isAvailable() { return !EnvConfig::current().googleClientId.empty(); }

// Does nothing if no attempt is running, since the weak reference is then empty.
void DesktopGoogleAuth::cancel() {
  if (const auto attempt = attempt_.lock()) attempt->end.complete(Attempt::End::cancelled);
}

// A new attempt cancels the one before, whose caller then gets none instead of an error. The local
// shared pointer keeps the attempt alive across the waits.
Task<Result<std::optional<DesktopAuthCode>>> DesktopGoogleAuth::authorize() {
  cancel();
  const auto attempt = std::make_shared<Attempt>();
  attempt_ = attempt;
  const int port = attempt->listen();
  if (!port) co_return failure(texts.authGoogleSignInFailed);
  // The verifier stays in this process until the result is returned; the address carries only its
  // digest.
  const std::string redirectUri = "http://localhost:" + std::to_string(port), verifier = randomToken(64);

  std::string address = EnvConfig::current().googleSignInUrl;
  char separator = '?';
  for (const auto& [key, value] :
       std::initializer_list<std::pair<const char*, std::string>>{{"client_id", EnvConfig::current().googleClientId},
                                                                  {"redirect_uri", redirectUri},
                                                                  {"response_type", "code"},
                                                                  {"scope", "openid email profile"},
                                                                  {"code_challenge", challengeFor(verifier)},
                                                                  {"code_challenge_method", "S256"},
                                                                  {"state", attempt->state},
                                                                  {"prompt", "select_account"}}) {
    address += std::exchange(separator, '&') + std::string(key) + "=" + encodeUriComponent(value);
  }
  if (!co_await openExternally(address)) co_return failure("Could not open a browser for Google sign-in.");

  Timer timeout;
  // The patience starts to count only after the browser has been asked to open, so a slow start of
  // it costs the user no time.
  timeout.start(patience_, [attempt] { attempt->end.complete(Attempt::End::timedOut); });
  const auto end = co_await attempt->end.future();
  if (end == Attempt::End::cancelled) co_return std::nullopt;
  if (end == Attempt::End::timedOut) co_return failure("Google sign-in timed out. Please try again.");
  // Declining in the browser arrives as an error, but it is the user's choice and is treated like
  // a cancellation. Other errors are reported.
  if (attempt->error == "access_denied") co_return std::nullopt;
  if (!attempt->error.empty()) co_return failure("Google refused the sign-in: " + attempt->error);
  if (attempt->code.empty()) co_return std::nullopt;
  co_return DesktopAuthCode{attempt->code, verifier, redirectUri};
}

}  // namespace app
