/*
 * Checks what outlasts a restart: preferences in a file and secrets in the keyring. The preference
 * tests write through one StorageService and read through another on the same file, which stands
 * for the restart. The secret tests start calls without waiting and then read, to see in which
 * order they took effect, and try the store while the keyring is locked.
 */
#include "services/storage_service.h"

#include <glib/gstdio.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "support/await.h"
#include "support/keyring.h"

using namespace app;

namespace {

class Storage : public testing::Test {
 protected:
  void TearDown() override {
    std::filesystem::remove_all(folder_);
    releaseKept();
  }
  // The process id keeps test runs at the same time out of each other's folder.
  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("storage-" + std::to_string(getpid()));
  const std::filesystem::path file_ = folder_ / "below" / "preferences.json";
};

TEST_F(Storage, KeepsPreferencesOverARestartForTheUserAlone) {
  std::string device;
  {
    StorageService storage(file_);
    EXPECT_TRUE(storage.getBool("notifications_enabled"));
    EXPECT_EQ(storage.getString("locale_code"), std::nullopt);
    // An empty id counts as none, so the next line has to make a new one.
    storage.setString("device_id", "");
    device = storage.getOrCreateDeviceId();
    storage.setBool("notifications_enabled", false);
    storage.setString("locale_code", "f\xff");  // not UTF-8: the rest must still be saved
    storage.setString("gone", "x");
    storage.remove("gone");
  }
  struct stat about;
  ASSERT_EQ(stat(file_.c_str(), &about), 0);
  // Readable and writable by the owner, with no rights for group or others.
  EXPECT_EQ(about.st_mode & 0777, 0600u);

  StorageService storage(file_);
  // The length of a UUID written with its hyphens.
  EXPECT_EQ(device.size(), 36u);
  EXPECT_EQ(storage.getOrCreateDeviceId(), device);
  EXPECT_NE(storage.getOrCreateGuestParticipantId(), device);
  EXPECT_FALSE(storage.getBool("notifications_enabled"));
  EXPECT_EQ(storage.getString("gone"), std::nullopt);
}

TEST_F(Storage, PutsADamagedFileAside) {
  std::filesystem::create_directories(file_.parent_path());
  // The text breaks off in the middle of a key. Nothing is taken from it, not even the language
  // that can still be read.
  std::ofstream(file_) << R"({"locale_code": "fr", "devi)";
  {
    StorageService storage(file_);
    EXPECT_EQ(storage.getString("locale_code"), std::nullopt);
    storage.setString("locale_code", "es");
  }
  EXPECT_EQ(StorageService(file_).getString("locale_code"), "es");
  // The old content is kept next to the new file, not overwritten.
  EXPECT_GT(std::filesystem::file_size(file_.string() + ".damaged"), 0u);
}

TEST_F(Storage, ListsTheLatestMeetingsOnce) {
  StorageService storage(file_);
  // These are 21 meetings, m0 to m20, for a list of 20, so m0 drops out. Adding m5 again moves it
  // to the front with its new title: m5, m20, m19 and so on down to m1.
  for (int i = 0; i < 21; ++i) storage.addRecentMeeting({.meetingUuid = "m" + std::to_string(i), .joinedAt = Time()});
  storage.addRecentMeeting({.meetingUuid = "m5", .title = "again", .joinedAt = Time()});
  const auto meetings = storage.getRecentMeetings();
  ASSERT_EQ(meetings.size(), 20u);
  EXPECT_EQ(meetings[0].title, "again");
  EXPECT_EQ(meetings[1].meetingUuid, "m20");
  EXPECT_EQ(meetings[19].meetingUuid, "m1");

  // An entry that can't be joined, as it has no id, is left out.
  storage.setString("recent_meetings", R"([{"title": "without an id"}])");
  EXPECT_TRUE(storage.getRecentMeetings().empty());
}

TEST(Secrets, AreWrittenInTheOrderOfTheCalls) {
  const auto store = secretStoreProvider();
  await(store->remove("a"));
  EXPECT_EQ(await(store->read("a")), std::nullopt);
  // None of the writes is awaited, so the read has to queue behind them. An empty secret is still
  // a secret and differs from a removed one.
  for (const char* value : {"first", "second", ""}) spawn(store->write("a", value));
  EXPECT_EQ(await(store->read("a")), "");
  spawn(store->write("a", "late"));
  spawn(store->remove("a"));
  EXPECT_EQ(await(store->read("a")), std::nullopt);
}

TEST(Secrets, SayWhatStaysInALockedKeyringAndAskToUnlockItOnce) {
  const auto store = secretStoreProvider();
  await(store->write("token", "secret"));
  Keyring keyring;
  keyring.lock();
  EXPECT_THROW(await(store->remove("token")), std::runtime_error);
  EXPECT_EQ(keyring.questions(), 0);  // who signs out is not held up
  // Three reads and a write fail, but the user is asked once: the first refusal holds for the
  // calls after it.
  for (int i = 0; i < 3; ++i) EXPECT_THROW(await(store->read("token")), std::runtime_error);
  EXPECT_THROW(await(store->write("token", "other")), std::runtime_error);
  EXPECT_EQ(keyring.questions(), 1);

  keyring.unlock();
  EXPECT_NO_THROW(await(store->remove("token")));
  store->askAgain();  // the refusal would last into the next test
}

}  // namespace
