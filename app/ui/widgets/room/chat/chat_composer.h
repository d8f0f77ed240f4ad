// Where one writes in the open conversation of a meeting's chat.
#pragma once

#include "providers/chat/chat_people.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/chat_field.h"

namespace app {

class ChatComposer : public ui::Component {
 public:
  explicit ChatComposer(const std::string& meetingId);
  void focus() { field_->focus(); }

 private:
  void submit();

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
  ChatField* field_;
};

}  // namespace app
