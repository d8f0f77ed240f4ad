/*
 * Fetches the user's settings and changes them one key at a time. A change is shown first, then
 * sent, and settled by what the service replies.
 */
#include "providers/preferences/user_settings_provider.h"

#include "data/datasources/replies.h"
#include "toolkit/async/keep_running.h"

namespace app {

constexpr const char* kPath = "/users/me/settings";

static Task<Result<UserSettings>> fetchSettings() {
  co_return recordIn<UserSettings>(co_await apiClientProvider()->get(kPath), "settings");
}

UserSettingsNotifier::UserSettingsNotifier() : AccountNotifier(fetchSettings) {}

Task<bool> UserSettingsNotifier::change(std::string key, Value value) {
  const auto self = shared_from_this();
  const KeepRunning untilSent;
  const Edit edit = [=](UserSettings& settings) {
    // The detour through a map lets a key name the field. If the result can't be read back, the
    // settings stay as they are.
    ValueMap fields = *settings.toJson().as<ValueMap>();
    fields[key] = value;
    if (auto changed = UserSettings::fromJson(fields)) settings = std::move(*changed);
  };
  const auto shown = expect(edit);
  const auto reply = co_await inTurn(client_->put(kPath, ValueMap{{key, value}}));
  const auto stored = recordIn<UserSettings>(reply, "settings");
  // A null reply carries no settings, so the edit itself is applied; otherwise the service's
  // record replaces them all.
  if (stored) apply(reply->isNull() ? edit : [&](UserSettings& settings) { settings = *stored; });
  co_return stored.has_value();
}

}  // namespace app
