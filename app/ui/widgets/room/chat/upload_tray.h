// The files that are on their way to a conversation.
#pragma once

#include "providers/chat/chat_state.h"
#include "ui/widgets/common/common.h"

namespace app {

class UploadTray : public ui::Component {
 public:
  UploadTray();
  void show(const std::vector<ChatUpload>& uploads);

 private:
  std::vector<std::string> files_;
  std::vector<class UploadTile*> tiles_;
  const ui::El row_ = ui::row(8);
};

}  // namespace app
