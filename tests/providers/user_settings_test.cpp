/*
 * Changes a signed-in user's settings through their notifier and compares what it shows with what
 * the service has stored. Changes are mostly started as tasks and awaited later, so that the tests
 * can look at the state while an answer is still out. The settings arrive by themselves after
 * sign-in, and tests that build on them first wait in come(). Refused and delayed answers are
 * ordered from the test server before the call they are meant for.
 */
#include "providers/preferences/user_settings_provider.h"

#include "providers/signed_in.h"

namespace app {
namespace {

class Preferences : public SignedIn {
 protected:
  // Falls back to default settings when nothing is loaded, so a comparison with defaults proves
  // something only after come() has succeeded.
  UserSettings shown() const { return settings->state().value.value_or(UserSettings()); }
  bool come() {
    return waitFor([&] { return settings->state().value.has_value(); });
  }
  /// What the service has.
  UserSettings stored() {
    // Asks the service directly, past the notifier, so a change that is merely shown and not yet
    // stored does not count here.
    return UserSettings::fromJson(await(apiClientProvider()->get("/users/me/settings")).value()).value();
  }

  std::shared_ptr<UserSettingsNotifier> settings = userSettingsProvider();
};

TEST_F(Preferences, ShowAChangeAtOnceAndTakeBackOnlyWhatWasRefused) {
  ASSERT_TRUE(come());
  // This hits one request: of the two changes below, both sent to this path, the first is refused
  // and the second is taken.
  refuse("PUT /users/me/settings");
  const auto refused = start(settings->setAutoRecord(true));
  const auto taken = start(settings->setRetentionDays(45));
  EXPECT_TRUE(shown().autoRecord);
  EXPECT_EQ(shown().retentionDays, 45);
  EXPECT_FALSE(await(refused));
  // Taking back works field by field. autoRecord returns to false, while the 45 days stay although
  // their own answer has not been awaited yet. Restoring a copy of all settings from before the
  // first change would lose them.
  EXPECT_FALSE(shown().autoRecord);
  EXPECT_EQ(shown().retentionDays, 45);
  EXPECT_TRUE(await(taken));
  EXPECT_EQ(shown().retentionDays, 45);

  // One switch, pressed twice: the answer to the first press must not turn it back in between.
  const auto on = start(settings->setAutoRecord(true)), off = start(settings->setAutoRecord(false));
  EXPECT_TRUE(await(on));
  EXPECT_FALSE(shown().autoRecord);
  EXPECT_TRUE(await(off));
  EXPECT_EQ(shown(), stored());
}

TEST_F(Preferences, KeepEveryPreferenceUnderItsOwnName) {
  using Notifier = UserSettingsNotifier;
  // These setters share one signature, so pointers to them can go through one loop. Each change is
  // awaited before the next is made.
  for (const auto set : {&Notifier::setAutoCopyInvitation, &Notifier::setDefaultRequirePasscode,
                         &Notifier::setDefaultWaitingRoom, &Notifier::setDefaultAuthenticatedOnly,
                         &Notifier::setDefaultDialInEnabled, &Notifier::setHideDialInNumbers, &Notifier::setAutoRecord})
    EXPECT_TRUE(await((*settings.*set)(true)));
  for (const auto set : {&Notifier::setMeetingReminders, &Notifier::setIncomingCallRing})
    EXPECT_TRUE(await((*settings.*set)(false)));
  EXPECT_TRUE(await(settings->setTimeZone("Asia/Dhaka")));
  EXPECT_TRUE(await(settings->setDefaultDuration(45)));
  EXPECT_TRUE(await(settings->setWaitingRoomScope("EXTERNAL_ONLY")));
  EXPECT_TRUE(await(settings->setRecordingLocation("LOCAL")));
  EXPECT_TRUE(await(settings->setRetentionDays(90)));
  const UserSettings wanted{.timeZone = "Asia/Dhaka",
                            .defaultMeetingDurationMinutes = 45,
                            .autoCopyInvitation = true,
                            .meetingReminders = false,
                            .incomingCallRing = false,
                            .defaultRequirePasscode = true,
                            .defaultWaitingRoom = true,
                            .waitingRoomScope = "EXTERNAL_ONLY",
                            .defaultAuthenticatedOnly = true,
                            .defaultDialInEnabled = true,
                            .hideDialInNumbers = true,
                            .autoRecord = true,
                            .recordingLocation = "LOCAL",
                            .retentionDays = 90};
  EXPECT_EQ(shown(), wanted);
  EXPECT_EQ(stored(), wanted);
  // nullopt is a value to be set like the others: it has to clear the 90 days, not leave them as
  // they were.
  EXPECT_TRUE(await(settings->setRetentionDays(std::nullopt)));
  EXPECT_TRUE(await(settings->setTimeZone(std::nullopt)));
  EXPECT_EQ(shown().retentionDays, std::nullopt);
  EXPECT_EQ(shown().timeZone, std::nullopt);
}

TEST_F(Preferences, SayWhyTheyAreMissingAndComeWhenAskedAgain) {
  ASSERT_TRUE(come());
  refuse("GET /users/me/settings");
  signIn("ben");
  // Signing in as somebody else loads the settings anew, and that request is the one refused
  // above.
  ASSERT_TRUE(waitFor([&] { return !settings->state().error.empty(); }));
  EXPECT_FALSE(settings->state().value || settings->state().loading);
  // load() has to clear the old error before it returns, as the next line looks without waiting.
  settings->load();
  EXPECT_EQ(settings->state().error, "");
  EXPECT_TRUE(come());
}

TEST_F(Preferences, OfOneUserAreNeverSeenOrChangedByTheNext) {
  ASSERT_TRUE(come());
  // Holds the answers back long enough for both changes to be still under way when the logout
  // starts.
  server.act("rest/silence", {{"seconds", 0.2}});
  const auto first = start(settings->setAutoRecord(true)), second = start(settings->setHideDialInNumbers(true));
  const auto leaving = start(authNotifierProvider()->logout());
  // The state is empty as soon as the logout has begun, before it has been awaited.
  EXPECT_EQ(settings->state(), AccountData<UserSettings>());
  await(leaving);
  signIn("ben");
  ASSERT_TRUE(come());
  // A change cut off by the logout ends with an exception, neither as taken nor as refused, so
  // nobody takes the answer for the next user's.
  EXPECT_THROW(await(first), Cancelled);
  EXPECT_THROW(await(second), Cancelled);
  EXPECT_EQ(shown(), UserSettings());
  EXPECT_EQ(stored(), UserSettings());
}

}  // namespace
}  // namespace app
