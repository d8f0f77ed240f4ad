// What somebody sets during a meeting. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

constexpr const char* kRed = "#e60000";

class SettingsInMeeting : public testing::Test {
 protected:
  void join(Person& person, const char* name, const std::string& meeting) {
    person.fill("name", name);
    person.fill("password", "practice\n");
    person.reaches("/home");
    person.follow("zunaro://join/" + meeting);
    person.sees("Audio & Video Settings");
    person.press("join");
    person.sees("leave");
    person.seesNoMore("joining");
  }
  void openSettings(Person& person, const char* page) {
    person.press("more");
    person.press("Settings");
    person.press(page);
  }
  PracticeServer server;
};

TEST_F(SettingsInMeeting, OneLooksAtOneselfBeforeTheOthersDo) {
  Person anna{server};
  join(anna, "anna", "stand-up");
  anna.ask({"cameras", "Laptop camera", "Red camera"});
  openSettings(anna, "Video & effects");
  anna.press("cameras");
  anna.press("Red camera");
  anna.seesColour("own-picture", kRed);
  anna.keep("in-meeting-17-video-settings");
  anna.sees("no-picture");  // the others don't see her yet
  anna.press("camera");     // one press is enough, though the panel has the camera
  anna.seesColour("Anna Berger (You)", kRed);
  anna.seesColour("own-picture", kRed);
  anna.press("camera");
  anna.seesColour("own-picture", kRed);
}

}  // namespace
