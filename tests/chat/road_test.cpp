// Colleagues who write to each other in a meeting, each at a whole client of their own. build/pictures/ keeps what
// they saw.
#include <fstream>
#include <regex>

#include "media/desktop.h"
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

std::string photo(const std::string& name) {
  return std::filesystem::canonical("app/assets/images/backgrounds/" + name + ".jpg");
}

class Chat : public testing::Test {
 protected:
  static void join(Person& person, const char* name) {
    person.signIn(name);
    person.join("stand-up");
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
  anna.fill("chat-field", "Good morning!\n");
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

TEST_F(Chat, ASentenceEndsWhereItWasBegunAlsoAfterTheMiniWindow) {
  join(anna, "anna");
  join(ben, "ben");
  anna.sees("Ben Okafor");
  anna.press("participant-menu");  // of who came last
  anna.press("Chat");
  anna.sees("To: Ben Okafor");
  anna.press("new-chat");
  anna.type("mira\n");
  anna.sees("To: Mira Holm");
  anna.type("Don't tell Ben");
  anna.workWithSlides();
  anna.press("full-window");
  anna.sees("chat-field");
  anna.type(" about the party\n");
  anna.sees("Don't tell Ben about the party");
  anna.sees("To: Mira Holm");
}

TEST_F(Chat, ATileAlwaysLeadsToItsPerson) {
  join(anna, "anna");
  join(ben, "ben");
  anna.sees("Ben Okafor");
  ben.press("chat");
  const auto whisper = [&](const std::string& words) {
    anna.press("participant-menu");  // of who came last
    anna.press("Chat");
    anna.sees("To: Ben Okafor");
    anna.type(words + "\n");
    ben.press("u:1");
    ben.sees(words);
  };
  whisper("At first");
  anna.press("chat-everyone");
  whisper("After everyone");
  whisper("While it is open");
  anna.press("chat-menu");
  anna.press("Bookmarked");
  anna.sees("No bookmarked messages");
  whisper("After the bookmarks");

  anna.type("He is");
  ben.press("leave");
  ben.press("leave-meeting");
  anna.sees("2");  // are left
  anna.type(" gone\n");
  anna.sees("He is gone");
  anna.press("chat-everyone");
  anna.seesNoMore("He is gone");
}

TEST_F(Chat, PeopleAreMentionedAndGetFiles) {
  join(anna, "anna");
  join(ben, "ben");
  anna.press("chat");
  anna.fill("chat-field", "Look, @be");
  anna.sees("chat-mentions");
  anna.keep("chat-07-mention");
  anna.type("\n");  // takes who is marked
  anna.seesNoMore("chat-mentions");
  anna.press("chat-emoji");
  anna.keep("chat-07-emoji");
  anna.press("😀");
  anna.ask({"paste", photo("beach_house"), photo("home_office"), photo("glass_frost"), photo("executive_office"),
            photo("conference_room")});
  anna.sees("take-back");  // nothing is sent by Ctrl+V
  anna.keep("chat-09-pasted");
  anna.type("\n");
  ben.sees("Anna Berger: Photo · Look, @Ben Okafor 😀");
  ben.press("chat");
  ben.sees("+1");
  ben.keep("chat-10-photos");
  anna.ask({"paste", "/nothing/there"});
  anna.press("take-back");
  EXPECT_TRUE(waitFor([&] { return anna.ask({"focus"}) == app::Value("chat-field"); }));
  anna.ask({"paste", "/nothing/there"});
  anna.sees("take-back");
  anna.type("\n");
  anna.sees("Couldn't upload attachment");
}

TEST_F(Chat, MessagesAreAnsweredChangedAndTakenBack) {
  join(ben, "ben");  // the host
  join(anna, "anna");
  anna.press("chat");
  ben.press("chat");
  ben.fill("chat-field", "We meet at nine\n");
  anna.sees("We meet at nine");
  ben.press("chat-more");
  ben.press("Pin for everyone");
  anna.sees("Pinned message");
  ben.sees("Pinned message");
  letPass(500ms);  // the menu has faded out
  ben.press("chat-more");
  ben.press("Edit");
  ben.sees("Editing message");
  ben.type(" thirty\n");
  anna.sees("We meet at nine thirty");
  anna.sees("edited");

  anna.press("Reply");
  anna.sees("Replying to Ben Okafor");
  anna.keep("chat-08-reply");
  anna.type("I can't\n");
  ben.sees("I can't");
  anna.seesNoMore("Replying to Ben Okafor");
  anna.press("chat-more");
  anna.press("Delete");
  anna.sees("Delete this message for everyone?");
  anna.press("Delete");
  ben.sees("This message was deleted");
  ben.keep("chat-08-deleted");
  ben.press("unpin");
  anna.seesNoMore("Pinned message");

  anna.press("chat-menu");
  anna.press("Bookmarked");
  anna.sees("No bookmarked messages");
  anna.seesNoMore("chat-field");
  anna.keep("chat-08-bookmarks");
  anna.press("panel-back");
  anna.sees("Message everyone…");
  anna.press("panel-close");
  server.act("member/say", {{"meeting", "stand-up"}, {"user", "ben"}, {"to", "anna"}, {"text", "Why not?"}});
  anna.sees("Ben Okafor · Message privately: Why not?");
  anna.keep("chat-05-closed");
  anna.press("chat");
  anna.sees("u:2");
  anna.keep("chat-05-unread");
}

TEST_F(Chat, AHostDecidesWhoIsWrittenTo) {
  join(ben, "ben");  // the host
  join(anna, "anna");
  anna.press("chat");
  anna.sees("Message everyone…");
  ben.press("chat");
  ben.press("chat-menu");
  ben.keep("chat-13-menu");
  ben.press("Host and co-hosts");
  anna.sees("You can only message the host and co-hosts.");
  anna.press("new-chat");
  anna.sees("Ben Okafor");
  anna.keep("chat-13-only-hosts");
}

/// The browser only notes what it was given. The desktop compares the press's time with the latest one.
TEST(FileInChat, ComesBeforeTheMeetingUnlessOneHasGoneOn) {
  const TempFolder folder;
  std::filesystem::create_directory(folder / "applications");
  std::ofstream(folder / "applications/browser.desktop") << "[Desktop Entry]\nType=Application\nName=Browser\n"
                                                            "StartupNotify=true\nExec=sh "
                                                         << folder / "browser" << "\n";
  std::ofstream(folder / "mimeapps.list") << "[Default Applications]\nx-scheme-handler/http=browser.desktop\n";
  std::ofstream(folder / "browser")
      << "cd " << folder / ""
      << "; echo \"$GDK_BACKEND $DESKTOP_STARTUP_ID $XDG_ACTIVATION_TOKEN\" >new; mv new given\n";
  const std::string client = folder / "client";
  std::ofstream(client) << "#!/bin/sh\nXDG_CONFIG_HOME=" << folder / "" << " XDG_DATA_HOME=" << folder / "" << " exec "
                        << Person::client() << "/clienthost\n";
  std::filesystem::permissions(client, std::filesystem::perms::owner_all);

  PracticeServer server;
  Person anna(server, {.program = client});
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("chat");
  server.act("member/say", {{"meeting", "stand-up"}, {"user", "Mira Holm"}, {"file", "document"}});
  anna.sees("chat-file");
  server.act("rest/silence", {{"seconds", 2}});
  anna.press("chat-file");
  const auto goesOnAt = guint32(g_get_monotonic_time() / 1000);
  anna.fill("chat-field", "Thank you");

  const std::string given = folder / "given";
  ASSERT_TRUE(waitFor([&] { return std::filesystem::exists(given); }));
  std::string start;
  std::getline(std::ifstream(given), start);
  std::smatch found;
  ASSERT_TRUE(std::regex_match(start, found, std::regex(" (.+_TIME([0-9]+)) \\1"))) << start;
  EXPECT_GT(gint32(goesOnAt - guint32(std::stoul(found[2]))), 0);
}

/// Anna's microphone hears her loudspeakers.
TEST(SoundInChat, IsHeardByNobodyElse) {
  Desktop::start();
  static const int echo = std::system(
      "pactl load-module module-loopback source=speaker_a.monitor sink=wire_a latency_msec=40 adjust_time=0 "
      ">/dev/null");
  ASSERT_EQ(echo, 0);
  const TempFolder folder;
  const std::string drums = folder / "drums.mp3", rhythm = "gt(sin(7*t)+sin(11.3*t)+sin(17.9*t)\\,0)";
  ASSERT_EQ(
      std::system(("ffmpeg -v error -f lavfi -i 'aevalsrc=0.4*(random(0)-0.5)*" + rhythm + ":d=60' " + drums).c_str()),
      0);
  PracticeServer server;
  Person anna(server), ben(server);
  const auto choose = [](Person& person, const char* what) {
    person.press("microphone-menu");
    person.press(what);
    person.seesNoMore(what);
  };
  for (const auto& [person, name, speaker] :
       {std::tuple(&anna, "anna", "speaker_a"), std::tuple(&ben, "ben", "speaker_b")}) {
    person->signIn(name);
    person->join("stand-up");
    choose(*person, speaker);
  }
  server.act("member/mute", {{"meeting", "stand-up"}, {"user", "Mira Holm"}, {"muted", "true"}});
  anna.press("microphone");
  anna.press("chat");
  anna.ask({"paste", drums});
  anna.sees("take-back");
  anna.type("\n");
  anna.press("chat-play");
  anna.sees("0:03");  // by now, the client knows the echo

  const auto isHeard = [&] { return *ben.ask({"pitch of", "Anna Berger"}).as<std::int64_t>() > 100; };
  int times = 0;
  for (int i = 0; i < 15; ++i) times += isHeard();
  EXPECT_LT(times, 5) << "a busy machine lets a little of the echo through, but not so much";
  choose(anna, "Original sound for musicians");  // with all that the microphone hears
  EXPECT_TRUE(waitFor(isHeard));
}

}  // namespace
