/*
 * Checks the text of an invitation as the knowledge about a meeting grows: first just the id and a
 * typed passcode, then the meeting's details, then the published phone numbers. Two notifiers with
 * an opened setter replace the real ones, so the test feeds in each state by hand and reads the
 * text again after it.
 */
#include "providers/room/meeting_invitation.h"

#include <gtest/gtest.h>

#include "core/utils/deep_link_utils.h"
#include "l10n/texts.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/server_config_provider.h"

using namespace app;

namespace {

// Makes the inherited setter public, so that a state can be given without a server.
struct Details : MeetingDetailsNotifier {
  using MeetingDetailsNotifier::MeetingDetailsNotifier;
  using MeetingDetailsNotifier::set;
};
struct Published : ServerConfigNotifier {
  using ServerConfigNotifier::set;
};

TEST(MeetingInvitation, SaysWhatOthersNeedAndNothingThatLeadsNowhere) {
  // The expected lines are English, so the language must not depend on the machine.
  setLocale("en");
  const auto details = std::make_shared<Details>("uuid");
  const auto published = std::make_shared<Published>();
  const auto typed = typedPasscodeProvider("uuid");
  // The replacements last as long as these subscriptions and refer to the two notifiers above,
  // which therefore have to be declared first.
  const Subscription instead[] = {meetingDetailsNotifierProvider.replace([&](auto&) { return details; }),
                                  serverConfigProvider.replace([&] { return published; })};
  typed->set("1234");

  // Nothing is known yet, but one can already invite.
  EXPECT_EQ(invitationTo("uuid").text(), "Meeting Info\nMeeting ID: uuid\nPasscode: 1234\nInvite link: " +
                                             DeepLinkUtils::buildWebJoinLink("uuid", "1234"));

  MeetingModel meeting{.meetingUuid = "uuid",
                       .title = " ",
                       .hostUsername = "lucas",
                       .isPasswordProtected = true,
                       .meetingPassword = "2468",
                       .dialInEnabled = true,
                       .dialInPin = "77"};
  meeting.seriesPublicId = "planning";
  // From here the meeting's own values win: "2468" replaces the typed "1234", and "planning"
  // replaces "uuid" in both the id and the link. The blank title leaves no trace.
  details->set({.loading = false, .meeting = meeting});
  const std::string rest = "Invite link: " + DeepLinkUtils::buildWebJoinLink("planning", "2468") + "\nHost: lucas";
  const std::string start = "Meeting Info\nMeeting ID: planning\nPasscode: 2468\n";
  EXPECT_EQ(invitationTo("uuid").text(), start + rest);  // a PIN without a number to call

  // Each number gets its own line, and the PIN follows once with a "#" to end it.
  published->set({.dialInNumbers = {"+49 30 1", "+1 212 2"}});
  EXPECT_EQ(invitationTo("uuid").text(), start + "Dial-in: +49 30 1\nDial-in: +1 212 2\nPhone PIN: 77#\n" + rest);
}

}  // namespace
