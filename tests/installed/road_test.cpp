// A meeting with the client as people install it, and with all that it reads there. build/pictures/ keeps what they
// saw.
#include "media/capture/microphone.h"
#include "media/desktop.h"
#include "support/person.h"

namespace {

/// Puts it into this folder by the project's own rule. Only the application module is another: the one with the hand.
std::string install(const TempFolder& folder) {
  namespace fs = std::filesystem;
  const fs::path client = Person::client(), build = client.parent_path().parent_path();
  const std::string module = folder / "lib/qarn-meeting/libclientcore.so";
  // The component has all of it, and leaves alone what the build folder knows of a real installation.
  const std::string rule = "cmake --install " + build.string() + " --component Unspecified --prefix ";
  if (std::system((rule + folder / "" + " >/dev/null").c_str()) != 0)
    throw std::runtime_error("the client can't be installed");
  fs::remove(module);
  fs::create_symlink(client / "libclientcore.so", module);
  return folder / "bin/qarn-meeting";
}

TEST(InstalledClient, HasEmojiBackgroundsAndChimes) {
  Desktop::start();
  PracticeServer server;
  const TempFolder folder;
  Person anna{server, {.program = install(folder)}};
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("chat");
  anna.press("chat-emoji");
  anna.press("😀");
  anna.keep("installed-1-emoji");

  anna.ask({"cameras", "Red camera"});  // nobody is in its picture, so that all of it becomes background
  anna.press("more");
  anna.press("Settings");
  anna.press("Video & effects");
  anna.press("Conference Room");
  anna.seesColour("own-picture", 0x606C74);
  anna.keep("installed-2-background");

  media::Microphone ear(std::make_shared<media::Processing>(), [](const media::DeviceError&) {});
  await(ear.use({.elements = "pulsesrc device=@DEFAULT_MONITOR@"}));
  await(ear.turnOn());
  const auto isHeard = [&] { return ear.level() > 0.02; };
  server.act("member/mute", {{"user", "Mira Holm"}});
  EXPECT_TRUE(waitFor([&] { return !isHeard(); }));
  server.act("member/hand", {{"user", "Mira Holm"}});
  EXPECT_TRUE(waitFor(isHeard));
}

}  // namespace
