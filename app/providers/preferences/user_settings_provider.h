// The preferences that the service keeps for the user, on whatever device they sign in.
#pragma once

#include "core/network/api_client.h"
#include "data/models/user_settings.h"
#include "providers/account_notifier.h"

namespace app {

/// A change shows at once. False: the service has refused it, and it is taken back. Other changes stay.
class UserSettingsNotifier : public AccountNotifier<UserSettings> {
 public:
  UserSettingsNotifier();

  // No zone is sent as null under its key, and not left out of the request.
  Task<bool> setTimeZone(std::optional<std::string> zone) { return change("timeZone", orNull(std::move(zone))); }
  Task<bool> setDefaultDuration(std::int64_t minutes) { return change("defaultMeetingDurationMinutes", minutes); }
  Task<bool> setAutoCopyInvitation(bool on) { return change("autoCopyInvitation", on); }
  Task<bool> setMeetingReminders(bool on) { return change("meetingReminders", on); }
  Task<bool> setIncomingCallRing(bool on) { return change("incomingCallRing", on); }
  Task<bool> setDefaultRequirePasscode(bool on) { return change("defaultRequirePasscode", on); }
  Task<bool> setDefaultWaitingRoom(bool on) { return change("defaultWaitingRoom", on); }
  // The text goes out as it is given; nothing here limits it to certain words.
  Task<bool> setWaitingRoomScope(std::string scope) { return change("waitingRoomScope", std::move(scope)); }
  Task<bool> setDefaultAuthenticatedOnly(bool on) { return change("defaultAuthenticatedOnly", on); }
  Task<bool> setDefaultDialInEnabled(bool on) { return change("defaultDialInEnabled", on); }
  Task<bool> setHideDialInNumbers(bool on) { return change("hideDialInNumbers", on); }
  Task<bool> setAutoRecord(bool on) { return change("autoRecord", on); }
  Task<bool> setRecordingLocation(std::string location) { return change("recordingLocation", std::move(location)); }
  // 30 is sent as the number 30, and no value as null.
  Task<bool> setRetentionDays(std::optional<std::int64_t> days) { return change("retentionDays", orNull(days)); }

 private:
  // Turns a missing value into the null that a default Value stands for, so that a setting can be
  // cleared and not only replaced.
  template <class T>
  static Value orNull(std::optional<T> value) {
    return value ? Value(std::move(*value)) : Value();
  }
  // The key has to be the field's name in the JSON of UserSettings, because it is used both to
  // edit the local copy and as the only entry of the request. The compiler can't notice a misspelt
  // one. The result tells whether the service's reply could be read as settings or as a plain
  // success.
  Task<bool> change(std::string key, Value value);

  const std::shared_ptr<ApiClient> client_ = apiClientProvider();
};
inline Provider<UserSettingsNotifier> userSettingsProvider{Keep::always};

}  // namespace app
