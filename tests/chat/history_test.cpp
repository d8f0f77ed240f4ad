// The chats of meetings that are over.
#include "data/datasources/chat_remote_datasource.h"
#include "data/repositories/livekit_repository.h"
#include "first_meeting/client.h"
#include "providers/chat/chat_history_provider.h"
#include "ui/widgets/shell/open_page.h"

namespace app {
namespace {

class PastChats : public ClientTest {
 protected:
  void keep(const char* name) {
    g_mkdir_with_parents("build/pictures", 0755);
    driver::settle();
    cairo_surface_t* picture = driver::picture(window);
    cairo_surface_write_to_png(picture, (std::string("build/pictures/") + name + ".png").c_str());
    cairo_surface_destroy(picture);
  }
};

TEST_F(PastChats, AreReadOnceTheServerAnswers) {
  signIn();
  server->act("rest/fail", {{"call", "GET /meetings/{m}/chat"}});
  openAt("/meetings/weekly/chat");
  EXPECT_TRUE(reads("Failed to load history"));
  keep("chat-16-failed");
  click("retry");
  EXPECT_TRUE(reads("This meeting has ended. The chat is read-only."));
  EXPECT_TRUE(gone("retry"));
  keep("chat-16-past");
  click("back");
  EXPECT_TRUE(reaches("/home"));

  openMeetingChatHistory(find("start"), {.meetingId = "weekly"}, "Weekly planning");
  EXPECT_TRUE(reads("Weekly planning"));
  EXPECT_TRUE(reads("This meeting has ended. The chat is read-only."));
  EXPECT_TRUE(waitFor([&] { return gtk_widget_get_allocated_width(find("chat-history")) == 560; }));
  keep("chat-16-past-dialog");
  click("back");
  EXPECT_TRUE(gone("chat-history"));
}

TEST_F(PastChats, OfThoseWhoOnlyCameAndWentAreEmpty) {
  signIn();
  const auto token = await(LiveKitRepository().generateToken("stand-up", {.participantName = "anna"}));
  ASSERT_TRUE(token);
  const auto history = await(chatRemoteDatasourceProvider()->getHistory({.meetingId = "stand-up"}));
  ASSERT_TRUE(history && !history->messages.empty());
  openAt("/meetings/stand-up/chat");
  EXPECT_TRUE(reads("No messages yet"));
}

}  // namespace
}  // namespace app
