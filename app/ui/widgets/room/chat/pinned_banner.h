// What hosts have pinned for everybody, above the messages.
#pragma once

#include "providers/chat/chat_people.h"
#include "ui/widgets/common/common.h"

namespace app {

class PinnedBanner : public ui::Component {
 public:
  explicit PinnedBanner(const std::string& meetingId);

 private:
  void show(const ChatMessages& pins, bool mayUnpin);
  Task<void> unpin(std::int64_t id);

  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
};

}  // namespace app
