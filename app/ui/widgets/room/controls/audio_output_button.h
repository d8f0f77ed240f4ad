// Which speakers are in use, and the way to others. The button is hidden if there are none.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class AudioOutputButton : public ui::Component {
 public:
  AudioOutputButton();

 private:
  Task<void> choose();
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
};

}  // namespace app
