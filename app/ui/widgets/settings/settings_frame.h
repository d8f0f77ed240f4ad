// The frame of pages that cover the window: the way back, a title, and what lies below them.
//
//   setRoot(settingsFrame({.title = texts.settings_tabGeneral, .content = column(20, {language, timeZone})}));
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// Goes back, or to the home page if there is nothing to go back to.
ui::El settingsBackButton();

/// `start` is the way back if nothing else is given.
ui::El settingsHeader(const std::string& title, ui::El start = nullptr, ui::El end = nullptr);

/// Gives the content this width in a wide window. It fills a narrow one, as far as a line is still easy to read.
ui::El settingsWidth(int whenWide, ui::El content);

struct SettingsFrame {
  std::string title;
  ui::El content;                         // scrolls; in a wide window it is a card
  ui::El start = nullptr, end = nullptr;  // of the header
  int maxWidth = 420;
};
ui::El settingsFrame(const SettingsFrame& parts);

/// A note in the colour of warnings, for what cannot be undone; or in the brand's, for what is good to know.
ui::El settingsNote(const char* icon, const std::string& title, const std::string& message, bool warns);

}  // namespace app
