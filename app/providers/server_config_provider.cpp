/*
 * Fetches the published configuration, keeps the last good reply in storage and turns it into
 * typed state. ServerConfig::of picks out the fields and passes over what has another type; load
 * chooses between the fresh reply and the stored one, then informs the clock, the update notifier
 * and the listeners.
 */
#include "providers/server_config_provider.h"

#include <glib.h>

#include "core/utils/json.h"
#include "core/utils/server_time.h"
#include "core/utils/text.h"

namespace app {
namespace {

constexpr const char* kStored = "server_config";

AppUpdatePolicy updatePolicy(const Value& published) {
  const auto text = [&](const char* key) {
    const auto* value = published.get<std::string>(key);
    return value ? trimmed(*value) : "";
  };
  return {text("latestVersion"), text("minSupportedVersion"), text("downloadUrl")};
}

}  // namespace

ServerConfig ServerConfig::of(const Value& published) {
  ServerConfig config;
  const auto* flag = published.get<bool>("googleAuthEnabled");
  const auto* word = published.get<std::string>("googleAuthEnabled");
  // A real boolean wins; otherwise only the word "true" counts, in any case, so "True" is on and
  // "yes" or a missing entry is off.
  config.googleAuthEnabled = flag ? *flag : word && g_ascii_strcasecmp(word->c_str(), "true") == 0;
  if (const auto* numbers = published.get<ValueList>("dialInNumbers")) {
    for (const Value& number : *numbers) {
      const auto* text = number.as<std::string>();
      if (text && !trimmed(*text).empty()) config.dialInNumbers.push_back(trimmed(*text));
    }
  }
  if (const auto* platforms = published.get<ValueMap>("appUpdate")) {
    for (const auto& [platform, policy] : *platforms) config.updates[platform] = updatePolicy(policy);
  }
  return config;
}

Task<void> ServerConfigNotifier::load() {
  const auto storage = storageServiceProvider();
  const auto reply = co_await apiClientProvider()->get("/public/config");
  Value published;
  // A reply that isn't a map is treated like no reply: it neither overwrites the stored one nor
  // sets the clock.
  if (reply && reply->as<ValueMap>()) {
    published = *reply;
    setServerClock(published);
    storage->setString(kStored, toJsonText(published));
  } else {
    published = parseJson(storage->getString(kStored).value_or("")).value_or(Value());
  }
  ServerConfig config = ServerConfig::of(published);
  // A stored reply counts as known too.
  config.answer = published.as<ValueMap>() ? ServerConfig::Answer::known : ServerConfig::Answer::missing;
  // The index adds an empty policy where "linux" is missing, and that is then handed on.
  appUpdateProvider()->setPolicy(config.updates["linux"]);
  set(config);
}

}  // namespace app
