// The settings that a narrow window has, each on a page of its own.
#pragma once

#include "toolkit/widgets/element.h"

namespace app {

ui::El settingsGeneralPage();
ui::El settingsAudioVideoPage();
ui::El notificationSettingsPage();
ui::El appearancePage();

}  // namespace app
