// Whom one writes to: everyone, one tab for each private conversation, and a way to begin another.
#pragma once

#include "core/utils/unseen.h"
#include "providers/chat/chat_people.h"
#include "ui/widgets/common/common.h"

namespace app {

class ConversationTabs : public ui::Component {
 public:
  /// `onChosen` is called once the conversation is open.
  ConversationTabs(const std::string& meetingId, ui::Action onChosen);

 private:
  struct Tab {
    std::string chatId, name;
    int unread = 0;
    bool isOpen = false;
    bool operator==(const Tab&) const = default;
  };
  void refresh();
  void revealNewMessages();
  Task<void> glideTo(ui::WidgetMark tab);
  ui::El tab(const Tab& tab);
  bool isSeenAtItsPlace(const std::string& peer) const;
  void open(const std::string& chatId);
  Task<void> beginAnother();

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
  const ui::Action onChosen_;
  std::map<std::string, int> unread_;
  std::vector<std::string> order_, former_;  // of the private ones, now and before they were last sorted
  Unseen sorted_, scrolled_;
  ui::El to_, everyone_ = ui::row(0), peers_ = ui::row(4), line_, newChat_;
};

/// At most 15 characters, as people see them.
std::string truncateChipLabel(const std::string& label);

}  // namespace app
