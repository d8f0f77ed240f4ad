// Finds the texts that one cannot read whole.
#pragma once

#include <string>
#include <vector>

#include "toolkit/widgets/ui.h"

struct CutText {
  std::string text;
  std::string fault;
};

/// The texts in this window that lie partly outside of what holds them, and the client's own that end with "…" or are
/// broken within a word: what people typed may be.
std::vector<CutText> cutTexts(GtkWidget* window);
