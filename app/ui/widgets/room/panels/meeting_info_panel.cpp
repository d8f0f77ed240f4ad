/*
 * Lists the invitation to the meeting as labelled fields, with buttons that copy the link or the
 * whole text. The panel watches the server configuration and the meeting, and asks for fresh
 * details once when it opens. On a change, refresh() builds the invitation again and replaces all
 * fields, but only if it differs from the one shown.
 */
#include "ui/widgets/room/panels/meeting_info_panel.h"

#include "providers/server_config_provider.h"
#include "ui/widgets/common/clipboard.h"

using namespace ui;

namespace app {

// Text is copied into the handler, but notice is kept as a bare pointer, so it must live as long
// as the button.
static El copying(El button, std::string text, const char* notice) {
  on(button, "clicked", [=] {
    copyToClipboard(text);
    showAppToast(button, notice);
  });
  return button;
}

/// Numbers, links and the "#" after them read from left to right in every language.
static El field(const char* name, const std::string& value, El copyButton = nullptr) {
  const El shown = paragraph(value, "info-value").expand();
  auto* label = shown.as<GtkLabel>();
  gtk_label_set_selectable(label, TRUE);
  // The label is set to run from left to right below, so GTK won't mirror its alignment. In a
  // right-to-left interface it therefore needs 1 to sit at the right edge, like the rest.
  gtk_label_set_xalign(label, gtk_widget_get_default_direction() == GTK_TEXT_DIR_RTL ? 1 : 0);
  gtk_widget_set_direction(shown, GTK_TEXT_DIR_LTR);
  const El line = row(12, {shown});
  if (copyButton) line.add(copyButton.align(kEnd, kStart));
  return column(8, {text(name, "info-name"), line});
}

MeetingInfoPanel::MeetingInfoPanel(const RoomPanelPlace& place) : meetingId_(place.meetingId) {
  panel_ = new RoomSidePanel({.onClose = place.close, .body = scroll(fields_)});
  setRoot(panel_->root().id("meeting-info"));
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), serverConfigProvider(), follow);
  watch(root(), details_, &MeetingDetailsState::meeting, follow);
  spawn(details_->refresh());
}

void MeetingInfoPanel::refresh() {
  const MeetingInvitation meeting = invitationTo(meetingId_);
  // The new invitation is stored in the same step, so the next change is compared with what is on
  // screen.
  if (std::exchange(shown_, meeting) == meeting) return;  // somebody may be selecting text
  panel_->setTitle(meeting.title);
  fields_.clear().add(field(texts.room_meetingId, meeting.id));
  if (!meeting.passcode.empty()) fields_.add(field(texts.pmi_passcode, meeting.passcode));
  for (const auto& number : meeting.dialInNumbers) fields_.add(field(texts.meeting_dialIn, number));
  // A PIN of 1234 is shown as "1234#".
  if (!meeting.phonePin.empty()) fields_.add(field(texts.meeting_phonePin, meeting.phonePin + "#"));
  const El copyLink =
      iconButton("content_copy", texts.room_copyInviteLink, "info-copy", nullptr, 18).id("copy-invite-link");
  fields_.add(
      field(texts.room_inviteLink, meeting.link, copying(copyLink, meeting.link, texts.meeting_joinLinkCopied)));
  if (!meeting.host.empty()) fields_.add(field(texts.meeting_host, meeting.host));
  const El copyAll =
      pressable(text(texts.room_copyInfo), texts.room_copyInfo, "link", nullptr).id("copy-meeting-info").align(kStart);
  // The handlers hold the link and text of this build. They stay current because any difference in
  // the invitation builds the buttons anew.
  fields_.add(copying(copyAll, meeting.text(), texts.room_infoCopied));
}

}  // namespace app
