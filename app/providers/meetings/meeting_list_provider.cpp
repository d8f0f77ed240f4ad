/*
 * Keeps the list of meetings and asks for it through a gate that limits how often the service is
 * asked. A fetch that fails starts a timer that asks again, past the gate's limit, and one that
 * succeeds stops it. Deletions are taken out of the list at once.
 */
#include "providers/meetings/meeting_list_provider.h"

#include "data/repositories/meeting_repository.h"
#include "services/api_error_text.h"

namespace app {

MeetingListNotifier::MeetingListNotifier(std::chrono::milliseconds pause)
    : repository_(meetingRepositoryProvider()),
      pause_(pause),
      deletions_(repository_->deleted.listen([this](const std::string& id) {
        known_.drop();
        update([&](auto& list) {
          if (list.meetings) std::erase_if(*list.meetings, [&](const auto& one) { return one.meetingUuid == id; });
        });
      })),
      changes_(repository_->changes.listen([this](int) { refresh(); })) {
  sync();
}

Task<bool> MeetingListNotifier::load() {
  update([](auto& list) { list.error.clear(); });
  co_await ask(true);
  // fetch() leaves the timer running only after a failure, so the timer tells how it went.
  co_return !again_.running();
}

Task<void> MeetingListNotifier::fetch() {
  update([](auto& list) { list.syncing = true; });
  const auto isCurrent = known_.current();
  const auto meetings = co_await repository_->getMeetings();
  update([&](auto& list) {
    list.syncing = false;
    if (meetings) {
      // An answer asked for before a deletion is passed over, as it would bring the deleted
      // meeting back.
      if (isCurrent()) list.meetings = *meetings;
      list.error.clear();
    } else if (!list.meetings) {
      list.error = apiErrorText(meetings.error());
    }
  });
  meetings ? again_.stop() : again_.start(pause_, [this] { spawn(ask(true)); });
}

}  // namespace app
