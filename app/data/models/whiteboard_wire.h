// The packets by which the clients in a meeting tell each other what happens on the whiteboard. Each is a JSON object.
//
//   for (const std::string& packet : wbPacketsOf(op)) room->sendData(kWbTopic, packet, true);
//   room->onData(kWbTopic, [this](const media::DataPacket& packet) {
//     if (auto op = assembler_.feed(packet.data, packet.sender)) ...
//   });
#pragma once

#include <chrono>
#include <map>
#include <string_view>

#include "data/models/whiteboard_ops.h"

namespace app {

constexpr const char* kWbTopic = "wb";           ///< operations, sent reliably
constexpr const char* kWbLiveTopic = "wb.live";  ///< unfinished strokes and cursors, sent fast

/// To be sent in this order. Long strokes and erasures come in pieces, each small enough for the media server.
std::vector<std::string> wbPacketsOf(const WbOp& op);

/// Reads operations, and puts strokes together from their pieces.
class WbChunkAssembler {
 public:
  using Clock = std::chrono::steady_clock;

  /// The operation, if this packet completes one. Its author is the sender, whatever the packet says.
  std::optional<WbOp> feed(std::string_view packet, const std::string& sender, Clock::time_point now = Clock::now());
  /// Drops the unfinished strokes of somebody who has left.
  void forget(const std::string& sender);
  void clear() { partials_.clear(); }

 private:
  struct Partial {
    WbOp stroke;                                          // without its points
    std::map<std::int64_t, std::vector<WbPoint>> pieces;  // by number
    std::optional<std::int64_t> last;
    std::size_t points = 0;
    Clock::time_point touched;
  };
  Partial& partialOf(const std::string& sender, const WbOp& piece);

  std::map<std::pair<std::string, std::string>, Partial> partials_;  // by sender and stroke
};

/// What somebody has added to the stroke that they are drawing. It becomes an operation with the same id.
struct WbLivePacket {
  std::string id;
  WbStroke stroke;              ///< only with the new points
  std::int64_t startIndex = 0;  ///< how many came before them
  bool done = false;

  std::string toText() const;
  bool operator==(const WbLivePacket&) const = default;
};

struct WbCursorPacket {
  std::optional<WbPoint> position;  ///< none: it has left the board
  bool drawing = false;

  std::string toText() const;
  bool operator==(const WbCursorPacket&) const = default;
};

/// Nothing (monostate) if it is damaged.
std::variant<std::monostate, WbLivePacket, WbCursorPacket> readWbLive(std::string_view packet);

/// Somebody else's cursor, as it is shown.
struct WbRemoteCursor {
  std::string identity, name;
  WbPoint position;
  bool drawing = false;
  bool operator==(const WbRemoteCursor&) const = default;
};

}  // namespace app
