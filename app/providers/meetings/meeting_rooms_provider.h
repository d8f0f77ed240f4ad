// What the meetings page shows: the user's choice of tab and filters, and the rules that follow from it.
#pragma once

#include "core/utils/date_time_utils.h"
#include "data/models/meeting_model.h"
#include "providers/auth/auth_provider.h"

namespace app {

enum class MeetingRoomsTab { upcoming, recurring, previous, personalRoom };
enum class MeetingRoleFilter { host, participant };

struct MeetingsFilter {
  std::optional<DateRange> range;
  std::optional<MeetingRoleFilter> role;
  bool recording = false, transcript = false;  ///< of previous meetings only those that have one
  bool operator==(const MeetingsFilter&) const = default;
};

struct MeetingRoomsView {
  MeetingRoomsTab tab = MeetingRoomsTab::upcoming;
  MeetingsFilter filter;
  MeetingsFilter mobileUpcoming, mobileRecurring, mobilePrevious;  ///< in a narrow window each tab has its own
  std::string selected;  ///< the row key of the meeting whose details are shown; empty: the first
  std::string opened;    ///< the id of the meeting that is shown in the list's place; empty: the list

  bool isPrevious() const { return tab == MeetingRoomsTab::previous; }
  bool operator==(const MeetingRoomsView&) const = default;
};

/// One of the filters.
using WhichFilter = MeetingsFilter MeetingRoomsView::*;

/// Outlives the page, but begins anew for the next user.
class MeetingRoomsNotifier : public ValueNotifier<MeetingRoomsView> {
 public:
  MeetingRoomsNotifier();
  void openTab(MeetingRoomsTab tab);
  void showList();  ///< in place of the meeting that is opened

 private:
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  std::optional<std::int64_t> userId_;
  Subscription signIns_;
};
inline Provider<MeetingRoomsNotifier> meetingRoomsProvider{Keep::always};

/// Those of the tab that pass its filters, in the order in which they are listed.
std::vector<MeetingModel> visibleMeetings(std::vector<MeetingModel> meetings, const MeetingRoomsView& view,
                                          std::optional<std::int64_t> userId,
                                          Time now = std::chrono::system_clock::now());

/// Under which heading a meeting stands: today, the next day (for previous meetings, the day before), or any other.
enum class MeetingDay { today, next, other };
MeetingDay dayOf(const MeetingModel& meeting, MeetingRoomsTab tab, Time now = std::chrono::system_clock::now());

/// The meeting that stands above all others: the next one, or among previous meetings the last one. Null if there is
/// none.
const MeetingModel* highlightOf(const std::vector<MeetingModel>& visible, MeetingRoomsTab tab,
                                Time now = std::chrono::system_clock::now());

}  // namespace app
