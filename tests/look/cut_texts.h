// Finds the texts that one cannot read whole.
#pragma once

#include <string>
#include <vector>

#include "toolkit/widgets/ui.h"

struct CutText {
  std::string text;
  std::string fault;
  bool isOurs;  // one of the client's own words, not what people typed
};

/// The texts in this window that end with "…", are broken within a word, or lie partly outside of what holds them.
std::vector<CutText> cutTexts(GtkWidget* window);
