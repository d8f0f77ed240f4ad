/*
 * Compares meetings by their listing start and settles ties by creation time, then by meetingUuid,
 * so that the order doesn't depend on how they came in. The home page's list is filtered, sorted
 * by band and start, and then cut.
 */
#include "providers/meetings/meeting_order.h"

#include <algorithm>
#include <tuple>

namespace app {

namespace {

constexpr std::size_t kHomeMeetings = 5;

/// Of meetings that start at the same time: the older one first, those of unknown age last.
bool compareByCreation(const MeetingModel& a, const MeetingModel& b) {
  const auto key = [](const MeetingModel& meeting) {
    // False sorts before true, so a known creation time comes first. Without the leading flag an
    // empty optional would sort before any time.
    return std::tuple(!meeting.createdAt, meeting.createdAt, std::string_view(meeting.meetingUuid));
  };
  return key(a) < key(b);
}

// The sort compares these values, so their order here is the order on the home page.
enum class Band { running, coming, due };

Band bandOf(const MeetingModel& meeting, Time now) {
  // The start is looked at before the status: at 12:00, a meeting listed for 12:30 is coming even
  // if its status is started.
  if (meeting.listingStart() > now) return Band::coming;
  return meeting.meetingStatus == MeetingStatus::started ? Band::running : Band::due;
}

}  // namespace

bool compareByStartAscending(const MeetingModel& a, const MeetingModel& b) {
  const Time one = a.listingStart(), other = b.listingStart();
  return one != other ? one < other : compareByCreation(a, b);
}

bool compareByStartDescending(const MeetingModel& a, const MeetingModel& b) {
  const Time one = a.listingStart(), other = b.listingStart();
  return one != other ? one > other : compareByCreation(a, b);
}

std::vector<MeetingModel> homeUpcomingMeetings(std::vector<MeetingModel> meetings, Time now) {
  std::erase_if(meetings,
                [now](const MeetingModel& meeting) { return meeting.isPersonal || meeting.isPastForListing(now); });
  std::ranges::sort(meetings, [now](const MeetingModel& a, const MeetingModel& b) {
    const Band one = bandOf(a, now), other = bandOf(b, now);
    return one != other ? one < other : compareByStartAscending(a, b);
  });
  // Cut only after sorting, so that of seven meetings the last two in order drop out.
  if (meetings.size() > kHomeMeetings) meetings.erase(meetings.begin() + kHomeMeetings, meetings.end());
  return meetings;
}

}  // namespace app
