/*
 * Shows how to join a meeting, as a code and as lines that can be copied, and hands the same facts
 * on as a mail. Both refresh() and share() build the invitation anew from the id and the meeting
 * known at opening, so neither works with an old one. Two watches run refresh(), for the meeting's
 * details and for the server's configuration. The layer asks place() for the dialog's rectangle,
 * and place() sets the side of the code on the way.
 */
#include "ui/widgets/meetings/share_meeting_dialog.h"

#include <algorithm>
#include "core/utils/text.h"

#include "core/utils/hand_over.h"
#include "core/utils/uri.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/meetings/meeting_share.h"
#include "providers/room/meeting_invitation.h"
#include "providers/server_config_provider.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/qr_code.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 465, kCode = 237, kNarrowCode = 200, kLeastCode = 120, kEdge = 24;

/// Shows for a moment that it has been pressed.
class CopyButton : public Component {
 public:
  CopyButton(const std::string& name, std::string text) {
    setRoot(iconButton("content_copy", texts.meeting_copyAction, "", [this, text] { copy(text); }, 18));
    root().label(texts.meeting_copyAction + (": " + name)).align(kEnd, kCenter);
  }

 private:
  void copy(const std::string& text) {
    copyToClipboard(text);
    root().icon("check").css("copied").description(texts.commonCopied);
    // After two seconds this undoes the three changes above: icon, class and description.
    back_.start(2s, [this] { root().icon("content_copy").css("copied", false).description(""); });
  }
  Timer back_;
};

struct Line {
  std::string name, value;
  bool operator==(const Line&) const = default;
};

// The id and the link are in each list, the rest only if the meeting has it. With a passcode, two
// numbers and a PIN there are six lines. The "#" is part of the PIN's value, so it is copied too.
std::vector<Line> linesOf(const MeetingInvitation& meeting) {
  std::vector<Line> lines{{texts.qr_meetingIdLabel, meeting.id}};
  if (!meeting.passcode.empty()) lines.push_back({texts.meeting_badgePassword, meeting.passcode});
  for (const auto& number : meeting.dialInNumbers) lines.push_back({texts.meeting_dialIn, number});
  if (!meeting.phonePin.empty()) lines.push_back({texts.meeting_phonePin, meeting.phonePin + "#"});
  lines.push_back({texts.qr_joinLinkLabel, meeting.link});
  return lines;
}

// Only the text on the screen goes through leftToRight(); the copy button gets the value as it is.
El lineRow(const Line& line) {
  const std::string shown = leftToRight(line.value);
  const El value = text(shown, "strong").tooltip(shown);
  return row(8, {column(2, {text(line.name, "caption"), value}).expand(), make<CopyButton>(line.name, line.value)})
      .css("share-line");
}

class ShareMeetingDialog : public Component {
 public:
  ShareMeetingDialog(const std::string& meetingId, std::optional<MeetingModel> known, std::function<void()> close)
      : meetingId_(meetingId), known_(std::move(known)), details_(meetingDetailsNotifierProvider(meetingId)) {
    const El cross = iconButton("close", texts.commonClose, "close-mark", close, 14).id("close-mark").align(kEnd);
    const El words = column(2, {text(texts.qr_dialogTitle, "title"), title_}).align(kFill, kCenter).expand();
    const El heading = row(12, {signBox("qr_code_2", 28, "share-sign"), words});
    const El area = scroll(lines_);
    // Lets the area ask for the height of its lines. Otherwise its natural height wouldn't grow
    // with them, and place() would reckon with too little.
    gtk_scrolled_window_set_propagate_natural_height(area.as<GtkScrolledWindow>(), TRUE);
    const El share = button(texts.qr_share, isWide_ ? "outlined pane-button" : "quiet", [this] {
                       return this->share();
                     }).id("share");
    const El done = button(texts.commonDone, isWide_ ? "filled pane-button" : "quiet", close).id("done");
    setRoot(column(16, {column(0, {cross, heading}), code_->root(), area, row(12, {share, done}).align(kEnd)}));
    root().css("modal modal-content").role(ATK_ROLE_DIALOG).label(texts.qr_dialogTitle);
    done.focus();
    watch(root(), details_, [this](const auto&) { refresh(); });
    watch(root(), serverConfigProvider(), [this](const auto&) { refresh(); });
  }

  /// In a low window the code shrinks first, then the lines scroll.
  Rect place(Size window) {
    const int width = std::min(kWidth, window.width - 2 * kEdge), room = window.height - 2 * kEdge;
    // The height of everything but the code. Taking off the present side keeps the result
    // independent of what an earlier call has set.
    const int rest = measure(root(), width).height - code_->side();
    // With room 452 and rest 300 in a wide layout, the code gets 152 of its 237. With rest 400
    // only 52 would be left, so it stays at 120, and the height below is cut from 520 to 452. The
    // inner clamp keeps the upper bound from falling under kLeastCode, which std::clamp requires.
    code_->setSide(
        std::clamp(room - rest, kLeastCode, std::clamp(width - 2 * kEdge, kLeastCode, isWide_ ? kCode : kNarrowCode)));
    const int height = std::min(rest + code_->side(), room);
    return {(window.width - width) / 2, (window.height - height) / 2, width, height};
  }

 private:
  void refresh() {
    const MeetingInvitation meeting = invitationTo(meetingId_, known_);
    title_.text(meeting.title);
    code_->setText(meeting.link);
    // Lines are told apart by their value, since several dial-in numbers share one name.
    showItems(lines_, linesOf(meeting), &Line::value, lineRow);
  }
  Task<void> share() {
    const MeetingInvitation meeting = invitationTo(meetingId_, known_);
    return shareText(
        *this, meeting.title,
        buildMeetingShareText(meeting.title, meeting.id, meeting.passcode, meeting.phonePin, meeting.dialInNumbers));
  }

  const bool isWide_ = isWideLayout();  // as it was opened
  const std::string meetingId_;
  const std::optional<MeetingModel> known_;
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const El title_ = text("", "secondary"), lines_ = column(0);
  QrCode* const code_ = new QrCode(texts.qr_dialogTitle, kCode);
};

}  // namespace

void showShareMeetingDialog(GtkWidget* context, const std::string& meetingId,
                            const std::optional<MeetingModel>& known) {
  auto& layers = Layers::of(context);
  // Needed before the layer is opened, because the dialog's buttons are built with it.
  const auto close = layers.closeNext();
  auto* dialog = new ShareMeetingDialog(meetingId, known, close);
  layers.open({.content = dialog->root(),
               .place = [dialog](Size window, El) { return dialog->place(window); },
               .barrier = "dim",
               .dismiss = close,
               .owner = context});
}

// The text is needed again after the wait, so it is taken by value and lives in the coroutine.
// Encoding keeps an "&" in a title from beginning a new field of the mailto address.
Task<void> shareText(Component& asking, std::string subject, std::string text, guint32 pressedAt) {
  if (co_await openExternally("mailto:?subject=" + encodeUriComponent(subject) + "&body=" + encodeUriComponent(text),
                              pressedAt))
    co_return;
  copyToClipboard(text);
  showAppToast(asking.root(), texts.meeting_inviteCopied);
}

}  // namespace app
