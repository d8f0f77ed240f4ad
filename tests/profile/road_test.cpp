// Somebody's first minutes, and their profile on two devices, as seen in whole clients. build/pictures/ keeps what they
// saw.
#include "media/desktop.h"
#include "support/person.h"

namespace {

TEST(ProfileRoad, FromAPortalToAPasswordAndAProfileOnTwoDevices) {
  PracticeServer server;
  Person petra{server};
  petra.sees("submit");
  petra.follow(*server.act("portal-link", {{"user", "petra"}}).get<std::string>("link"));
  petra.reaches("/profile/change-password");
  // Escape must not lead away while the password is missing; signing out remains possible.
  petra.ask({"key", "Escape"});
  petra.sees("logout");
  petra.fill("password", "a long one");
  petra.fill("confirmation", "a long one");
  petra.keep("profile-road-1-password");
  petra.press("submit");
  petra.reaches("/home");

  Person phone{server};
  phone.fill("name", "petra");
  // The line break at the end acts as Enter and sends the form, which is why no press of a button
  // follows.
  phone.fill("password", "a long one\n");
  phone.reaches("/home");
  petra.press("profile-menu");
  petra.press("Edit Profile");
  petra.sees("first-name");
  // No field is named: the text goes to the one that has the keyboard, and the form has to give
  // that to the first name.
  petra.type("Petronella");
  petra.keep("profile-road-2-edit");
  // The answer is held back for a second, so the restart comes in the middle of the save. The name
  // seen on the phone shows that the change arrived all the same.
  server.act("rest/silence", {{"seconds", 1}});
  petra.press("submit");
  EXPECT_TRUE(petra.startAnew());  // before the service has answered
  petra.reaches("/home");
  phone.press("profile-menu");
  phone.sees("Petronella Lind");
  phone.press("Change Password");
  phone.fill("current", "a long one");
  phone.fill("password", "a longer one");
  phone.fill("confirmation", "a longer one");
  phone.press("submit");
  phone.sees("Password changed successfully");
  petra.sees("Signed out");
  petra.keep("profile-road-3-signed-out");
}

// True if pactl lists a row with this device and RUNNING after it. The white space in the pattern
// keeps "speaker_b" from matching a longer name that begins with it.
bool isUsed(const std::string& kind, const std::string& device) {
  return std::system(("pactl list short " + kind + " | grep -q '" + device + "[[:space:]].*RUNNING'").c_str()) == 0;
}

TEST(ProfileRoad, DevicesAndLanguageChosenInTheSettingsServeTheNextMeetingAndOutlastARestart) {
  Desktop::start();
  PracticeServer server;
  Person anna{server};
  anna.signIn("anna");
  anna.press("Settings");
  anna.press("Audio & Video");
  for (const auto& [list, device] :
       {std::pair("speakers", "speaker_b"), std::pair("microphones", "Remapped Monitor of wire_b")}) {
    anna.press(list);
    anna.press(device);
  }
  anna.press("test-speaker");
  EXPECT_TRUE(waitFor([] { return isUsed("sinks", "speaker_b"); }));
  EXPECT_FALSE(isUsed("sinks", "speaker_a"));
  anna.keep("profile-road-4-devices");
  // The second round follows a restart and doesn't touch the settings, so the devices must come
  // from what was stored. The microphone picked by its description is the one pactl calls mic_b.
  for (const bool again : {false, true}) {
    if (again) {
      EXPECT_TRUE(anna.startAnew());
      anna.reaches("/home");
    }
    anna.join("stand-up");
    anna.press("microphone");
    EXPECT_TRUE(
        waitFor([] { return isUsed("sinks", "speaker_b") && isUsed("sources", "mic_b"); }, std::chrono::seconds(15)));
    EXPECT_FALSE(isUsed("sinks", "speaker_a") || isUsed("sources", "mic_a"));
    anna.keep("profile-road-5-meeting");
  }
  EXPECT_TRUE(anna.startAnew());
  anna.reaches("/home");
  anna.press("Settings");
  anna.press("General");
  anna.press("language");
  anna.press("Русский");
  anna.sees("Настройки");
  EXPECT_TRUE(anna.startAnew());
  anna.sees("Настройки");
  anna.keep("profile-road-6-russian");
}

}  // namespace
