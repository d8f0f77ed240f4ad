// What the chat shows, how it is kept, and where hosts let people write.
#pragma once

#include "providers/chat/chat_people.h"
#include "ui/widgets/common/common.h"

namespace app {

class ChatPanelMenu : public ui::Component {
 public:
  /// `onChosen` is called after every choice.
  ChatPanelMenu(const std::string& meetingId, ui::Action onChosen);

 private:
  std::vector<MenuItem<ui::Action>> items();
  Task<void> save();
  Task<void> setPermission(std::string permission);

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
  const std::shared_ptr<ValueNotifier<bool>> onlyBookmarks_ = chatShowBookmarksOnlyProvider();
  const std::shared_ptr<ValueNotifier<bool>> showsEvents_ = chatShowJoinLeaveEventsProvider();
};

}  // namespace app
