// The screens and windows that can be shared, each with a small picture of what it shows: many bear the
// same name, and a screen's says nothing to most people.
#pragma once

#include "media/capture/screen.h"
#include "ui/widgets/common/common.h"

namespace app {

class SurfaceList : public ui::Component {
 public:
  SurfaceList(std::vector<media::Surface> surfaces, std::function<void(media::Surface)> choose);

 private:
  /// One after another, so that the list itself is there at once.
  Task<void> takePictures();

  const std::vector<media::Surface> surfaces_;
  std::vector<ui::El> pictures_;
};

}  // namespace app
