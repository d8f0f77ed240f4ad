/*
 * Checks that the meeting list recovers from two refused requests: nothing here asks again, so the
 * notifier must retry by itself and clear its error.
 */
#include "providers/meetings/meeting_list_provider.h"

#include "providers/signed_in.h"

namespace app {
namespace {

using MeetingList = SignedIn;

TEST_F(MeetingList, ComesByItselfOnceTheServiceIsBack) {
  refuse("GET /meetings/host/my-meetings", 2);
  const auto list = std::make_shared<MeetingListNotifier>(std::chrono::milliseconds(50));
  EXPECT_TRUE(waitFor([&] { return list->state().error != ""; }));
  EXPECT_TRUE(waitFor([&] { return list->state().meetings.has_value(); }));
  EXPECT_EQ(list->state().error, "");
}

}  // namespace
}  // namespace app
