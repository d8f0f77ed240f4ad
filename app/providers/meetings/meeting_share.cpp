/*
 * Puts together invitations as plain text: a heading, the join link, and then labelled lines for
 * those who come in another way. Ordinary meetings and the personal room differ in their heading
 * and in where the id comes from, but share access() for the lines below the link. An empty
 * passcode or PIN means that there is none, and its line is left out.
 */
#include "providers/meetings/meeting_share.h"

#include "config/brand_config.h"
#include "core/utils/deep_link_utils.h"
#include "core/utils/text.h"
#include "l10n/texts.h"

namespace app {

namespace {

// A passcode that is still stored while protection is off gets into neither link nor text.
std::string passcodeOf(const MeetingModel& meeting) {
  return meeting.isPasswordProtected ? meeting.meetingPassword.value_or("") : "";
}

// The break stands in front, so lines can be added to a text that doesn't end with one.
std::string line(const char* label, const std::string& value) { return std::string("\n") + label + ": " + value; }

std::string pinOf(const MeetingModel& meeting) { return meeting.dialInEnabled ? meeting.dialInPin.value_or("") : ""; }

/// What one needs beside the link to come in by another way.
std::string access(const std::string& shownId, const std::string& passcode, const std::string& pin,
                   const std::vector<std::string>& dialInNumbers) {
  std::string text = line(texts.room_meetingId, numberToCopy(shownId));
  if (!passcode.empty()) text += line(texts.meeting_badgePassword, passcode);
  // Dialling in takes both a PIN and a number, so if either is missing the text ends here.
  if (pin.empty() || dialInNumbers.empty()) return text;
  // Each number gets its own line, and one PIN line follows for all: two numbers with PIN 1234
  // make three lines, the last built from 1234#.
  for (const auto& number : dialInNumbers) text += line(texts.meeting_dialIn, numberToCopy(number));
  return text + line(texts.meeting_phonePin, numberToCopy(pin + "#"));
}

}  // namespace

std::string joinLink(const MeetingModel& meeting) {
  return DeepLinkUtils::buildWebJoinLink(meeting.publicJoinId(), passcodeOf(meeting));
}

std::string buildMeetingShareText(const std::string& title, const std::string& id, const std::string& passcode,
                                  const std::string& pin, const std::vector<std::string>& dialInNumbers) {
  // The passcode is in the link and again in its own line, for those who type the id by hand.
  return title + "\n" + DeepLinkUtils::buildWebJoinLink(id, passcode) + access(id, passcode, pin, dialInNumbers);
}

std::string meetingShareText(const MeetingModel& meeting, const std::vector<std::string>& dialInNumbers) {
  return buildMeetingShareText(meeting.title, meeting.publicJoinId(), passcodeOf(meeting), pinOf(meeting),
                               dialInNumbers);
}

std::string personalRoomShareText(const UserModel& user, const std::optional<MeetingModel>& room,
                                  const std::vector<std::string>& dialInNumbers) {
  // An unknown room is replaced by a default one, so that the helpers below need no case of their
  // own for it.
  const MeetingModel known = room.value_or(MeetingModel());
  // The link is built from the plain personal id, while the line below it starts from the
  // formatted one.
  const std::string link = DeepLinkUtils::buildWebJoinLink(user.personalMeetingId.value_or(""), passcodeOf(known));
  // Without a title its line break goes too, so the text starts with the app's name and not with
  // an empty line.
  return (known.title.empty() ? "" : known.title + "\n") + BrandConfig::current().appName + "\n" + link +
         access(user.formattedPmi(), passcodeOf(known), pinOf(known), dialInNumbers);
}

std::string personalRoomInvitation(const UserModel& user, const std::optional<MeetingModel>& room,
                                   const std::vector<std::string>& dialInNumbers) {
  return personalRoomShareText(user, room, dialInNumbers) + "\n" +
         texts.pmi_invitationInstructions(BrandConfig::current().appName);
}

}  // namespace app
