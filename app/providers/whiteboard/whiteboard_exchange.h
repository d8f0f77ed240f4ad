// Carries what is done on the whiteboard between the people in a meeting. People come later, and a lost connection
// takes packets with it. So everybody also repeats what they have done.
//
//   exchange_.send(op);
//   exchange_.catchUp();    after a lost connection
#pragma once

#include <set>

#include "data/models/whiteboard_wire.h"
#include "providers/room/room_provider.h"

namespace app {

class WhiteboardExchange : public Lifetime {
 public:
  struct Board {
    std::function<void(WbOp)> take;               ///< somebody else has done this
    std::function<void()> miss;                   ///< something has come of which nobody knows who did it
    std::function<std::vector<WbOp>()> toRepeat;  ///< what the user has done and others may lack
  };
  WhiteboardExchange(std::shared_ptr<RoomNotifier> room, Board board);

  void send(const WbOp& op);
  /// Repeats what the user has done, and asks the others to do the same.
  void catchUp();
  /// Somebody has left, and won't complete their stroke.
  void forget(const std::string& identity) { assembler_.forget(identity); }

 private:
  void receive(const media::DataPacket& packet);
  void answer();
  void askAndRepeat();
  void repeat(const std::vector<std::string>& to = {});
  void sendPackets(const WbOp& op, const std::vector<std::string>& to = {});
  Task<void> sendQuickCopy(WbOp op);

  const std::shared_ptr<RoomNotifier> room_;
  const Board board_;
  WbChunkAssembler assembler_;
  std::set<std::string> asking_;  // who waits for a repetition; "" is somebody unknown
  struct {
    Timer answer, catchUp;
  } next_;
  Subscription packets_, newcomers_;
};

}  // namespace app
