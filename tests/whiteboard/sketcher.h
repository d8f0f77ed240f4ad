// Somebody in a meeting of a practice server with a whiteboard of their own: several in one test are several people.
#pragma once

#include "data/repositories/livekit_repository.h"
#include "providers/whiteboard/whiteboard_drawing.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {

/// Ben is the host of "stand-up".
struct Sketcher {
  // The order of the assignments matters: the room is made while both replacements are still held,
  // and dependencies() copies room and channel, so the board may come only after them.
  Sketcher(PracticeServer& server, const char* name) : device(server.api(), false, std::chrono::seconds(10)) {
    device.signIn(name);
    // The room takes what it needs when it is made.
    const auto client =
        liveKitRepositoryProvider.replace([this] { return std::make_shared<LiveKitRepository>(device.client); });
    const auto service = liveKitServiceProvider.replace([] { return std::make_shared<LiveKitService>(); });
    room = std::make_shared<RoomNotifier>();
    channel = std::make_shared<WebSocketNotifier>(server.realtime(), device.session);
    board = std::make_shared<WhiteboardController>("stand-up", dependencies());
    hand = std::make_shared<WhiteboardDrawing>(board);
    // Comes last, once the board exists, so that the board is there before the room and the
    // channel connect.
    join();
  }
  WhiteboardDependencies dependencies() const {
    return {room, channel, device.client, std::make_shared<MeetingEvents>("stand-up", channel)};
  }
  // Takes the chat token for the channel from the state of the connected room, hence the room
  // first. The assertions need a function that returns void, which a constructor is not; a failure
  // ends only this function.
  void join() const {
    await(room->connect({.meetingUuid = "stand-up"}));
    ASSERT_TRUE(room->state().isLive());
    channel->connect({.chatToken = room->state().token->chatToken.value_or("")});
    ASSERT_TRUE(waitFor([&] { return channel->state().isConnected(); }));
  }

  void draw(WbPoint from, WbPoint to) const {
    hand->setTool(WbTool::pen);
    // A stroke of two points; equal points make a dot.
    hand->beginStroke(from), hand->extendStroke(to), hand->endStroke();
  }
  void erase(WbPoint from, WbPoint to) const {
    hand->setTool(WbTool::eraser);
    hand->beginStroke(from), hand->extendStroke(to), hand->endStroke();
  }
  // Only ids count here, in no order of drawing, so two boards with the same marks compare as
  // equal.
  std::set<std::string> marks() const {
    std::set<std::string> ids;
    for (const WbMark& mark : board->state().marks) ids.insert(mark->id);
    return ids;
  }
  // Waits for exactly `count` marks, not for at least so many, and reports the number found if
  // that fails.
  bool comesToSee(std::size_t count, std::chrono::milliseconds limit = std::chrono::seconds(20)) const {
    const bool same = waitFor([&] { return marks().size() == count; }, limit);
    if (!same) EXPECT_EQ(marks().size(), count);
    return same;
  }

  ::Device device;
  std::shared_ptr<RoomNotifier> room;
  std::shared_ptr<WebSocketNotifier> channel;
  std::shared_ptr<WhiteboardController> board;
  std::shared_ptr<WhiteboardDrawing> hand;
};

}  // namespace app
