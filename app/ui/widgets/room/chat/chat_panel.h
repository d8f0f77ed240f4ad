// The chat of a meeting: its conversations, what was said, and where one writes.
#pragma once

#include "ui/widgets/room/chat/chat_composer.h"
#include "ui/widgets/room/panels/room_side_panel.h"

namespace app {

/// For controls outside the panel: opens the chat with this person. An empty text means everyone.
void openChatWith(const std::string& meetingId, const std::string& peer);

/// Shows the conversation that the chat has open. The panel may be built anew at any time, and so never chooses one.
class ChatPanel : public ui::Component {
 public:
  explicit ChatPanel(const RoomPanelPlace& place);

 private:
  void refresh();

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
  const std::shared_ptr<ValueNotifier<bool>> onlyBookmarks_ = chatShowBookmarksOnlyProvider();
  ChatComposer* composer_;
  RoomSidePanel* panel_;
  ui::El conversations_;
  const ui::El blocked_ = ui::paragraph("", "chat-blocked").centered();
};

}  // namespace app
