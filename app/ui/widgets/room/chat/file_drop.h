// Files that are dropped on something, or pasted.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "toolkit/widgets/component.h"

namespace app {

/// The paths of local files among these addresses.
std::vector<std::string> filesAmong(char** uris);

/// Content that may take files. While some are above it, it shows what it says to them.
class FileDrop : public ui::Component {
 public:
  struct Answer {
    bool isYes = false;
    std::string words;
  };
  using Take = std::function<void(std::vector<std::string> files)>;
  FileDrop(ui::El content, std::function<Answer()> answer, Take take);

 private:
  bool follow(GdkDragContext* drag, guint time);
  void receive(GdkDragContext* drag, GtkSelectionData* data, guint time);

  const std::function<Answer()> answer_;
  const Take take_;
  const ui::El icon_ = ui::icon("upload_file", 32), words_ = ui::paragraph("", "strong").centered();
  ui::El sign_;
};

}  // namespace app
