// What is seen behind the user instead of their room, to choose from a grid. It marks what is in force, wherever that
// was chosen. tellAboutDevices() says when a choice fails.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

class BackgroundEffectGrid : public ui::Component {
 public:
  /// `compact`: for small tiles.
  explicit BackgroundEffectGrid(int columns, bool compact = false);

 private:
  class Tile;
  void add(BackgroundEffect effect, Tile* tile, ui::Action use);
  void refresh(const BackgroundEffect& chosen);
  Task<void> useOwnPicture();

  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  std::vector<std::pair<BackgroundEffect, ui::El>> choices_;
  Tile* own_;
};

/// In the user's language.
std::string backgroundPresetLabel(const BackgroundPreset& preset);

}  // namespace app
