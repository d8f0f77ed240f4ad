// Everybody's tiles: one alone, two as in a call, more of them in pages that one can leaf through.
#pragma once

#include "ui/widgets/room/stage/gallery_order.h"
#include "ui/widgets/room/stage/participant_tile.h"

namespace app {

class ParticipantGrid : public ui::Custom {
 public:
  /// How many people a page holds: as many as the user wants, or as many as can be shown.
  enum class Pages { chosen, largest };
  /// `onVisible` hears whose tiles are on screen, by their sids.
  explicit ParticipantGrid(Pages pages, std::function<void(std::set<std::string>)> onVisible = nullptr);
  void show(const RoomScene& scene);

 protected:
  ui::Size minimum() const override { return {320, 180}; }
  void layout(const GtkAllocation& area) override;

 private:
  int pages() const;
  void goTo(int page);
  void turn(bool toTheRight);
  void letTurnByHand();
  void refresh();
  void followSpeaker();
  void raiseWhatFloats();

  const bool isGallery_;
  const std::function<void(std::set<std::string>)> onVisible_;
  std::vector<ParticipantTile*> tiles_;
  RoomScene scene_;
  GalleryOrder order_;
  app::Timer speaker_;
  int pageSize_ = 0;
  bool isWide_ = true;
  bool floatsSelf_ = false;  // over the only other one
  int page_ = 0;
  ui::Animated position_{root(), 0, true};  // the page, also between two of them
  app::Timer turned_, scrolling_;
  double scrolled_ = 0;  // sideways, without a pause
  ui::El previous_, next_, waiting_;
  std::set<std::string> visible_;
};

}  // namespace app
