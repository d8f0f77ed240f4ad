// A video that all watch together on the stage, and everybody beside it.
#pragma once

#include "ui/widgets/room/shared_media/shared_media_view.h"
#include "ui/widgets/room/stage/fullscreen_stage.h"
#include "ui/widgets/room/stage/stage_layout.h"

namespace app {

class SharedMediaLayout : public ui::Component {
 public:
  explicit SharedMediaLayout(std::string meetingId);
  void show(const RoomScene& scene);

 private:
  void openVideo();
  void showBanner();
  void stop();

  const std::string meetingId_;
  const std::shared_ptr<SharedMediaController> media_ = sharedMediaNotifierProvider(meetingId_);
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  StageLayout* layout_ = new StageLayout;
  const std::shared_ptr<ValueNotifier<bool>> muted_ = std::make_shared<ValueNotifier<bool>>();
  SharedMediaView* view_ = nullptr;
  std::string video_;        // which one is shown, and whether the user has begun it and controls it
  std::int64_t toldAt_ = 0;  // the time of the latest news of it
  ui::El title_ = ui::text("", "video-title"), stop_;
};

}  // namespace app
