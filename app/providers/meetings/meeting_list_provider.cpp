#include "providers/meetings/meeting_list_provider.h"

#include "data/repositories/meeting_repository.h"

namespace app {

MeetingListNotifier::MeetingListNotifier(std::chrono::milliseconds pause)
    : repository_(meetingRepositoryProvider()),
      pause_(pause),
      changes_(repository_->changes.listen([this](int) { refresh(); })) {
  sync();
}

Task<void> MeetingListNotifier::fetch() {
  update([](auto& list) { list.syncing = true; });
  const auto meetings = co_await repository_->getMeetings();
  update([&](auto& list) {
    list.syncing = false;
    if (meetings) {
      list.meetings = *meetings;
      list.error.clear();
    } else if (!list.meetings) {
      list.error = meetings.error().message;
    }
  });
  if (!meetings) again_.start(pause_, [this] { fetchNow(); });
}

}  // namespace app
