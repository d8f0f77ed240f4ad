/*
 * Keeps the user's choice of tab and filters, and turns a list of meetings into what that choice
 * shows. visibleMeetings() filters by tab and filter, sorts, and thins out series; dayOf() and
 * highlightOf() then serve to arrange its result. The choice is reset when the signed-in user
 * changes.
 */
#include "providers/meetings/meeting_rooms_provider.h"

#include <algorithm>
#include <set>

#include "providers/meetings/meeting_order.h"

namespace app {

namespace {

std::optional<std::int64_t> idOf(const AuthState& auth) {
  return auth.user() ? std::optional(auth.user()->id) : std::nullopt;
}

bool belongsTo(MeetingRoomsTab tab, const MeetingModel& meeting, Time now) {
  if (tab == MeetingRoomsTab::previous) return true;
  if (meeting.isPersonal || meeting.isPast(now)) return false;
  return tab != MeetingRoomsTab::recurring || meeting.isRecurring();
}

bool passes(const MeetingModel& meeting, const MeetingRoomsView& view, std::optional<std::int64_t> userId) {
  const auto& [range, role, recording, transcript] = view.filter;
  // The range is compared with the local day of the start, not with the exact time.
  if (range && !range->contains(DateTimeUtils::localDay(meeting.listingStart()))) return false;
  // Without a known user the role can't be judged, so the meeting passes.
  if (role && userId && meeting.isHost(userId) != (role == MeetingRoleFilter::host)) return false;
  // The recording and transcript filters count only in the previous tab. There, a meeting of which
  // it isn't known whether it has a chat counts as having none.
  if (!view.isPrevious()) return true;
  return (!recording || meeting.hasRecording) && (!transcript || meeting.sessionHasChat.value_or(false));
}

}  // namespace

// Members are set up in the order of their declaration: auth_ is there before userId_ reads it,
// and userId_ before the listener can use it.
MeetingRoomsNotifier::MeetingRoomsNotifier()
    : userId_(idOf(auth_->state())), signIns_(auth_->listen([this](const AuthState& auth) {
        // exchange() stores the new id and returns the old one. From 7 to 7 nothing happens; from
        // 7 to none, as on signing out, the view starts afresh.
        if (idOf(auth) != std::exchange(userId_, idOf(auth))) set({});
      })) {}

void MeetingRoomsNotifier::openTab(MeetingRoomsTab tab) {
  // The selected and the opened meeting belong to the tab that is left, so they are cleared; the
  // filters stay.
  update([tab](auto& view) {
    view.tab = tab;
    view.selected.clear();
    view.opened.clear();
  });
}

void MeetingRoomsNotifier::showList() {
  update([](auto& view) { view.opened.clear(); });
}

std::vector<MeetingModel> visibleMeetings(std::vector<MeetingModel> meetings, const MeetingRoomsView& view,
                                          std::optional<std::int64_t> userId, Time now) {
  std::erase_if(meetings, [&](const MeetingModel& meeting) {
    return !belongsTo(view.tab, meeting, now) || !passes(meeting, view, userId);
  });
  // Must come before the series are thinned out, since the first of each in this order is the one
  // that stays.
  std::ranges::sort(meetings, view.isPrevious() ? compareByStartDescending : compareByStartAscending);
  if (view.tab == MeetingRoomsTab::recurring) {  // only the first meeting of each series
    std::set<std::string> series;
    std::erase_if(meetings, [&](const MeetingModel& meeting) {
      // A meeting without a group counts under its own id; otherwise all such meetings would pass
      // for one series. Sorted as A of group g, B without one and C of group g, the list keeps A
      // and B.
      const std::string group = meeting.recurrenceGroupId.value_or("");
      return !series.insert(group.empty() ? meeting.meetingUuid : group).second;
    });
  }
  return meetings;
}

MeetingDay dayOf(const MeetingModel& meeting, MeetingRoomsTab tab, Time now) {
  using std::chrono::days, std::chrono::sys_days;
  // Counts calendar days, not spans of 24 hours: at 23:30, a meeting at 00:30 is already one day
  // away.
  const auto away = sys_days(DateTimeUtils::localDay(meeting.listingStart())) - sys_days(DateTimeUtils::localDay(now));
  if (away == days(0)) return MeetingDay::today;
  return away == days(tab == MeetingRoomsTab::previous ? -1 : 1) ? MeetingDay::next : MeetingDay::other;
}

// Relies on the order from visibleMeetings(), as it takes the first match. The pointer leads into
// `visible` and holds only as long as that vector lives unchanged.
const MeetingModel* highlightOf(const std::vector<MeetingModel>& visible, MeetingRoomsTab tab, Time now) {
  const auto found = std::ranges::find_if(visible, [&](const MeetingModel& meeting) {
    return tab == MeetingRoomsTab::previous || meeting.listingStart() > now;
  });
  return found == visible.end() ? nullptr : &*found;
}

}  // namespace app
