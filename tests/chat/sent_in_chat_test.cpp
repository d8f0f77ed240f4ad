// What people send in the chat of a meeting, with a real server, a real sound system and the files themselves.
#include <filesystem>

#include "data/repositories/livekit_repository.h"
#include "first_meeting/client.h"
#include "media/desktop.h"
#include "ui/widgets/room/chat/chat_message_list.h"

using namespace std::chrono_literals;

namespace app {
namespace {

// Puts a chat list on screen for a meeting that counts as joined, without passing through the
// screens that join one. SetUp fetches a token from the server, hands the joined state to a room
// notifier of its own and connects the web socket with the chat token of the same answer. Only
// then is the list shown, so it finds room and socket in place.
class SentInChat : public ClientTest {
 protected:
  void SetUp() override {
    Desktop::start();
    signIn();
    const auto token = await(LiveKitRepository().generateToken("stand-up", {.participantName = "anna"}));
    ASSERT_TRUE(token);
    const RoomState joined{.phase = RoomState::Phase::connected, .meetingUuid = "stand-up", .token = *token};
    const auto room = std::make_shared<Room>();
    room->set(joined);
    room_ = roomNotifierProvider.replace([room] { return room; });
    webSocketNotifierProvider()->connect({.chatToken = *token->chatToken, .meetingId = "stand-up"});
    show(ui::row(0, {ui::make<ChatMessageList>("stand-up")}).css("room"), {900, 700});
  }
  void TearDown() override {
    // The base class goes first, so the replaced room is still there while it tears down.
    ClientTest::TearDown();
    room_ = {};
  }
  // Speaks as somebody other than the anna of the token, so what appears has come in by way of the
  // server.
  void sends(const char* file) {
    server->act("member/say", {{"meeting", "stand-up"}, {"user", "Mira Holm"}, {"file", file}});
  }
  // Lets the window come to rest before the picture is taken. The surface is the caller's to
  // destroy, and a file of the same name is written over.
  void keep(const char* name) {
    std::filesystem::create_directories("build/pictures");
    driver::settle();
    cairo_surface_t* picture = driver::picture(window);
    cairo_surface_write_to_png(picture, (std::string("build/pictures/") + name + ".png").c_str());
    cairo_surface_destroy(picture);
  }

 private:
  // Makes set callable from outside, so that SetUp can put the joined state in directly.
  struct Room : RoomNotifier {
    using RoomNotifier::set;
  };
  Subscription room_;
};

TEST_F(SentInChat, AFilmPlaysAboveThePage) {
  sends("film");
  click("chat-film");
  ASSERT_TRUE(sees("film-player"));
  EXPECT_TRUE(reads("0:01"));
  EXPECT_TRUE(reads("0:08"));
  keep("chat-film");
  // Lands in the middle of the bar: half of 0:08 is 0:04.
  click("seek-bar");
  EXPECT_TRUE(reads("0:04"));
  click("film");  // pauses
  keep("chat-film-paused");
  click("film-close");
  EXPECT_TRUE(gone("film-player"));
}

TEST_F(SentInChat, ASoundPlaysOnOutOfSight) {
  sends("sound");
  click("chat-play");
  EXPECT_TRUE(reads("0:01"));
  keep("chat-sound");
  click("seek-bar");  // it is short, and doesn't say how short
  EXPECT_TRUE(reads("0:04"));
  const auto chat = chatNotifierProvider("stand-up");
  chat->open("u:2");  // whispers to somebody meanwhile
  EXPECT_TRUE(gone("chat-play"));
  letPass(1s);
  chat->open("");
  // Two readings will do, as the exact second depends on how long the steps before it took.
  EXPECT_TRUE(waitFor([&] { return isShown("0:06") || isShown("0:07"); }));
  click("chat-play");
}

TEST_F(SentInChat, ASoundThatIsNoneCanBeTriedAgain) {
  const auto sound = ChatSounds().of({.url = server->api() + "/public/config"}, chatLinksProvider("stand-up"));
  // The second round shows that a failure doesn't block the next try: the count has to go from 1
  // to 2.
  for (int failures = 1; failures <= 2; ++failures) {
    spawn(sound->toggle());
    EXPECT_TRUE(waitFor([&] { return sound->state().failures == failures; }));
    EXPECT_FALSE(sound->state().loading || sound->canSeek());
  }
}

TEST_F(SentInChat, NothingIsLeftOfWhatIsDeletedForEveryone) {
  const auto chat = chatNotifierProvider("stand-up");
  chat->write("A secret for https://a.example/plans");
  ASSERT_TRUE(chat->submit());
  EXPECT_TRUE(sees("link-card"));
  EXPECT_TRUE(sees("chat-seen"));  // the server has it
  click("chat-more");
  clickText(texts.commonEdit);
  EXPECT_TRUE(waitFor([&] { return chat->state().draft().editing != nullptr; }));
  // Drops the edit, so the message is deleted with the text it was sent with.
  chat->cancelContext();
  EXPECT_TRUE(waitFor([&] { return !isShown(texts.commonEdit); }));  // the menu fades out
  click("chat-more");
  clickText(texts.commonDelete);
  EXPECT_TRUE(reads(texts.chat_deleteConfirm));
  keep("chat-delete");
  click("confirm");
  EXPECT_TRUE(reads(texts.chat_deleted));
  // Needs no waiting: once the notice of the deletion can be read, card and text must have gone
  // with it.
  EXPECT_FALSE(find("link-card"));
  EXPECT_FALSE(isShown("*secret*"));
}

TEST_F(SentInChat, APhotoOpensLarge) {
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
