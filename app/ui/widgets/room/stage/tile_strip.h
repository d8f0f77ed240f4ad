// The tiles of those who are not on the stage, beside each other or one below the other, as large as the strip is wide.
#pragma once

#include "ui/widgets/room/stage/participant_tile.h"

namespace app {

class TileStrip : public ui::Custom {
 public:
  void show(const Participants& participants, const RoomScene& scene);
  void setUpright(bool isUpright);
  /// At most `width`, and a little less if all tiles fit then: a scroll bar would take that room anyway, for nothing.
  int uprightWidth(int width, int height) const;
  bool isEmpty() const { return tiles_.empty(); }

 protected:
  ui::Size minimum() const override;
  int heightFor(int width) const override;
  void layout(const GtkAllocation& area) override;

 private:
  int lengthOfAll(int each) const;

  std::vector<ParticipantTile*> tiles_;
  bool isUpright_ = true;
};

}  // namespace app
