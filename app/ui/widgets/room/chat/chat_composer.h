// Where one writes in the open conversation of a meeting's chat.
#pragma once

#include "providers/chat/chat_people.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/chat_field.h"
#include "ui/widgets/room/chat/mention_suggestions.h"
#include "ui/widgets/room/chat/upload_tray.h"

namespace app {

class ChatComposer : public ui::Component {
 public:
  explicit ChatComposer(const std::string& meetingId);
  void focus() { field_->focus(); }
  /// Not while a message is being edited, or while other files are on their way.
  bool takesFiles() const;
  void sendFiles(std::vector<std::string> files);

 private:
  void refresh(const ChatState& chat);
  void showContext();
  void submit();
  void showEmoji(bool on);
  ui::El attachButton();
  Task<void> attach(bool onlyPictures);
  bool handleKey(const GdkEventKey& key);

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
  ChatField* field_;
  MentionSuggestions* suggestions_;
  UploadTray* const uploads_ = new UploadTray([this](const std::string& file) { chat_->takeBack(file); });
  const ui::El context_ = ui::column(0), picker_ = ui::column(0), attaching_ = ui::row(0, {ui::spinner(18)});
  ui::El attach_, emoji_;
};

}  // namespace app
