/*
 * Checks which recent meetings are suggested for what is typed. Meetings with the same displayed
 * id are offered once, and the order of the list is kept.
 */
#include "ui/widgets/meetings/recent_meetings_menu.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(RecentMeetings, OffersEachMeetingOnceByIdAndTitle) {
  const std::vector<RecentMeeting> recent{{.meetingUuid = "1", .publicJoinId = "abc-1", .title = "Weekly"},
                                          {.meetingUuid = "2", .publicJoinId = "abc-1", .title = "Weekly"},
                                          {.meetingUuid = "ab", .title = "Éclair tasting"},
                                          {.meetingUuid = "x", .title = "Abacus"}};
  // The id shown is the join id or, without one, the uuid. Spaces around the text, case, accents
  // and the script of digits make no difference.
  const auto offered = [&](const char* typed) {
    std::string ids;
    for (const auto& meeting : recentSuggestions(recent, typed)) ids += meeting.displayId() + " ";
    return ids;
  };
  EXPECT_EQ(offered(""), "abc-1 ab x ");
  EXPECT_EQ(offered(" ab "), "abc-1 ab x ");
  EXPECT_EQ(offered("éCLAIR"), "ab ");
  EXPECT_EQ(offered("eclair"), "ab ");
  EXPECT_EQ(offered("abc-১"), "abc-1 ");
  EXPECT_EQ(offered("b"), "x ");  // ids from their beginning, titles anywhere
  EXPECT_EQ(recentSuggestions(std::vector<RecentMeeting>(9, recent[0]), "").size(), 1);
}

}  // namespace
}  // namespace app
