/*
 * Collects the strokes that others are still drawing and their cursors, for display beside the
 * board's finished marks. take reads a packet and either moves a cursor or lets extend lengthen a
 * stroke; finish, forget and expire remove entries again. Each entry carries the time of its last
 * accepted packet, on which expire relies.
 */
#include "data/models/whiteboard_live.h"

#include <algorithm>

namespace app {

constexpr auto kGoneAfter = std::chrono::seconds(5);
constexpr int kMostStrokes = 20;  // of one sender

bool WbLive::take(std::string_view packet, const std::string& sender, const std::string& name, const WbBoard& board,
                  Clock::time_point now) {
  const auto read = readWbLive(packet);
  if (const auto* cursor = std::get_if<WbCursorPacket>(&read)) {
    // A cursor packet without a position means that the pointer has left the board.
    if (!cursor->position) return cursors_.erase(sender) > 0;
    cursors_[sender] = {{sender, name, *cursor->position, cursor->drawing}, now};
    return true;
  }
  // The end of a stroke changes nothing yet: the operation that takes its place may still be on its way.
  const auto* stroke = std::get_if<WbLivePacket>(&read);
  // The board is asked first, so that a late packet can't revive a stroke that is already placed
  // or erased. extend comes last because it changes strokes_.
  if (!stroke || stroke->done || board.knows(stroke->id) || !extend(*stroke, sender, now)) return false;
  if (!stroke->stroke.points.empty()) cursors_[sender] = {{sender, name, stroke->stroke.points.back(), true}, now};
  return true;
}

bool WbLive::extend(const WbLivePacket& packet, const std::string& sender, Clock::time_point now) {
  const auto found = strokes_.find({sender, packet.id});
  WbOp op{.id = packet.id, .by = sender, .what = packet.stroke};
  if (found != strokes_.end()) {
    // Marks are shared and constant, so the longer stroke is a copy under a new pointer, which
    // shows viewers that it has changed.
    op = *found->second.mark;
    auto& points = std::get<WbStroke>(op.what).points;
    if (points.size() + packet.stroke.points.size() > kMostWbPoints) return false;
    points.insert(points.end(), packet.stroke.points.begin(), packet.stroke.points.end());
  } else if (std::ranges::count(strokes_, sender, [](const auto& entry) { return entry.first.first; }) >=
             kMostStrokes) {
    return false;
  }
  strokes_[{sender, packet.id}] = {std::make_shared<const WbOp>(std::move(op)), now};
  return true;
}

bool WbLive::finish(const std::string& id) {
  return std::erase_if(strokes_, [&](const auto& entry) { return entry.first.second == id; }) > 0;
}

bool WbLive::forget(const std::string& sender) {
  const auto strokes = std::erase_if(strokes_, [&](const auto& entry) { return entry.first.first == sender; });
  return cursors_.erase(sender) + strokes > 0;
}

bool WbLive::expire(Clock::time_point now) {
  const auto isOld = [&](const auto& entry) { return now - entry.second.seen > kGoneAfter; };
  // Added up instead of joined with ||, which would skip the cursors whenever a stroke was
  // dropped.
  return std::erase_if(strokes_, isOld) + std::erase_if(cursors_, isOld) > 0;
}

std::vector<WbMark> WbLive::strokes() const {
  std::vector<WbMark> marks;
  for (const auto& [key, stroke] : strokes_) marks.push_back(stroke.mark);
  return marks;
}

std::vector<WbRemoteCursor> WbLive::cursors() const {
  std::vector<WbRemoteCursor> shown;
  for (const auto& [sender, entry] : cursors_) shown.push_back(entry.cursor);
  return shown;
}

}  // namespace app
