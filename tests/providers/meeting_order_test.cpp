/*
 * Checks which meetings the home page shows and in what order, with a fixed time in place of the
 * clock. Ten meetings are given out of order and five must come back.
 */
#include "providers/meetings/meeting_order.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using namespace std::chrono_literals;

const Time kNow = std::chrono::sys_days(std::chrono::year(2026) / 12 / 24) + 9h;

MeetingModel meeting(const char* id, std::chrono::minutes in, MeetingStatus status = MeetingStatus::scheduled) {
  return {
      .meetingUuid = id, .scheduledStartTime = kNow + in, .scheduledEndTime = kNow + in + 1h, .meetingStatus = status};
}

TEST(MeetingOrder, HomeShowsOpenRoomsThenWhatComesThenWhatIsDue) {
  // Its planned hour ended 30 minutes ago, but a started room without a fixed time still leads the
  // list.
  MeetingModel room = meeting("open room", -90min, MeetingStatus::started);
  room.isRecurringRoom = room.noFixedTime = true;
  // The personal room is left out, though it would start soonest.
  MeetingModel own = meeting("own room", 5min), older = meeting("older", 20min);
  own.isPersonal = true;
  // Among three meetings at the same time the one created first leads; "a" and "b" differ in
  // nothing but their id and come out in that order.
  older.createdAt = kNow - 48h;
  const auto shown =
      homeUpcomingMeetings({meeting("due", -10min), meeting("exactly now", 0min), meeting("b", 20min),
                            meeting("a", 20min), older, meeting("running", -10min, MeetingStatus::started),
                            meeting("over", -2h), own, room, meeting("cancelled", 20min, MeetingStatus::cancelled)},
                           kNow);
  std::vector<std::string> ids;
  for (const auto& meeting : shown) ids.push_back(meeting.meetingUuid);
  EXPECT_EQ(ids, (std::vector<std::string>{"open room", "older", "a", "b", "due"}));  // five at most
}

}  // namespace
}  // namespace app
