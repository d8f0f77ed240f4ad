/*
 * Checks the texts for sharing a meeting and for inviting to a personal room. Comparisons look at
 * the end or the middle of a text, so they do not depend on the server's address in the link.
 */
#include "providers/meetings/meeting_share.h"

#include <gtest/gtest.h>

#include "l10n/texts.h"

namespace app {
namespace {

TEST(MeetingShare, SaysOnlyWhatHelpsToComeIn) {
  setLocale("en");
  MeetingModel weekly{.meetingUuid = "occurrence", .title = "Weekly sync", .seriesPublicId = "abc"};
  const std::string link = "/join/abc";
  // The series id stands in for the meeting's own, and the number is dropped because dial-in is
  // off.
  EXPECT_TRUE(meetingShareText(weekly, {"+1 555 0100"}).ends_with(link + "\nMeeting ID: abc"));

  weekly.isPasswordProtected = weekly.dialInEnabled = true;
  weekly.meetingPassword = "s3cret";
  weekly.dialInPin = "42";
  const std::string access = "\nMeeting ID: abc\nPassword: s3cret";
  // Without a number the PIN is of no use and is left out.
  EXPECT_TRUE(meetingShareText(weekly, {}).ends_with(access));
  EXPECT_TRUE(meetingShareText(weekly, {"+1 555 0100", "+44 20 7946 0000"})
                  .ends_with(access + "\nDial-in: +1 555 0100\nDial-in: +44 20 7946 0000\nPhone PIN: 42#"));

  const UserModel user{.personalMeetingId = "4207654321"};
  const std::string unknownRoom = personalRoomInvitation(user, std::nullopt, {"+1 555 0100"});
  EXPECT_TRUE(unknownRoom.starts_with("QARN Meeting\nhttp")) << unknownRoom;
  // The id is shown in groups of four but stays unbroken in the link. No phone line comes between,
  // as the room is unknown.
  EXPECT_NE(unknownRoom.find("/join/4207654321\nMeeting ID: 4207 6543 21\nOpen the link"), std::string::npos)
      << unknownRoom;
}

}  // namespace
}  // namespace app
