// Finds texts that can't be read whole.
#pragma once

#include <string>
#include <vector>

#include "toolkit/widgets/ui.h"

struct CutText {
  std::string text;
  std::string fault;
};

/// The texts in this window that are partly hidden by what holds them. Of the client's own texts also those that end
/// with "…" or are broken within a word; in what people typed both are fine.
std::vector<CutText> cutTexts(GtkWidget* window);
