// First starts where the desktop isn't ready yet.
#include <fstream>

#include "support/person.h"
#include "support/wallet.h"

namespace {

/// After an update of the system, GStreamer looks through its plug-ins, which may take long.
TEST(FirstStart, TheWindowAnswersWhilePluginsAreLookedThrough) {
  const TempFolder folder;
  // The scanner below waits for the file `end`, so the test decides how long the search lasts.
  const std::string scanner = folder / "scanner", end = folder / "end";
  std::ofstream(folder / "libgstnew.so") << "no plug-in, but GStreamer has to find that out";
  // Once released, the script replaces itself with GStreamer's real scanner and passes its
  // arguments on, so the search finishes properly.
  std::ofstream(scanner)
      << "#!/bin/sh\nuntil [ -e " << end << " ]; do sleep 0.05; done\n"
      << "exec \"$(pkg-config --variable=pluginscannerdir gstreamer-1.0)/gst-plugin-scanner\" \"$@\"\n";
  std::filesystem::permissions(scanner, std::filesystem::perms::owner_all);
  // Both are set before the server and the client are started, which inherit them, and removed
  // afterwards so that later tests don't.
  g_setenv("GST_PLUGIN_SCANNER", scanner.c_str(), TRUE);
  g_setenv("GST_PLUGIN_PATH", (folder / "").c_str(), TRUE);
  PracticeServer server;
  Person anna(server);
  g_unsetenv("GST_PLUGIN_SCANNER");
  g_unsetenv("GST_PLUGIN_PATH");

  anna.signIn("anna");
  // A call sent before the client listens for it would be lost.
  waitFor([&] { return app::toJsonText(server.look("realtime")).contains("/user/queue/ring"); });
  server.act("ring", {{"meeting", "interview"}});
  anna.press("ring-decline");  // it is seen, and will be heard
  anna.follow("zunaro://join/stand-up");
  anna.sees("Preparing devices");
  // Creating the file is enough to let the scanner go on.
  std::ofstream(end) << "";
  anna.sees("Your camera is turned off");
}

TEST(FirstStart, WhoWantsNoWalletOnKdeIsToldAndAskedAgainAtTheNextSignIn) {
  PracticeServer server;
  // The client is given this bus, where it meets the test's wallet instead of the desktop's.
  const MessageBus bus;
  const Wallet wallet(bus);
  Person anna(server, {.bus = bus.address()});
  anna.fill("name", "anna");
  anna.fill("password", "practice\n");
  anna.sees("Login succeeded but session could not be saved on this device.");
  EXPECT_EQ(wallet.questions, 1);
  anna.press("submit");
  EXPECT_TRUE(waitFor([&] { return wallet.questions == 2; }));
}

}  // namespace
