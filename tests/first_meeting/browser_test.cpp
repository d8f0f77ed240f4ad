// The client in a meeting with a browser that uses LiveKit's own JavaScript client.
#include "support/person.h"

namespace {

/// Somebody in Chromium: see browser_guest.mjs.
class BrowserGuest {
 public:
  // The child gets what it needs to join as arguments. After that the two talk in lines: orders go
  // in through its standard input, reports come back through its standard output.
  BrowserGuest(const PracticeServer& server, const char* meeting, const char* passcode, const char* person)
      : browser_(g_subprocess_new(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDIN_PIPE | G_SUBPROCESS_FLAGS_STDOUT_PIPE),
                                  nullptr, "node", "tests/first_meeting/browser_guest.mjs", server.api().c_str(),
                                  meeting, passcode, person, nullptr)),
        said_(g_data_input_stream_new(g_subprocess_get_stdout_pipe(browser_))) {}
  BrowserGuest(const BrowserGuest&) = delete;
  // Closing the input comes first, since its end is the only sign given here that the child should
  // finish. The wait then blocks until it has. The pipe ends belong to the subprocess, so only the
  // reader and the subprocess itself are released.
  ~BrowserGuest() {
    g_output_stream_close(g_subprocess_get_stdin_pipe(browser_), nullptr, nullptr);
    g_subprocess_wait(browser_, nullptr, nullptr);
    g_object_unref(said_);
    g_object_unref(browser_);
  }

  /// What is seen and heard of the person now.
  std::string perceives() {
    // This blocks until a whole line is there. At the end of the output it gives null, which
    // becomes a text of its own, so that a comparison fails legibly.
    char* line = g_data_input_stream_read_line(said_, nullptr, nullptr, nullptr);
    const std::string text = line ? line : "the browser has ended";
    g_free(line);
    return text;
  }
  void does(const std::string& what) {
    // The added byte is the line break, which ends the order.
    g_output_stream_write_all(g_subprocess_get_stdin_pipe(browser_), (what + "\n").c_str(), what.size() + 1, nullptr,
                              nullptr, nullptr);
  }

 private:
  GSubprocess* browser_;
  GDataInputStream* said_;
};

TEST(Browser, TheClientAndABrowserSeeAndHearEachOther) {
  PracticeServer server;
  Person anna(server);
  anna.fill("name", "anna");
  anna.fill("password", "practice\n");
  anna.reaches("/home");
  anna.ask({"cameras", "Colour bars"});
  anna.ask({"microphones", "Humming"});
  anna.follow("zunaro://join/budget");
  anna.fill("passcode", "246810\n");
  anna.sees("Audio & Video Settings");
  anna.press("camera");
  anna.press("microphone");
  anna.press("join");
  anna.sees("leave");
  anna.seesNoMore("joining");
  anna.press("microphone-menu");
  anna.press("Original sound for musicians");  // a tone alone is noise

  BrowserGuest browser(server, "budget", "246810", "Anna Berger");
  std::string perceived;
  // Each try takes one more line, so older reports are worked through in turn. The last one read
  // is what a failure prints.
  EXPECT_TRUE(waitFor(
      [&] { return (perceived = browser.perceives()) == "white yellow cyan green magenta red blue, moving, 440 Hz"; },
      std::chrono::seconds(60)))
      << perceived;

  const auto isRed = [&] {  // or blue; the camera's encoder leaves a little of everything
    // It stays 0, which counts as neither colour, if the answer can't be parsed. "#f01020" gives
    // red 240 and blue 32, hence 1; "#1010f0" gives 0; "#808080" gives -1.
    unsigned colour = 0;
    sscanf(anna.ask({"colour of", "Browser"}).as<std::string>()->c_str(), "#%x", &colour);
    const unsigned red = colour >> 16, blue = colour & 255;
    return red > 200 && blue < 60 ? 1 : blue > 200 && red < 60 ? 0 : -1;
  };
  // Red, blue and red again, because a picture that stands still would pass a single check.
  for (const int red : {1, 0, 1}) EXPECT_TRUE(waitFor([&] { return isRed() == red; }));
  EXPECT_TRUE(waitFor([&] { return std::abs(*anna.ask({"pitch of", "Browser"}).as<std::int64_t>() - 880) < 5; },
                      std::chrono::seconds(10)));
  anna.keep("22-with-a-browser");

  browser.does("hide");  // the server sends tiny pictures then
  EXPECT_TRUE(waitFor([&] { return isRed() < 0; }));
  browser.does("encrypt");
  anna.sees("Encrypted: no picture or sound here");
  EXPECT_LT(isRed(), 0);
  EXPECT_EQ(*anna.ask({"pitch of", "Browser"}).as<std::int64_t>(), 0);
}

}  // namespace
