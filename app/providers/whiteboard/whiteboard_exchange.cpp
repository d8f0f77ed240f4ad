#include "providers/whiteboard/whiteboard_exchange.h"

using namespace std::chrono_literals;

namespace app {

/// Asks others to repeat what they have done.
constexpr const char* kQuestion = R"({"t":"again"})";
constexpr auto kAnswerPause = 1s;       // between two answers, as each has everything
constexpr auto kCatchUpPause = 2s;      // right after a lost connection, what is sent may still be lost
constexpr auto kQuickCopyPause = 40ms;  // when the trouble that took the first packet may be over

WhiteboardExchange::WhiteboardExchange(std::shared_ptr<RoomNotifier> room, Board board)
    : room_(std::move(room)),
      board_(std::move(board)),
      packets_(room_->onData(kWbTopic, [this](const media::DataPacket& packet) { receive(packet); })),
      newcomers_(room_->onNewcomer([this](const media::Participant& newcomer) { repeat({newcomer.identity}); })) {}

void WhiteboardExchange::send(const WbOp& op) {
  sendPackets(op);
  if (!op.as<WbClear>()) spawn(sendQuickCopy(op));
}

void WhiteboardExchange::sendPackets(const WbOp& op, const std::vector<std::string>& to) {
  for (std::string& packet : wbPacketsOf(op)) room_->sendData(kWbTopic, std::move(packet), true, to);
}

/// If a reliable packet gets lost, it is sent anew only after a second. So each small operation is sent once more as a
/// fast packet.
Task<void> WhiteboardExchange::sendQuickCopy(WbOp op) {
  co_await sleepFor(kQuickCopyPause);
  auto packets = wbPacketsOf(op);
  if (packets.size() == 1) room_->sendData(kWbTopic, std::move(packets[0]), false);
}

void WhiteboardExchange::catchUp() {
  askAndRepeat();
  next_.catchUp.start(kCatchUpPause, [this] { askAndRepeat(); });
}

void WhiteboardExchange::askAndRepeat() {
  room_->sendData(kWbTopic, kQuestion, true);
  repeat();
}

void WhiteboardExchange::repeat(const std::vector<std::string>& to) {
  for (const WbOp& op : board_.toRepeat()) sendPackets(op, to);
}

void WhiteboardExchange::receive(const media::DataPacket& packet) {
  if (packet.data == kQuestion) {
    asking_.insert(packet.sender);
    return answer();
  }
  // Right after a lost connection the media client doesn't know yet who is who. All this will be asked for again. It
  // doesn't know people who have just left either, but what they did will be stored soon.
  if (packet.sender.empty()) return board_.miss();
  if (auto op = assembler_.feed(packet.data, packet.sender)) board_.take(std::move(*op));
}

void WhiteboardExchange::answer() {
  if (asking_.empty() || next_.answer.running()) return;
  const auto who = std::exchange(asking_, {});
  repeat(who.contains("") ? std::vector<std::string>() : std::vector(who.begin(), who.end()));
  next_.answer.start(kAnswerPause, [this] { answer(); });
}

}  // namespace app
