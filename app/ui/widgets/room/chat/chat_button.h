// Opens the chat, and tells how much in it is new.
#pragma once

#include "providers/chat/chat_provider.h"
#include "providers/room/room_panels.h"
#include "ui/widgets/room/controls/bar_button.h"

namespace app {

class ChatButton : public ui::Component {
 public:
  explicit ChatButton(const std::string& meetingId);

 private:
  void refresh();
  Task<void> openMenu();

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<RoomPanelsNotifier> panels_;
  BarButton* button_;
  ui::El menu_;
};

}  // namespace app
