// What the meetings page has around its list, in a wide window as in a narrow one.
#pragma once

#include "l10n/texts.h"
#include "providers/meetings/meeting_listing.h"
#include "toolkit/widgets/ui.h"
#include "ui/widgets/common/app_toast.h"

namespace app {

/// A thin line that moves while the list of meetings is being fetched.
inline ui::El syncingLine() {
  const ui::El line = ui::row(0).css("syncing-line");
  ui::watch(line, meetingListNotifierProvider(), &MeetingListState::syncing, [line](bool on) { line.css("on", on); });
  return line;
}

/// For a button. If loading fails and a former list stays in sight, a toast says so, as nothing else would. An empty
/// list and that of previous meetings show the failure themselves.
inline Task<void> refreshMeetings(ui::Component& page) {
  const auto list = meetingListNotifierProvider();
  const bool isOld = !co_await list->load() && list->state().meetings;
  if (isOld && !meetingRoomsProvider()->state().isPrevious()) showAppToast(page.root(), texts.dash_errorLoading);
}

/// The button goes when all previous meetings are there, but the keyboard stays in their `rows`.
inline ui::El loadMoreButton(ui::El rows) {
  const auto load = [rows] {
    gtk_widget_child_focus(rows, GTK_DIR_TAB_BACKWARD);
    previousMeetingsProvider()->loadMore();
  };
  return ui::button(texts.common_loadMore, "quiet", load).id("load-more").align(ui::kCenter);
}

inline const char* emptyTextFor(MeetingRoomsTab tab) {
  if (tab == MeetingRoomsTab::previous) return texts.meetings_noPrevious;
  return tab == MeetingRoomsTab::recurring ? texts.meetings_noRecurring : texts.dash_noUpcoming;
}

}  // namespace app
