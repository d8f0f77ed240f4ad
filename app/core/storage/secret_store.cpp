#include "core/storage/secret_store.h"

#include <libsecret/secret.h>

#include <stdexcept>

#include "config/brand_config.h"
#include "config/env_config.h"
#include "toolkit/async/gio.h"
#include "toolkit/async/keep_running.h"

namespace app {
namespace {

constexpr SecretSchema kSchema = {
    "com.qarn.meeting",
    SECRET_SCHEMA_NONE,
    {{"service", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"key", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

const char* service() { return EnvConfig::current().apiBaseUrl.c_str(); }

void throwIf(GError* error) {
  if (!error) return;
  const std::runtime_error failure(std::string("Secret Service: ") + error->message);
  g_error_free(error);
  throw failure;
}

std::runtime_error locked() { return std::runtime_error("Secret Service: the keyring is locked"); }

/// In a locked keyring nothing is read or removed, and yet no error is reported.
Task<bool> isStored(std::string key) {
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    secret_password_search(&kSchema, SECRET_SEARCH_ALL, nullptr, done, data, "service", service(), "key", key.c_str(),
                           nullptr);
  });
  GError* error = nullptr;
  GList* found = secret_password_search_finish(result.get(), &error);
  throwIf(error);
  const bool isThere = found != nullptr;
  g_list_free_full(found, g_object_unref);
  co_return isThere;
}

/// One step, such as a sign-in, takes several calls. Somebody who leaves the keyring locked at the first, or makes
/// none, isn't asked again at the others.
class Refusal {
 public:
  void note() { last_ = std::chrono::steady_clock::now(); }
  void forget() { last_.reset(); }
  void throwIfFresh() const {
    if (last_ && std::chrono::steady_clock::now() - *last_ < std::chrono::seconds(5)) throw locked();
  }

 private:
  std::optional<std::chrono::steady_clock::time_point> last_;
} refusal;

/// Answers with nothing once the user has pressed "Cancel" at the desktop's question for a keyring: KWallet tells that
/// in a way after which libsecret never answers.
class Dismissal {
 public:
  explicit Dismissal(GioAnswer answer) : answer_(std::move(answer)) {
    const auto completed =
        +[](GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* result, gpointer data) {
          auto* const self = static_cast<Dismissal*>(data);
          gboolean dismissed = FALSE;
          g_variant_get_child(result, 0, "b", &dismissed);
          // With other keyrings libsecret does answer, and knows more.
          if (dismissed)
            self->soon_.start(std::chrono::seconds(1), [answer = self->answer_] { answer.complete(nullptr); });
        };
    // Without a rule of our own, we hear only how our own questions end. Some keyrings tell everybody of all.
    if (bus_)
      signal_ = g_dbus_connection_signal_subscribe(bus_, "org.freedesktop.secrets", "org.freedesktop.Secret.Prompt",
                                                   "Completed", nullptr, nullptr, G_DBUS_SIGNAL_FLAGS_NO_MATCH_RULE,
                                                   completed, this, nullptr);
  }
  Dismissal(const Dismissal&) = delete;
  ~Dismissal() {
    if (!bus_) return;
    g_dbus_connection_signal_unsubscribe(bus_, signal_);
    g_object_unref(bus_);
  }

 private:
  const GioAnswer answer_;
  GDBusConnection* const bus_ = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
  guint signal_ = 0;
  Timer soon_;
};

}  // namespace

Task<std::optional<std::string>> SecretStore::read(std::string key) {
  const auto turn = co_await turns_.next();
  refusal.throwIfFresh();
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    secret_password_lookup(&kSchema, nullptr, done, data, "service", service(), "key", key.c_str(), nullptr);
  });
  GError* error = nullptr;
  const std::unique_ptr<char, void (*)(char*)> secret(secret_password_lookup_finish(result.get(), &error),
                                                      secret_password_free);
  throwIf(error);
  if (secret) co_return std::string(secret.get());
  if (!co_await isStored(key)) co_return std::nullopt;
  refusal.note();
  throw locked();
}

Task<void> SecretStore::write(std::string key, std::string value) {
  const auto self = shared_from_this();
  const KeepRunning untilStored;
  const auto turn = co_await turns_.next();
  refusal.throwIfFresh();
  const std::string label = std::string(BrandConfig::current().appName) + ": " + key;
  const GioAnswer answer;
  const Dismissal dismissal(answer);
  const auto call = [&](GAsyncReadyCallback done, gpointer data) {
    secret_password_store(&kSchema, SECRET_COLLECTION_DEFAULT, label.c_str(), value.c_str(), nullptr, done, data,
                          "service", service(), "key", key.c_str(), nullptr);
  };
  const auto result = co_await gioCall(call, answer);
  if (!result) {
    refusal.note();
    throw locked();
  }
  GError* error = nullptr;
  secret_password_store_finish(result.get(), &error);
  // Without a keyring, libsecret asks to make one, and goes on as if there were one.
  const bool isNoneMade = g_error_matches(error, G_DBUS_ERROR, G_DBUS_ERROR_UNKNOWN_METHOD);
  if (isNoneMade || g_error_matches(error, SECRET_ERROR, SECRET_ERROR_IS_LOCKED)) refusal.note();
  throwIf(error);
}

Task<void> SecretStore::remove(std::string key) {
  const auto self = shared_from_this();
  const KeepRunning untilRemoved;
  const auto turn = co_await turns_.next();
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    secret_password_clear(&kSchema, nullptr, done, data, "service", service(), "key", key.c_str(), nullptr);
  });
  GError* error = nullptr;
  secret_password_clear_finish(result.get(), &error);  // false without an error: there was nothing
  throwIf(error);
  if (co_await isStored(key)) throw locked();
}

void SecretStore::askAgain() { refusal.forget(); }

}  // namespace app
