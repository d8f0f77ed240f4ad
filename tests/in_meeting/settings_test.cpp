// What somebody sets during a meeting. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

// Written as 0xRRGGBB: 0xE6 is 230 of 255 for red, with no green and no blue. The pictures of the
// red camera are compared with it.
constexpr int kRed = 0xE60000;

// GoogleTest builds a new fixture for each test, so refusals, delays and switched-off features
// don't reach the next one. The people are locals of the tests and are gone before the server they
// were built on.
class SettingsInMeeting : public testing::Test {
 protected:
  void join(Person& person, const char* name) {
    person.signIn(name);
    person.join("stand-up");
  }
  // Works only for somebody who is already in the meeting, because the entry is looked for in the
  // menu that the first press opens.
  void choose(Person& person, const char* entry) {
    person.press("more");
    person.press(entry);
  }
  PracticeServer server;
};

TEST_F(SettingsInMeeting, OneLooksAtOneselfBeforeTheOthersDo) {
  Person anna{server};
  join(anna, "anna");
  // The red camera is listed second, so a red picture proves that the choice took effect and that
  // it isn't just the first device.
  anna.ask({"cameras", "Laptop camera", "Red camera"});
  choose(anna, "Settings");
  anna.press("Video & effects");
  anna.press("cameras");
  anna.press("Red camera");
  anna.seesColour("own-picture", kRed);
  anna.keep("in-meeting-17-video-settings");
  anna.sees("no-picture");  // the others don't see her yet
  anna.press("camera");     // one press is enough, though the panel has the camera
  anna.seesColour("Anna Berger (You)", kRed);
  anna.seesColour("own-picture", kRed);
  // This turns her camera off for the others. The preview in the settings has to stay red all the
  // same, as it did before she turned it on.
  anna.press("camera");
  anna.seesColour("own-picture", kRed);
}

TEST_F(SettingsInMeeting, WhatIsChosenInTheLobbyHoldsInTheMeeting) {
  Person anna{server};
  anna.signIn("anna");
  anna.follow("zunaro://join/stand-up");
  anna.press("background");
  anna.sees("Device settings");
  // The cameras change while the dialog is open, and its preview has to follow without being
  // opened again.
  anna.ask({"cameras", "Red camera"});
  anna.seesColour("own-picture", kRed);
  anna.press("camera-switch");  // of the camera that the dialog shows
  anna.keep("in-meeting-17-device-settings");
  anna.press("close-device-settings");
  anna.press("join");
  // The menu belongs to the meeting, so the test waits until joining is over. That no tile lacks a
  // picture afterwards shows that the camera turned on in the lobby is still on.
  anna.seesNoMore("joining");
  choose(anna, "Settings");
  anna.press("Video & effects");
  anna.seesNoMore("no-picture");
  anna.press("Blur");
  anna.keep("in-meeting-17-blurred");
}

TEST_F(SettingsInMeeting, AHeadsetThatIsPulledOutLeavesAlsoTheOpenMenu) {
  Person anna{server};
  join(anna, "anna");
  anna.ask({"microphones", "Laptop", "Headset"});
  choose(anna, "Settings");
  anna.press("Audio");
  anna.press("microphones");
  anna.press("Headset");
  // Choosing closes the menu, and the field now names the headset, so the laptop's name is nowhere
  // to be seen. Its return below shows that the menu is open again.
  anna.seesNoMore("Laptop");
  anna.press("microphones");
  anna.sees("Laptop");
  // The headset goes while its entry is on show. Pressing the laptop afterwards checks that the
  // menu still works with the shorter list.
  anna.ask({"microphones", "Laptop"});
  anna.seesNoMore("Headset");
  anna.press("Laptop");
}

TEST_F(SettingsInMeeting, TheFileDialogGoesWithThePageThatAsked) {
  Person anna{server};
  join(anna, "anna");
  choose(anna, "Settings");
  anna.press("Video & effects");
  anna.press("Custom");
  // Asked twice with opposite hopes: first until the dialog is there, then until it is gone.
  // Removing her before it had opened would prove nothing.
  const auto isAsked = [&] { return anna.ask({"dialog"}) == app::Value(true); };
  EXPECT_TRUE(waitFor(isAsked, std::chrono::seconds(15)));
  server.act("member/remove", {{"meeting", "stand-up"}, {"user", "anna"}});
  EXPECT_TRUE(waitFor([&] { return !isAsked(); }, std::chrono::seconds(15)));
}

TEST_F(SettingsInMeeting, TheHostDecidesWhatTheOthersMayDo) {
  Person ben{server}, anna{server};
  join(ben, "ben");
  join(anna, "anna");
  // She shares before the host forbids it, so the change has to end a share that is already
  // running and tell her why.
  anna.press("share");
  anna.press("picture");
  ben.sees("sharer");

  choose(ben, "Meeting Option");
  ben.press("Share their screen");
  ben.seesNoMore("sharer");
  anna.sees("The host has turned off screen sharing for participants.");
  server.act("rest/fail", {{"call", "PUT /meetings/{m}"}});
  ben.press("Start their video");
  ben.sees("Couldn't update meeting settings.");
  ben.keep("in-meeting-12-options");
}

TEST_F(SettingsInMeeting, TheHostRecordsInTheCloud) {
  Person ben{server};
  join(ben, "ben");
  choose(ben, "Settings");
  ben.press("Recording");
  ben.sees("Not recording");
  // One attempt is refused. The same button has to be there for the second press, which then
  // starts the recording.
  server.refuse("POST /meetings/{m}/livekit/recording/start", "The storage is full.");
  ben.press("Start Recording");
  ben.sees("The storage is full.");
  ben.press("Start Recording");
  ben.sees("Stop Recording");
  ben.sees("REC");
  ben.keep("in-meeting-17-recording");
  ben.press("Stop Recording");
  ben.seesNoMore("REC");
}

TEST_F(SettingsInMeeting, OneRecordsOnTheirDeviceWithAPause) {
  // Turned off before he joins, so that the Recording page offers the device instead of the cloud.
  server.act("feature", {{"feature", "cloud_recording"}, {"on", false}});
  Person ben{server};
  join(ben, "ben");
  choose(ben, "Settings");
  ben.press("Recording");
  ben.press("Record on this device");
  ben.press("Pause recording");
  ben.sees("Recording paused");
  ben.keep("in-meeting-17-paused");
  ben.press("Resume recording");
  ben.sees("Pause recording");
  ben.seesNoMore("Recording paused");
  ben.press("Stop device recording");
  ben.sees("Not recording");
}

TEST_F(SettingsInMeeting, TheCopiedLinkLetsAGuestInWithoutThePasscode) {
  Person ben{server, {.language = "ar"}}, carla{server};
  ben.signIn("ben");
  ben.follow("zunaro://join/budget?pwd=MjQ2ODEw");
  ben.reaches("/room/budget/preview");
  ben.press("join");
  ben.press("more");
  ben.sees("تغيير الاسم المعروض");  // the menu's last entry: a host gets more of them once he has joined
  ben.press("معلومات الاجتماع");
  ben.sees("246810");
  ben.keep("in-meeting-13-info");
  ben.press("copy-invite-link");

  carla.press("Join a Meeting");
  carla.fill("name", "Carla");
  // What he copied is typed as it is, and the line break at its end sends the form. She reaches
  // the lobby without being asked for a passcode.
  carla.fill("meeting", *ben.ask({"clipboard"}).as<std::string>() + "\n");
  carla.reaches("/room/budget/preview");
  carla.press("join");
  carla.sees("Ben Okafor");
}

TEST_F(SettingsInMeeting, EverybodyReadsANewName) {
  Person ben{server}, anna{server};
  join(ben, "ben");
  join(anna, "anna");
  choose(anna, "Change Display Name");
  anna.sees("This is the name that other participants will see in the meeting");
  anna.type("\n");  // as it is
  anna.seesNoMore("Change Display Name");
  choose(anna, "Change Display Name");
  anna.sees("This is the name that other participants will see in the meeting");
  anna.type("Anna from Accounting\n");
  ben.sees("Anna from Accounting");
  anna.sees("Display name updated");
  // The dialog was confirmed twice, but the first time with the name unchanged. One request
  // therefore means that confirming the old name sends nothing.
  EXPECT_EQ(server.count("POST /meetings/{m}/livekit/participants/{identity}/rename"), 1u);

  server.act("rest/fail", {{"call", "POST /meetings/{m}/livekit/participants/{identity}/rename"}, {"status", 403}});
  choose(anna, "Change Display Name");
  anna.sees("This is the name that other participants will see in the meeting");
  anna.type("The Boss\n");
  anna.sees("Unable to update display name.");
}

}  // namespace
