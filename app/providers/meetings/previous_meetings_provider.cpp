/*
 * Loads the sessions that are over, but only while they are on screen and the list of meetings
 * isn't syncing. A sync or a time off screen marks them as due, and loadIfDue() acts on that once
 * both conditions hold. Of several loads under way, only the latest may change the state.
 */
#include "providers/meetings/previous_meetings_provider.h"

#include "data/repositories/meeting_repository.h"
#include "services/api_error_text.h"

namespace app {

PreviousMeetingsNotifier::PreviousMeetingsNotifier()
    : StateNotifier({}),
      repository_(meetingRepositoryProvider()),
      deletions_(repository_->deleted.listen([this](const std::string& id) {
        fetches_.drop();  // what is on its way still has it, and another load follows
        update([&](auto& now) {
          if (now.meetings) std::erase_if(*now.meetings, [&](const auto& one) { return one.meetingUuid == id; });
        });
      })),
      syncs_(list_->listen([this](const MeetingListState& list) {
        if (list.syncing) due_ = true;
        loadIfDue();
      })) {}

void PreviousMeetingsNotifier::setSeen(bool seen) {
  seen_ = seen;
  if (!seen) due_ = true;
  loadIfDue();
}

void PreviousMeetingsNotifier::loadIfDue() {
  if (seen_ && due_ && !list_->state().syncing) load();
}

void PreviousMeetingsNotifier::loadMore() {
  update([](auto& now) {
    if (now.hasMore()) now.moreBefore = now.meetings->back().listingStart();
    now.loading = true;
  });
  // Counts from the limit that was last loaded: 50 becomes 100, and a second call before the
  // answer asks for 100 again.
  loadUpTo(state().limit + 50);
}

void PreviousMeetingsNotifier::loadUpTo(int limit) {
  wanted_ = limit;
  load();
}

Task<void> PreviousMeetingsNotifier::fetch() {
  due_ = false;
  const auto isLatest = fetches_.next();
  const int limit = wanted_;
  update([](auto& now) {
    now.loading = true;
    now.error.clear();
  });
  auto sessions = co_await repository_->getPreviousSessions(limit);
  if (!isLatest()) co_return;  // a later one knows more
  // Back to the limit of what is shown, so that the next plain load() doesn't repeat the larger
  // request.
  if (!sessions) wanted_ = state().limit;
  update([&](auto& now) {
    now.loading = false;
    if (!sessions) {
      now.error = apiErrorText(sessions.error());
      return;
    }
    now.meetings = std::move(*sessions);
    now.limit = limit;
    // Needs the new limit from the line above: if 100 were asked for and 70 came, there are no
    // more.
    if (!now.hasMore()) now.moreBefore.reset();
  });
}

}  // namespace app
