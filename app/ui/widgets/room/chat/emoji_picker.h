// All emoji, one group at a time.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

class EmojiPicker : public ui::Component {
 public:
  explicit EmojiPicker(std::function<void(const std::string&)> choose);

 private:
  void open(std::size_t group);

  const std::function<void(const std::string&)> choose_;
  std::vector<ui::El> tabs_;
  const ui::El place_ = ui::column(0).expand(true, true);
};

}  // namespace app
