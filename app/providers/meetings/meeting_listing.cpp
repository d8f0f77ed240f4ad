/*
 * Works out what a tab lists from one of two sources, the previous meetings or the current list,
 * and has visibleMeetings() filter and sort it. For previous meetings it also decides whether to
 * search further back, and starts that load itself if the list is seen.
 */
#include "providers/meetings/meeting_listing.h"

namespace app {

MeetingListing listMeetings(const MeetingRoomsView& view, bool isSeen, Time now) {
  const auto earlier = previousMeetingsProvider();
  const PreviousMeetings& previous = earlier->state();
  const MeetingListState& list = meetingListNotifierProvider()->state();
  const UserModel* user = authNotifierProvider()->state().user();
  const auto& known = view.isPrevious() ? previous.meetings : list.meetings;
  MeetingListing listing{.meetings = visibleMeetings(known.value_or(std::vector<MeetingModel>()), view,
                                                     user ? std::optional(user->id) : std::nullopt, now),
                         .error = view.isPrevious() ? previous.error : list.error};
  // After an error nothing is pending or offered, and no further load starts from here.
  if (!listing.error.empty()) return listing;

  // The meetings that are looked for may lie further back: the latest are loaded first.
  const bool hasMore = view.isPrevious() && previous.hasMore() &&
                       !(view.filter.range &&
                         DateTimeUtils::localDay(previous.meetings->back().listingStart()) < view.filter.range->start);
  const bool isEmpty = listing.meetings.empty();
  // Previous meetings are sorted latest first, so back() is the earliest one shown. With
  // moreBefore at 10:00, a list that ends at 11:00 is still searching, one that ends at 9:00 is
  // not.
  const bool searching =
      hasMore && (isEmpty || (previous.moreBefore && listing.meetings.back().listingStart() >= *previous.moreBefore));
  listing.isPending = !known || searching;
  listing.offersMore = !isEmpty && hasMore && !searching && !previous.loading;
  // The limit doubles with each step, such as 50, 100, 200. While a load runs no other is asked
  // for, however often this is called.
  if (searching && isSeen && !previous.loading) earlier->loadUpTo(2 * previous.limit);
  return listing;
}

void reloadMeetings(MeetingRoomsTab tab) {
  tab == MeetingRoomsTab::previous ? previousMeetingsProvider()->load() : meetingListNotifierProvider()->refresh();
}

}  // namespace app
