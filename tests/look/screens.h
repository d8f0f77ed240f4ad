// Every screen that can be shown without a server, with sample data: for `tools/look` and for the
// tests that try them all.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "toolkit/widgets/ui.h"

/// The application's theme, without animations, and the language of what is built from now on. The
/// first call decides on the meeting service: one that has no answers, unless EnvConfig::runtime
/// names another.
void setUpScreens(const std::string& language);

struct Screen {
  std::string name;
  std::function<ui::El()> build;
  /// What happens once it is on screen: opens a dialog, types a text.
  std::function<void(GtkWidget* window)> then = nullptr;
};

extern const std::vector<Screen> kScreens;
