/*
 * Gathers what a guest needs into one value and writes it out as lines of text. The details loaded
 * for the meeting win over the copy that the caller passes in; without either, only the id, a
 * general title and a passcode typed earlier remain. What isn't known stays empty, and the text
 * skips it.
 */
#include "providers/room/meeting_invitation.h"

#include "core/utils/deep_link_utils.h"
#include "core/utils/text.h"
#include "l10n/texts.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/server_config_provider.h"

namespace app {

MeetingInvitation invitationTo(const std::string& meetingId, const std::optional<MeetingModel>& known) {
  const auto details = meetingDetailsNotifierProvider(meetingId);
  const auto& meeting = details->state().meeting ? details->state().meeting : known;
  MeetingInvitation invitation{.id = meeting ? meeting->publicJoinId() : meetingId};
  if (meeting) {
    invitation.title = trimmed(meeting->title);
    invitation.host = trimmed(meeting->hostFullName());
    if (meeting->isPasswordProtected) invitation.passcode = meeting->meetingPassword.value_or("");
    const auto numbers = serverConfigProvider()->state().dialInNumbers;
    // A number is no use without a pin, nor a pin without a number, so both fields are filled
    // together or stay empty.
    if (meeting->dialInEnabled && !numbers.empty() && !meeting->dialInPin.value_or("").empty()) {
      invitation.dialInNumbers = numbers;
      invitation.phonePin = *meeting->dialInPin;
    }
  }
  if (invitation.title.empty()) invitation.title = texts.room_meetingInfo;
  // Has to come before the link is built, because the link carries the passcode.
  if (invitation.passcode.empty()) invitation.passcode = typedPasscodeProvider(meetingId)->state();
  invitation.link = DeepLinkUtils::buildWebJoinLink(invitation.id, invitation.passcode);
  return invitation;
}

std::string MeetingInvitation::text() const {
  std::string lines = title;
  const auto add = [&](const std::string& name, const std::string& value) {
    if (!value.empty()) lines += "\n" + name + ": " + value;
  };
  add(texts.room_meetingId, numberToCopy(id));
  add(texts.pmi_passcode, passcode);
  for (const auto& number : dialInNumbers) add(texts.meeting_dialIn, numberToCopy(number));
  // Without a pin the value must stay empty, or a line with a lone "#" would be written.
  add(texts.meeting_phonePin, phonePin.empty() ? "" : numberToCopy(phonePin + "#"));
  add(texts.room_inviteLink, link);
  add(texts.meeting_host, host);
  return lines;
}

}  // namespace app
