/*
 * Remembers a place for each sid and sorts people by it, so that the gallery keeps still. When
 * somebody speaks outside the visible range, bringSpeaker() waits a little and then swaps them
 * with somebody inside it. Its answer is a move, a time after which to ask again, or nothing to
 * do.
 */
#include "ui/widgets/room/stage/gallery_order.h"

using namespace std::chrono_literals;

namespace app {

Participants GalleryOrder::of(const RoomScene& scene) const {
  std::multimap<std::pair<bool, std::size_t>, media::ParticipantPtr> ranked;  // equals stay in their order
  for (const auto& each : scene.participants) {
    const auto found = places_.find(each->sid);
    // False sorts before true, so pinned people come first. Those without a place yet share a rank
    // behind all known ones.
    ranked.emplace(std::pair(!scene.isPinned(*each), found == places_.end() ? places_.size() : found->second), each);
  }
  Participants order;
  for (const auto& [rank, each] : ranked) order.push_back(each);
  return order;
}

GalleryOrder::Step GalleryOrder::bringSpeaker(const Participants& people, const RoomScene& scene, size_t first,
                                              size_t count, Clock::time_point now) {
  const auto begin = people.begin() + std::min(first, people.size());
  const auto end = people.begin() + std::min(first + count, people.size());
  const auto speaks = [](const auto& each) { return !each->isLocal && showsAsSpeaking(*each); };
  const auto isFixed = [&](const auto& each) { return each->isLocal || scene.isPinned(*each); };

  const auto speaker =
      std::ranges::find_if(people, [&](const auto& each) { return speaks(each) && !scene.isPinned(*each); });
  if (speaker == people.end() || std::any_of(begin, end, speaks)) {
    waiting_.clear();
    return {};
  }
  // The wait starts anew only when it is another speaker's turn.
  if (std::exchange(waiting_, (*speaker)->sid) != (*speaker)->sid) since_ = now;
  auto due = since_ + 900ms;
  // Example: speaking since 0 s with the last move 1 s earlier, the swap is due at 2 s, not at 0.9
  // s. Asked at 0.5 s, this answers 1500 ms.
  if (moved_) due = std::max(due, *moved_ + 3s);
  if (turned_) due = std::max(due, *turned_ + 2s);
  if (now < due) return {.lookAgain = std::chrono::ceil<std::chrono::milliseconds>(due - now)};

  // Searched from the end, so the last visible person who is neither local nor pinned gives way.
  const auto place = std::find_if(std::reverse_iterator(end), std::reverse_iterator(begin),
                                  [&](const auto& each) { return !isFixed(each); });
  if (place == std::reverse_iterator(begin)) return {};
  // Everybody is numbered as they stand now, then two change places: with A B C visible and E
  // speaking, A B C D E becomes A B E D C.
  places_.clear();
  for (const auto& each : people) places_.emplace(each->sid, places_.size());
  std::swap(places_[(*speaker)->sid], places_[(*place)->sid]);
  waiting_.clear();
  moved_ = now;
  return {.moved = true};
}

}  // namespace app
