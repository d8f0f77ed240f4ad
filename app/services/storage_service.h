// What the client remembers on this device: preferences, identifiers and small cached documents in
// one file, and the remembered sign-in. The session's tokens are core/network/session.h's.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/storage/secret_store.h"
#include "data/models/recent_meeting.h"

namespace app {

/// Preferences are held in memory: reading and writing them costs nothing, and the file follows
/// within a moment, whole or not at all. Secrets take a while and may fail (see SecretStore).
class StorageService {
 public:
  /// `file`: the preferences, by default below the user's configuration folder.
  explicit StorageService(std::string file = defaultFile());
  StorageService(const StorageService&) = delete;
  ~StorageService();  // writes what is still to be written

  bool getBool(const std::string& key) const;  ///< true when nothing is stored
  void setBool(const std::string& key, bool value);
  std::optional<std::string> getString(const std::string& key) const;
  void setString(const std::string& key, std::string value);
  void remove(const std::string& key);

  void saveLoginUsername(std::string name) { setString("saved_login_username", std::move(name)); }
  std::optional<std::string> getSavedLoginUsername() const { return getString("saved_login_username"); }
  Task<void> saveLoginPassword(std::string password);
  Task<std::optional<std::string>> getSavedLoginPassword();

  std::string getOrCreateDeviceId() { return getOrCreateId("device_id"); }
  std::string getOrCreateGuestParticipantId() { return getOrCreateId("guest_participant_id"); }

  /// Lets a guest come back to a meeting as the same person. Also works without a Secret Service.
  Task<void> saveGuestChatToken(std::string meetingId, std::string token);
  Task<std::optional<std::string>> getGuestChatToken(std::string meetingId);

  /// The latest 20 meetings, newest first, each once.
  std::vector<RecentMeeting> getRecentMeetings() const;
  void addRecentMeeting(RecentMeeting meeting);
  void clearRecentMeetings() { remove("recent_meetings"); }

 private:
  static std::string defaultFile();
  void load();
  void set(const std::string& key, Value value);
  void saveSoon();
  void save();
  std::string getOrCreateId(const std::string& key);

  const std::string file_;
  ValueMap values_;
  std::shared_ptr<SecretStore> secrets_ = secretStoreProvider();
  guint saving_ = 0;     // the idle source that will save
  GThreadPool* writer_;  // one thread, so that the latest state is written last
};

inline Provider<StorageService> storageServiceProvider{Keep::always};

}  // namespace app
