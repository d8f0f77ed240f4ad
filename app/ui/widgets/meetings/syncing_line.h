// A thin line that moves while the list of meetings is being fetched.
#pragma once

#include "providers/meetings/meeting_list_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

inline ui::El syncingLine() {
  const ui::El line = ui::row(0).css("syncing-line");
  ui::watch(line, meetingListNotifierProvider(), &MeetingListState::syncing, [line](bool on) { line.css("on", on); });
  return line;
}

}  // namespace app
