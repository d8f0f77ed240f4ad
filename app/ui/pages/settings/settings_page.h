// What the user sets once and for all: for new meetings, for this device, for how shared screens are shown.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// In the order of their tabs.
enum class SettingsTab { general, audioVideo, displayControls, recording, screenSharing, security };

/// By the name in the location ("/settings?tab=display"); the first tab for any other name.
SettingsTab settingsTab(const std::string& slug);

class SettingsPage : public ui::Component {
 public:
  explicit SettingsPage(SettingsTab tab);
};

}  // namespace app
