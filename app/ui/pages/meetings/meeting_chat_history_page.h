// The chat of a meeting that is over, to read and to keep.
#pragma once

#include "providers/chat/chat_history_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingChatHistoryPage : public ui::Component {
 public:
  static void showAsDialog(GtkWidget* context, const PastChat& chat, const std::string& title);
  /// `goBack` replaces the way back to the page before.
  MeetingChatHistoryPage(PastChat chat, std::string title, ui::Action goBack = nullptr);

 private:
  void show(const AccountData<ChatMessages>& chat);
  ui::El messages(const ChatMessages& messages);
  Task<void> exportChat();

  const PastChat chat_;
  const std::string title_;
  const std::shared_ptr<ChatHistoryNotifier> history_;
  const ui::El body_ = ui::column(0).expand(true, true);
};

}  // namespace app
