// A meeting's code is held before the camera. build/pictures/ keeps what is seen.
#include "support/person.h"

namespace {

TEST(Scan, LeadsIntoTheMeetingWithoutTyping) {
  PracticeServer server;
  Person noor{server};
  noor.ask({"cameras"});
  noor.press("Join a Meeting");
  noor.fill("name", "Noor");
  noor.press("scan");
  noor.sees("scanner-failure");
  noor.keep("in-meeting-18-no-camera");
  noor.ask({"cameras", "Code: WIFI:S:Office;T:WPA;P:secret;;", "Laptop camera"});
  noor.sees("next-camera");
  letPass(std::chrono::seconds(1));
  noor.sees("scanner");  // it goes on looking
  noor.keep("in-meeting-18-scanner");
  noor.ask({"cameras", "Code: https://meet.example.org/join/budget?pwd=MjQ2ODEw"});
  noor.reaches("/room/budget/preview");
}

}  // namespace
