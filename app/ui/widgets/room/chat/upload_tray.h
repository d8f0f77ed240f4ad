// The files that are on their way to a conversation, or wait for Enter.
#pragma once

#include "providers/chat/chat_state.h"
#include "ui/widgets/common/common.h"

namespace app {

class UploadTray : public ui::Component {
 public:
  using TakeBack = std::function<void(const std::string& file)>;
  explicit UploadTray(TakeBack takeBack);
  void show(const ChatDraft& draft);

 private:
  const TakeBack takeBack_;
  std::vector<ChatUpload> files_;
  std::vector<class UploadTile*> tiles_;
  const ui::El row_ = ui::row(8), uploading_;
};

}  // namespace app
