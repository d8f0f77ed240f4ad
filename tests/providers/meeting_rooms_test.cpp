/*
 * Checks the meeting rooms page in two ways. The first tests call plain functions that filter,
 * order, highlight and date meetings, all measured against one fixed noon. The later ones run the
 * notifier for previous meetings against the test server and count its requests, since when it
 * asks matters as much as what it gets. It loads while its list is seen, or when told to.
 */
#include "providers/meetings/meeting_rooms_provider.h"

#include <ctime>

#include "providers/meetings/previous_meetings_provider.h"
#include "providers/signed_in.h"

namespace app {
namespace {

using namespace std::chrono;
using Tab = MeetingRoomsTab;

/// By this device's clock.
Time at(int month, int day, int hour, int minute = 0) {
  // Months count from zero and years from 1900, so 127 is 2027. With -1 for tm_isdst, mktime works
  // out daylight saving time itself.
  std::tm local{.tm_min = minute, .tm_hour = hour, .tm_mday = day, .tm_mon = month - 1, .tm_year = 127, .tm_isdst = -1};
  return system_clock::from_time_t(std::mktime(&local));
}
const Time kNow = at(3, 4, 12);

MeetingModel meeting(const char* id, Time start) {
  // The host is user 1, the same user the tests pass to visibleMeetings.
  return {.meetingUuid = id,
          .title = id,
          .hostUserId = 1,
          .scheduledStartTime = start,
          .scheduledEndTime = start + 1h,
          .meetingStatus = MeetingStatus::scheduled};
}

std::string idsOf(const std::vector<MeetingModel>& meetings) {
  std::string ids;
  for (const auto& one : meetings) ids += (ids.empty() ? "" : " ") + one.meetingUuid;
  return ids;
}

TEST(MeetingRooms, RangeHoldsItsFirstAndLastDayWhole) {
  // The outer two miss the range by as little as possible: one minute before 3 March begins, and
  // the very moment 5 March is over. Previous meetings come newest first, hence "last first".
  const std::vector meetings = {meeting("before", at(3, 2, 23, 59)), meeting("first", at(3, 3, 0)),
                                meeting("last", at(3, 5, 23, 59)), meeting("after", at(3, 6, 0))};
  const MeetingRoomsView view{.tab = Tab::previous, .filter = {.range = DateRange{2027y / 3 / 3, 2027y / 3 / 5}}};
  EXPECT_EQ(idsOf(visibleMeetings(meetings, view, 1, kNow)), "last first");
}

TEST(MeetingRooms, EachTabHasItsMeetings) {
  MeetingModel over = meeting("over", kNow - 2h), room = meeting("room", kNow - 48h), own = meeting("own", kNow + 1h);
  room.isRecurringRoom = true;
  // A recurring room goes by its next occurrence: it began two days ago but is placed three hours
  // ahead, after "soon" and before "monday".
  room.nextOccurrence = kNow + 3h;
  own.isPersonal = true;
  MeetingModel monday = meeting("monday", kNow + 24h), tuesday = meeting("tuesday", kNow + 48h);
  monday.recurrenceGroupId = tuesday.recurrenceGroupId = "series";
  const std::vector all = {tuesday, monday, over, room, own, meeting("soon", kNow + 1h)};
  // "over" ended an hour ago and the personal room is left out. The view's default tab is the
  // upcoming one.
  EXPECT_EQ(idsOf(visibleMeetings(all, {}, 1, kNow)), "soon room monday tuesday");
  // A series is shown once, by its earliest meeting, although "tuesday" comes first in the input.
  EXPECT_EQ(idsOf(visibleMeetings(all, {.tab = Tab::recurring}, 1, kNow)), "room monday");
}

TEST(MeetingRooms, HighlightsWhatComesNextOrCameLast) {
  const std::vector coming = {meeting("running", kNow - 1h), meeting("next", kNow + 30min),
                              meeting("later", kNow + 2h)};
  EXPECT_EQ(highlightOf(coming, Tab::upcoming, kNow)->meetingUuid, "next");
  EXPECT_EQ(highlightOf(coming, Tab::previous, kNow)->meetingUuid, "running");
  // A meeting that starts at this very moment is no longer a coming one, so there is nothing to
  // highlight.
  EXPECT_EQ(highlightOf({meeting("running", kNow)}, Tab::upcoming, kNow), nullptr);
  // "next" is the neighbouring calendar day in the direction of the tab: tomorrow for upcoming,
  // yesterday for previous. Hours do not count, as midnight is just twelve hours away here.
  EXPECT_EQ(dayOf(meeting("", at(3, 5, 0)), Tab::upcoming, kNow), MeetingDay::next);
  EXPECT_EQ(dayOf(meeting("", at(3, 3, 23)), Tab::previous, kNow), MeetingDay::next);
  EXPECT_EQ(dayOf(meeting("", at(3, 3, 23)), Tab::upcoming, kNow), MeetingDay::other);
}

class PreviousMeetingsTest : public SignedIn {
 protected:
  // Adds past meetings to the one Anna already has on the server.
  void fill(int count) { server.act("fill", {{"user", "anna"}, {"pastMeetings", count}}); }
  // Waits for exactly this number; a list that is not loaded yet does not count as empty.
  bool knows(std::size_t count) {
    return waitFor([&] { return previous->state().meetings && previous->state().meetings->size() == count; });
  }
  std::shared_ptr<PreviousMeetingsNotifier> previous = previousMeetingsProvider();
};

TEST_F(PreviousMeetingsTest, ComeByFifties) {
  fill(72);  // and one is there from the start
  previous->setSeen(true);
  ASSERT_TRUE(knows(50));
  EXPECT_TRUE(previous->state().hasMore());

  // Refuses the next request, so the first loadMore fails and the second gets through.
  refuse("GET /meetings/previous-sessions");
  previous->loadMore();
  EXPECT_TRUE(waitFor([&] { return previous->state().error != ""; }));
  EXPECT_TRUE(previous->state().hasMore());  // what was there stays, and one can ask again
  previous->loadMore();
  EXPECT_TRUE(knows(73));
  EXPECT_FALSE(previous->state().hasMore());
}

TEST_F(PreviousMeetingsTest, StayAsLastAskedForWhenAnEarlierAnswerComesLate) {
  fill(72);
  // Holds back the answer to load(), so that the later loadMore() is answered before it.
  server.act("rest/silence", {{"seconds", 1}});
  previous->load();
  letPass(300ms);  // it waits there by now, and goes on to do so
  server.act("rest/silence", {{"seconds", 0}});
  previous->loadMore();
  ASSERT_TRUE(knows(73));
  // A held request is counted when it is answered, so this one is loadMore's. It brought all 73
  // alone, which means that it asks for the longer list from its start and not just for the part
  // after the first 50.
  EXPECT_EQ(server.count("GET /meetings/previous-sessions"), 1U);
  ASSERT_TRUE(waitFor([&] { return server.count("GET /meetings/previous-sessions") == 2; }));
  // Time for the late answer to arrive. If it were taken, the list would shrink to 50.
  letPass(100ms);
  EXPECT_EQ(previous->state().meetings->size(), 73U);
}

TEST_F(PreviousMeetingsTest, AreAskedForOnceAfterEachSyncAndOnlyWhileSeen) {
  const auto list = meetingListNotifierProvider();
  const auto synced = [&] { return waitFor([&] { return list->state().meetings && !list->state().syncing; }); };
  const auto calls = [&] { return server.count("GET /meetings/previous-sessions"); };
  ASSERT_TRUE(synced());
  // The list has synced, but nobody looks at the previous meetings, so nothing was asked.
  EXPECT_EQ(calls(), 0U);
  previous->setSeen(true);
  ASSERT_TRUE(knows(1));
  // One more meeting on the server makes the second answer differ from the first, so knows(2)
  // cannot pass on old data.
  fill(1);
  list->refresh();
  ASSERT_TRUE(knows(2));
  EXPECT_EQ(calls(), 2U);
  previous->setSeen(false);
  list->refresh();
  ASSERT_TRUE(synced());
  EXPECT_EQ(calls(), 2U);
}

TEST_F(PreviousMeetingsTest, ComeAnewWhenOneReturnsToThem) {
  previous->setSeen(true);
  ASSERT_TRUE(knows(1));
  previous->setSeen(false);
  // Added while nobody looks, so it can appear only if becoming seen again leads to a new request.
  fill(1);
  previous->setSeen(true);
  EXPECT_TRUE(knows(2));
}

}  // namespace
}  // namespace app
