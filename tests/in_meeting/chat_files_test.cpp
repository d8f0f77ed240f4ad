// What people send in the chat of a meeting, with a real server, a real sound system and the files themselves.
#include <filesystem>

#include "data/repositories/livekit_repository.h"
#include "first_meeting/client.h"
#include "media/desktop.h"
#include "ui/widgets/room/chat/chat_message_list.h"

using namespace std::chrono_literals;

namespace app {
namespace {

// Shows the chat's message list alone in a window, without the page of the meeting around it. The
// token is a real one from the server, while the room's state is set by hand to connected, so that
// the list takes the meeting as joined.
class ChatFiles : public ClientTest {
 protected:
  void SetUp() override {
    Desktop::start();
    signIn();
    const auto token = await(LiveKitRepository().generateToken("stand-up", {.participantName = "anna"}));
    ASSERT_TRUE(token);
    const RoomState joined{.phase = RoomState::Phase::connected, .meetingUuid = "stand-up", .token = *token};
    const auto room = std::make_shared<Room>();
    room->set(joined);
    // Holds for as long as room_ keeps the subscription, which TearDown gives up after the base
    // class has cleaned up.
    room_ = roomNotifierProvider.replace([room] { return room; });
    webSocketNotifierProvider()->connect({.chatToken = *token->chatToken, .meetingId = "stand-up"});
    show(ui::row(0, {ui::make<ChatMessageList>("stand-up")}).css("room"), {900, 700});
  }
  void TearDown() override {
    ClientTest::TearDown();
    room_ = {};
  }
  void sends(const char* file) {
    server->act("member/say", {{"meeting", "stand-up"}, {"user", "Mira Holm"}, {"file", file}});
  }
  void keep(const char* name) {
    std::filesystem::create_directories("build/pictures");
    driver::settle();
    cairo_surface_t* picture = driver::picture(window);
    cairo_surface_write_to_png(picture, (std::string("build/pictures/") + name + ".png").c_str());
    cairo_surface_destroy(picture);
  }

 private:
  // Makes set() public, so that SetUp can put the room straight into a state.
  struct Room : RoomNotifier {
    using RoomNotifier::set;
  };
  Subscription room_;
};

TEST_F(ChatFiles, AFilmPlaysAboveThePage) {
  sends("film");
  click("chat-film");
  ASSERT_TRUE(sees("film-player"));
  EXPECT_TRUE(reads("0:01"));
  EXPECT_TRUE(reads("0:08"));
  keep("chat-film");
  // The film lasts 8 seconds, so a press in the middle of the bar leads to 0:04.
  click("seek-bar");
  EXPECT_TRUE(reads("0:04"));
  click("film");  // pauses
  keep("chat-film-paused");
  click("film-close");
  EXPECT_TRUE(gone("film-player"));
}

TEST_F(ChatFiles, ASoundPlaysOnOutOfSight) {
  sends("sound");
  click("chat-play");
  EXPECT_TRUE(reads("0:01"));
  keep("chat-sound");
  const auto chat = chatNotifierProvider("stand-up");
  // The list now shows another conversation and the player's button is gone; that 0:02 is read
  // after coming back shows that the sound went on meanwhile.
  chat->open("u:2");  // whispers to somebody meanwhile
  EXPECT_TRUE(gone("chat-play"));
  letPass(1s);
  chat->open("");
  EXPECT_TRUE(reads("0:02"));
  click("chat-play");
}

TEST_F(ChatFiles, APhotoOpensLarge) {
  sends("photo");
  click("chat-photo");
  ASSERT_TRUE(reads("1 / 1"));
  letPass(500ms);
  keep("chat-photo");
  click("gallery-close");
  EXPECT_TRUE(gone("chat-gallery"));
}

}  // namespace
}  // namespace app
