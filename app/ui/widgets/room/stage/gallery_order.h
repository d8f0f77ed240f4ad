// In which order people stand in the gallery. Whoever speaks on another page comes to the one that is looked at.
#pragma once

#include <chrono>
#include <map>

#include "ui/widgets/room/room_scene.h"

namespace app {

class GalleryOrder {
 public:
  using Clock = std::chrono::steady_clock;

  /// Those who are pinned first.
  Participants of(const RoomScene& scene) const;

  struct Step {
    bool moved = false;                                  // ask for the order again
    std::optional<std::chrono::milliseconds> lookAgain;  // after this time
  };
  /// Brings a speaker into sight. `people` are in their present order; `count` of them are seen, from `first` on.
  Step bringSpeaker(const Participants& people, const RoomScene& scene, size_t first, size_t count, Clock::time_point);
  /// The user has turned the page, and wants to see the people on it.
  void pageTurned(Clock::time_point now) { turned_ = now; }

 private:
  std::map<std::string, std::size_t> places_;  // by sid, once somebody was moved; newcomers follow
  std::string waiting_;                        // who speaks elsewhere, by sid, and since when
  Clock::time_point since_;
  std::optional<Clock::time_point> moved_, turned_;
};

}  // namespace app
