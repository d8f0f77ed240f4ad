// Somebody in a meeting of a practice server, with a chat of their own: several in one test are several people.
#pragma once

#include "data/repositories/livekit_repository.h"
#include "providers/chat/chat_provider.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {

// The constructor signs in, fetches a token, connects the channel and marks the room as connected;
// chat comes last because it is given all of these. It doesn't wait for the history, so call
// isReady before comparing messages. A test may replace chat alone to imitate leaving and coming
// back.
struct ChatMember {
  /// Guests have no account.
  ChatMember(PracticeServer& server, const char* name, bool isGuest = false)
      : device(server.api(), false, std::chrono::seconds(10)) {
    if (!isGuest) device.signIn(name);
    LiveKitTokenRequest request{.participantName = name};
    if (isGuest) request.guestParticipantId = name;
    const auto token = await(LiveKitRepository(device.client).generateToken("stand-up", request)).value();
    channel = std::make_shared<WebSocketNotifier>(server.realtime(), device.session);
    channel->connect({.chatToken = *token.chatToken,
                      .guestName = isGuest ? name : "",
                      .meetingId = "stand-up",
                      .participantId = isGuest ? *token.participantId : ""});
    if (!isGuest) waitFor([&] { return channel->state().isConnected(); });  // an account always has the channel
    room->set({.phase = RoomState::Phase::connected, .meetingUuid = "stand-up", .token = token});
    chat = std::make_shared<ChatNotifier>("stand-up", ChatDependencies{room, channel, device.client, nullptr});
  }

  bool isReady() const {
    return waitFor([&] { return channel->state().isConnected() && !chat->state().loading; });
  }
  // An empty peer means everyone. The conversation stays open afterwards, so whatever is written
  // next goes there too.
  void say(const std::string& text, const std::string& peer = "") const {
    chat->open(peer);
    chat->write(text);
    EXPECT_TRUE(chat->submit());
  }
  const std::string& id() const { return chat->state().myChatId; }
  /// The messages of people, one text each: what it says, or that it is on its way.
  std::vector<std::string> reads() const {
    std::vector<std::string> lines;
    for (const ChatMessage& said : chat->state().messages) {
      // An edit that is still on its way is read with its new text, and as sending.
      const ChatMessage message = chat->state().shown(said);
      if (message->isSystem()) continue;
      lines.push_back((message->pending ? "(sending) " : "") + (message->deleted ? "(deleted)" : message->content));
    }
    return lines;
  }
  // Compares the whole list in order, so a message that comes twice fails too. After a timeout the
  // second comparison is there to print both lists.
  bool comesToRead(const std::vector<std::string>& lines, std::chrono::milliseconds limit = std::chrono::seconds(20)) {
    const bool same = waitFor([&] { return reads() == lines; }, limit);
    if (!same) EXPECT_EQ(reads(), lines);
    return same;
  }
  // Matches the stored text, so a message with a pending edit is found by its old one. It throws
  // if there is none: wait for the text first.
  ChatMessage find(const std::string& text) const {
    for (const ChatMessage& message : chat->state().messages)
      if (message->content == text) return message;
    throw std::runtime_error("nobody says " + text);
  }

  ::Device device;
  std::shared_ptr<ValueNotifier<RoomState>> room = std::make_shared<ValueNotifier<RoomState>>();
  std::shared_ptr<WebSocketNotifier> channel;
  std::shared_ptr<ChatNotifier> chat;
};

}  // namespace app
