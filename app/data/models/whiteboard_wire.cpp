/*
 * Cuts operations into packets small enough to send, puts strokes together again on the other
 * side, and reads and writes the short-lived packets for live strokes and cursors. wbPacketsOf
 * splits long strokes into numbered pieces and long erasures into independent ones; shapes, texts
 * and clears fit into one packet. WbChunkAssembler::feed keeps the pieces of a stroke by sender
 * and id until all are there. Live packets borrow the JSON form of a stroke under a kind of their
 * own.
 */
#include "data/models/whiteboard_wire.h"

#include <algorithm>

#include "core/utils/json.h"

namespace app {
namespace {

constexpr std::size_t kPointsInPiece = 200;
constexpr std::size_t kBytesOfIds = 10'000;  // with the rest, less than media::kLargestPacket
constexpr int kMostUnfinished = 20;          // strokes of one sender
constexpr auto kStaleAfter = std::chrono::seconds(15);

std::vector<std::string> piecesOf(const WbOp& op, const std::vector<WbPoint>& points) {
  std::vector<std::string> packets;
  WbOp piece{.id = op.id, .by = op.by, .epoch = op.epoch, .what = *op.as<WbStroke>()};
  auto& carried = std::get<WbStroke>(piece.what).points;
  std::size_t from = 0;
  // Runs at least once, so that a stroke without points still gives a packet. 450 points give
  // pieces 0, 1 and 2 with 200, 200 and 50 points, and only the last has "l" set.
  do {
    const std::size_t to = std::min(from + kPointsInPiece, points.size());
    carried.assign(points.begin() + static_cast<std::ptrdiff_t>(from),
                   points.begin() + static_cast<std::ptrdiff_t>(to));
    Value json = piece.toJson();
    auto& keys = std::get<ValueMap>(json);
    keys["k"] = static_cast<std::int64_t>(packets.size());
    keys["l"] = to == points.size();
    packets.push_back(toJsonText(json));
    from = to;
  } while (from < points.size());
  return packets;
}

std::vector<std::string> piecesOf(const WbOp& op, const std::vector<std::string>& ids) {
  std::vector<std::string> packets;
  WbOp piece{.id = op.id, .by = op.by, .epoch = op.epoch, .what = WbErase()};
  auto& carried = std::get<WbErase>(piece.what).ids;
  std::size_t bytes = 0;
  const auto pack = [&] {
    // Each packet is a complete erasure under the same operation id, so feed can pass it on
    // without waiting for the others.
    packets.push_back(toJsonText(piece.toJson()));
    carried.clear();
    bytes = 0;
  };
  for (const std::string& id : ids) {
    // Measured as JSON text, because quotes and escapes take room too; the 1 is for the comma.
    const std::size_t size = toJsonText(id).size() + 1;
    // The first condition keeps an id that is over the limit by itself from causing an empty
    // packet before it.
    if (bytes > 0 && bytes + size > kBytesOfIds) pack();
    carried.push_back(id);
    bytes += size;
  }
  if (!carried.empty()) pack();
  return packets;
}

}  // namespace

std::vector<std::string> wbPacketsOf(const WbOp& op) {
  if (const auto* stroke = op.as<WbStroke>()) return piecesOf(op, stroke->points);
  if (const auto* erase = op.as<WbErase>()) return piecesOf(op, erase->ids);
  return {toJsonText(op.toJson())};
}

WbChunkAssembler::Partial& WbChunkAssembler::partialOf(const std::string& sender, const WbOp& piece) {
  const auto found = partials_.find({sender, piece.id});
  if (found != partials_.end()) return found->second;
  auto oldest = partials_.end();
  int unfinished = 0;
  // Keys sort by sender and then by id, so the empty id marks the start of this sender's strokes.
  for (auto at = partials_.lower_bound({sender, ""}); at != partials_.end() && at->first.first == sender; ++at) {
    if (oldest == partials_.end() || at->second.touched < oldest->second.touched) oldest = at;
    ++unfinished;
  }
  // At the limit, the stroke that has waited longest for a piece gives way to the new one.
  if (unfinished >= kMostUnfinished) partials_.erase(oldest);
  Partial& partial = partials_[{sender, piece.id}];
  partial.stroke = piece;
  return partial;
}

std::optional<WbOp> WbChunkAssembler::feed(std::string_view packet, const std::string& sender, Clock::time_point now) {
  // There is no timer: stale strokes are dropped whenever the next packet comes, whoever sent it.
  std::erase_if(partials_, [&](const auto& entry) { return now - entry.second.touched > kStaleAfter; });
  const auto json = parseJson(packet);
  auto op = json ? WbOp::fromJson(*json) : std::nullopt;
  if (!op) return std::nullopt;
  // Replaces whatever author the packet names, since WbBoard decides by this field who may erase a
  // mark.
  op->by = sender;
  auto* stroke = std::get_if<WbStroke>(&op->what);
  if (!stroke) return op;

  // After a lost connection pieces may come twice, or some not at all.
  const auto* index = json->get<std::int64_t>("k");
  const std::int64_t number = index ? *index : 0;
  const auto* last = json->get<bool>("l");
  const bool isLast = last && *last;
  if (number < 0 || std::cmp_greater(number, kMostWbPoints)) return std::nullopt;
  // A stroke in a single piece needs no assembling.
  if (number == 0 && isLast) return op;
  // Taken out before partialOf copies the operation, so that the kept stroke holds only colour,
  // width and tool, and its points come from the pieces alone.
  auto points = std::exchange(stroke->points, {});
  Partial& partial = partialOf(sender, *op);
  partial.touched = now;
  if (isLast) partial.last = number;
  // Counted before the points are moved away. A piece that comes twice isn't inserted, and so
  // isn't counted again.
  const std::size_t count = points.size();
  if (partial.pieces.try_emplace(number, std::move(points)).second) partial.points += count;

  // The last piece may arrive before others. If its number is 2, three different pieces must be
  // there.
  const bool complete = partial.last && std::cmp_equal(partial.pieces.size(), *partial.last + 1);
  if (!complete && partial.points <= kMostWbPoints) return std::nullopt;
  // Also reached by an incomplete stroke with too many points, which is thereby dropped.
  const Partial whole = std::move(partials_.extract({sender, op->id}).mapped());
  if (whole.points > kMostWbPoints) return std::nullopt;
  op = whole.stroke;
  auto& all = std::get<WbStroke>(op->what).points;
  all.reserve(whole.points);
  for (const auto& [place, piece] : whole.pieces) all.insert(all.end(), piece.begin(), piece.end());
  return op;
}

void WbChunkAssembler::forget(const std::string& sender) {
  std::erase_if(partials_, [&](const auto& entry) { return entry.first.first == sender; });
}

std::string WbLivePacket::toText() const {
  // Reuses the form of a stroke and then removes author and epoch, which are mere defaults here;
  // WbLive::take is told the sender separately.
  Value json = WbOp{.id = id, .what = stroke}.toJson();
  auto& keys = std::get<ValueMap>(json);
  keys["t"] = "lv";
  keys["i"] = startIndex;
  if (done) keys["d"] = true;
  keys.erase("by");
  keys.erase("ep");
  return toJsonText(json);
}

std::string WbCursorPacket::toText() const {
  ValueMap json{{"t", "cu"}};
  if (position) json["p"] = ValueList{position->x, position->y};
  if (drawing) json["d"] = true;
  return toJsonText(json);
}

std::variant<std::monostate, WbLivePacket, WbCursorPacket> readWbLive(std::string_view packet) {
  auto json = parseJson(packet);
  const auto* kind = json ? json->get<std::string>("t") : nullptr;
  if (!kind) return {};
  const auto* flag = json->get<bool>("d");
  // The same key means "finished" for a stroke and "drawing" for a cursor.
  const bool isSet = flag && *flag;
  if (*kind == "cu") {
    const auto points = wbPointsFromJson(json->at("p"));
    // Damaged coordinates void the packet, whereas missing ones mean a cursor without a position.
    if (!points) return {};
    return WbCursorPacket{points->empty() ? std::nullopt : std::optional(points->front()), isSet};
  }
  if (*kind != "lv") return {};
  const auto* start = json->get<std::int64_t>("i");
  const std::int64_t startIndex = start ? *start : 0;
  // WbOp::fromJson then yields a WbStroke or nothing, which the std::get below relies on. kind
  // points into this JSON, so it must not be used as the old kind after this.
  std::get<ValueMap>(*json)["t"] = "s";  // the rest is as in a stroke
  auto op = WbOp::fromJson(*json);
  if (!op) return {};
  return WbLivePacket{op->id, std::move(std::get<WbStroke>(op->what)), startIndex, isSet};
}

}  // namespace app
