// A video that all watch together. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

class SharedVideo : public testing::Test {
 protected:
  void join(Person& person, const char* name) {
    person.fill("name", name);
    person.fill("password", "practice\n");
    person.reaches("/home");
    person.follow("zunaro://join/stand-up");
    person.sees("Audio & Video Settings");
    person.press("join");
    person.sees("leave");
    person.seesNoMore("joining");
  }
  PracticeServer server;
};

TEST_F(SharedVideo, OfAHostPlaysForEverybody) {
  Person anna(server);
  join(anna, "anna");
  server.act("video", {{"video", "film"}, {"title", "How we got here"}});
  anna.sees("How we got here");
  anna.sees("The host controls playback");
  letPass(3s);
  anna.keep("in-meeting-11-video");
  anna.press("video-mute");
  anna.sees("Unmute");
  server.act("video", {{"video", "none"}});
  anna.seesNoMore("How we got here");
}

}  // namespace
