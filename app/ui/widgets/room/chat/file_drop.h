// Files that are dropped on something, or pasted.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "toolkit/widgets/component.h"

namespace app {

/// The paths of local files among these addresses.
std::vector<std::string> filesAmong(char** uris);

/// Content that takes files. While some are above it and `isOpen`, it says "Drop files to send".
class FileDrop : public ui::Custom {
 public:
  using Take = std::function<void(std::vector<std::string> files)>;
  FileDrop(ui::El content, std::function<bool()> isOpen, Take take);

 protected:
  ui::Size natural() const override;  // the content's

 private:
  bool follow(GdkDragContext* drag, guint time);
  void receive(GdkDragContext* drag, GtkSelectionData* data, guint time);

  const std::function<bool()> isOpen_;
  const Take take_;
  ui::El invitation_;
};

}  // namespace app
