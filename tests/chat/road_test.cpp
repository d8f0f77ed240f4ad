// Colleagues who write to each other in a meeting, each at a whole client of their own. build/pictures/ keeps what
// they saw.
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

class Chat : public testing::Test {
 protected:
  static void join(Person& person, const char* name) {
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
  Person anna{server}, ben{server};
};

TEST_F(Chat, OneWritesAndTheOtherReads) {
  join(anna, "anna");
  join(ben, "ben");
  anna.press("chat");
  anna.sees("Message everyone…");
  anna.keep("chat-01-nothing-yet");
  ben.press("chat");
  anna.type("Good morning!\n");
  ben.sees("Good morning!");
  ben.type("Morning, Anna\n");
  anna.sees("Morning, Anna");
  anna.keep("chat-02-two-messages");

  anna.press("new-chat");
  anna.sees("chat-search");
  anna.keep("chat-03-whom-to-write-to");
  anna.type("okaf");
  anna.press("Ben Okafor");
  anna.sees("Message Ben Okafor privately…");
  anna.type("Between us");
  anna.press("chat-everyone");
  anna.sees("Message everyone…");
  anna.press("chat");
  anna.seesNoMore("chat-panel");
  anna.press("chat");
  anna.press("u:2");
  anna.type(": lunch?\n");
  ben.sees("u:1");
  ben.press("u:1");
  ben.sees("Between us: lunch?");
  ben.keep("chat-03-private");
}

}  // namespace
