// A video that all watch together on the stage, and everybody beside it.
#pragma once

#include "ui/widgets/room/shared_media_view.h"
#include "ui/widgets/room/stage_layout.h"

namespace app {

class SharedMediaLayout : public ui::Component {
 public:
  explicit SharedMediaLayout(std::string meetingId);
  void show(const RoomScene& scene);

 private:
  void showBanner();
  void stop();

  const std::shared_ptr<SharedMediaController> media_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  StageLayout* layout_ = new StageLayout;
  ui::El title_, stop_;
};

}  // namespace app
