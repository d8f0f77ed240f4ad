// In narrow windows, above a shared screen: whose it is, who speaks, and how many are there.
#pragma once

#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_scene.h"

namespace app {

class ScreenShareBanner : public ui::Component {
 public:
  ScreenShareBanner();
  void show(const media::Participant& sharer, const Participants& participants);

 private:
  const ui::El sentence_ = ui::text("", "share-sentence"), name_ = ui::text(""), count_ = ui::text("");
  ui::El speaker_, people_;
};

}  // namespace app
