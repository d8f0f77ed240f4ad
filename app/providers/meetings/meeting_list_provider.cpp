#include "providers/meetings/meeting_list_provider.h"

namespace app {

MeetingListNotifier::MeetingListNotifier() : changes_(repository_->changes.listen([this](int) { refresh(); })) {
  sync();
}

Task<void> MeetingListNotifier::fetch() {
  update([](auto& list) {
    list.syncing = true;
    list.error.clear();
  });
  const auto meetings = co_await repository_->getMeetings();
  update([&](auto& list) {
    list.syncing = false;
    if (meetings) {
      list.meetings = *meetings;
    } else if (!list.meetings) {
      list.error = meetings.error().message;
    }
  });
}

}  // namespace app
