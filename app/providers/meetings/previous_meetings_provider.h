// The sessions of the user's meetings that are over, the latest first.
#pragma once

#include "providers/meetings/meeting_list_provider.h"
#include "toolkit/async/latest.h"

namespace app {

struct PreviousMeetings {
  std::optional<std::vector<MeetingModel>> meetings;  ///< none before the first load
  int limit = 50;                                     ///< how many were asked for
  std::optional<Time> moreBefore;                     ///< the user wants to see some from before this time
  bool loading = false;
  std::string error;  ///< why the last load has failed; the meetings stay

  bool hasMore() const { return meetings && int(meetings->size()) >= limit; }
  bool operator==(const PreviousMeetings&) const = default;
};

class PreviousMeetingsNotifier : public StateNotifier<PreviousMeetings> {
 public:
  PreviousMeetingsNotifier();

  /// Whether the sessions are on screen. They are loaded each time that they appear there, and meanwhile whenever the
  /// list of meetings has been loaded.
  void setSeen(bool seen);
  void load() { spawn(fetch()); }
  void loadMore();
  void loadUpTo(int limit);

 private:
  Task<void> fetch();
  void loadIfDue();

  const std::shared_ptr<MeetingRepository> repository_;
  const std::shared_ptr<MeetingListNotifier> list_ = meetingListNotifierProvider();
  int wanted_ = state().limit;
  Latest fetches_;
  bool seen_ = false, due_ = true;
  Subscription deletions_, syncs_;
};
inline Provider<PreviousMeetingsNotifier> previousMeetingsProvider;

}  // namespace app
