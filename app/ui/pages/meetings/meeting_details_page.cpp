/*
 * Shows one meeting as a dialog, a page or a pane, and carries out what its buttons ask. Changes
 * of the loaded details, the waiting room gate, the dial-in numbers, the layout and the minute all
 * end in refresh(), which gathers a Shown value and hands it to the layout functions that build
 * the parts. The actions go through details_ or through helpers elsewhere. Several of them call
 * meeting(), which dereferences the optional in the state, so they may run only while a meeting is
 * loaded.
 */
#include "ui/pages/meetings/meeting_details_page.h"

#include <algorithm>

#include "core/utils/window_activity.h"
#include "providers/meetings/meeting_list_provider.h"
#include "providers/meetings/meeting_rights.h"
#include "providers/meetings/meeting_share.h"
#include "services/api_error_text.h"
#include "toolkit/widgets/fitting.h"
#include "ui/pages/meetings/details/meeting_details_layouts.h"
#include "ui/widgets/common/busy_cover.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/common/plan_limit_dialog.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/meetings/details/participants_card.h"
#include "ui/widgets/meetings/details/past_sessions_card.h"
#include "ui/widgets/meetings/details/whiteboards_section.h"
#include "ui/widgets/meetings/meeting_questions.h"
#include "ui/widgets/meetings/personal_room/personal_room_form.h"
#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

Rect placeDetails(Size window, El) {
  // The outer minimum comes last, so that the lower bound of 420 can't push the dialog out of a
  // small window. A window 1000 high gives 900, clamped to 820; one 440 high gives 396, raised to
  // 420, then cut to 440 - 48 = 392.
  const int width = std::min(widthForText(720), window.width - 48);
  const int height = std::min(std::clamp(window.height * 9 / 10, 420, 820), window.height - 48);
  return {(window.width - width) / 2, (window.height - height) / 2, width, height};
}

}  // namespace

void MeetingDetailsPage::showAsDialog(GtkWidget* context, const std::string& meetingId) {
  auto& layers = Layers::of(context);
  // The page takes its close action in the constructor, before there is a layer to close, so the
  // action is fetched first. The same one serves as the layer's dismissal.
  const auto close = layers.closeNext();
  const El page = make<MeetingDetailsPage>(meetingId, Mode::modal, close);
  layers.open({.content = page.css("schedule-dialog"),
               .place = placeDetails,
               .barrier = "dim",
               .dismiss = close,
               .owner = context});
}

// Members are initialised in the order of their declaration in the class, whatever the order here.
// failure() uses reason_ and details_, and content() uses top_, sessions_, boards_ and bottom_, so
// those must stay declared before failure_ and content_.
MeetingDetailsPage::MeetingDetailsPage(const std::string& meetingId, Mode mode, std::function<void()> close)
    : meetingId_(meetingId),
      mode_(mode),
      close_(std::move(close)),
      details_(meetingDetailsNotifierProvider(meetingId)),
      edit_(iconButton(
                "edit", texts.meeting_editMeeting, "", [this] { return edit(); }, 20)
                .id("edit")),
      top_(column(0)),
      sessions_(column(0)),
      boards_(make<WhiteboardsSection>(meetingId)),
      bottom_(column(0)),
      loading_(column(0, {spinner(36).align(kCenter, kCenter).expand(true, true)}).css("late")),
      reason_(paragraph("", "state-message").centered()),
      failure_(failure()),
      content_(content()) {
  setRoot(column(0, {heading(), loading_.expand(true, true), failure_, content_}).css("meeting-details"));
  root().role(mode == Mode::modal ? ATK_ROLE_DIALOG : ATK_ROLE_PANEL).label(texts.meeting_detailsTitle);
  watch(root(), details_, [this](const auto&) { refresh(); });
  watch(root(), waitingRooms_, [this](bool) { refresh(); });
  watch(root(), server_, &ServerConfig::dialInNumbers, [this](const auto&) { refresh(); });
  followLayout(root(), [this](bool) { refresh(); });
  followMinutes(root(), [this](Time) { refresh(); });  // its time may be over
  // Whenever the user comes back to it: it may have been changed elsewhere.
  const auto comesIntoView = [this] {
    // Only a meeting that is already there is fetched again, and only while the page is mapped: a
    // window that becomes active with this page hidden behind another loads nothing.
    if (details_->state().meeting && gtk_widget_get_mapped(root())) spawn(reload());
  };
  on(root(), "map", comesIntoView);
  // The lambda is copied into the callback, since the local one is gone by the time the window
  // becomes active again.
  watch(root(), windowActiveProvider(), [=](bool active) {
    if (active) comesIntoView();
  });
}

El MeetingDetailsPage::heading() {
  const bool isDialog = mode_ == Mode::modal;
  const El leave = iconButton(
      isDialog ? "close" : "arrow_back", isDialog ? texts.commonClose : texts.commonGoBack, "", [this] { close_(); },
      20);
  const El again = iconButton("refresh", texts.commonRefresh, "", [this] { return reload(true); }, 20);
  const El bar = row(8, {leave.id("leave-details").align(kStart, kCenter)}).css("details-bar");
  // GtkBox centres this widget on the whole bar, so the title stays in the middle though there is
  // one button on the left and up to two on the right.
  gtk_box_set_center_widget(bar.as<GtkBox>(), text(texts.meeting_detailsTitle, "title"));
  gtk_box_pack_end(bar.as<GtkBox>(), row(4, {again.id("refresh-details"), edit_}).align(kEnd, kCenter), FALSE, FALSE,
                   0);
  return bar;
}

El MeetingDetailsPage::failure() {
  const El retry = button(texts.commonRetry, "outlined", [this] { return details_->refresh(); });
  return column(0,
                {icon("error", 48).css("error-icon"), paragraph(texts.meeting_errorLoading, "state-title").centered(),
                 reason_, retry.id("retry").align(kCenter)})
      .css("state-view")
      .align(kCenter, kCenter)
      .expand(true, true);
}

El MeetingDetailsPage::content() {
  const El more = column(16, {make<ParticipantsCard>(details_), bottom_});
  // In a dialog or a page, the participants and share buttons stand here only in the wide layout.
  // The pane keeps the column in any case, though refresh() hides bottom_ there.
  if (mode_ != Mode::pane) followLayout(more, [more](bool wide) { more.visible(wide); });
  const El all = column(16, {top_, sessions_, boards_, more}).css("details-content");
  return scroll(mode_ == Mode::pane ? all : limitWidth(widthForText(720), all)).expand(true, true);
}

// Brings every part in line with the current state. `shown` holds one entry or none, so without a
// meeting the lists passed to showItems() are empty and nothing below may read shown[0] unchecked.
void MeetingDetailsPage::refresh() {
  const MeetingDetailsState& now = details_->state();
  const UserModel* user = authNotifierProvider()->state().user();
  std::vector<Shown> shown;
  if (now.meeting) {
    // The invited are counted from the participants of the state, or from the meeting's own list
    // while those are empty: with none in the state and five in the meeting, the count is 5.
    shown.push_back({.meeting = *now.meeting,
                     .isHost = user && now.meeting->isHost(user->id),
                     .isOver = !canEnter(*now.meeting),
                     .dialInNumbers = server_->state().dialInNumbers,
                     .invited = std::ssize(now.participants.empty() ? now.meeting->participants : now.participants),
                     .isWide = mode_ == Mode::pane || isWideLayout(),
                     // The other forms don't depend on it, and so aren't built anew under an open menu.
                     .hasWaitingRooms = mode_ == Mode::pane || !isWideLayout() || waitingRooms_->state()});
  }
  const auto layout = mode_ == Mode::pane ? paneDetails : wideDetails;
  const auto id = [](const Shown& one) { return one.meeting.id; };
  // A pane has isWide set in any window, so it gets paneDetails; the other modes switch between
  // wideDetails and narrowDetails with the window.
  showItems(top_, shown, id,
            [=, this](const Shown& one) { return one.isWide ? layout(*this, one) : narrowDetails(*this, one); });
  showItems(bottom_, shown, id, [this](const Shown& one) { return shareButtons(*this, one); });
  for (const El more : {boards_, bottom_}) more.visible(mode_ != Mode::pane);
  // std::exchange runs only once there is a meeting, so the card is added by the first refresh
  // that has one, and not again. It keeps the isHost of that moment.
  if (!shown.empty() && !std::exchange(hasSessions_, true)) {
    sessions_.add(make<PastSessionsCard>(meetingId_, shown[0].isHost));
  }
  // now.meeting may be dereferenced here because `shown` is filled only when it has a value, and
  // that is tested first.
  edit_.visible(mode_ != Mode::pane && !shown.empty() && shown[0].isHost &&
                now.meeting->meetingStatus == MeetingStatus::scheduled);
  reason_.text(now.error);
  loading_.visible(now.loading);
  // An error replaces the content only when there is no meeting. If a reload fails, the meeting
  // already loaded stays on view.
  failure_.visible(!now.meeting && !now.error.empty());
  content_.visible(now.meeting.has_value());
}

// Loads the meeting again and works out from the state what became of it. A meeting that is still
// there together with an error counts as deleted; a failed load without that error is reported
// only if the user asked.
Task<void> MeetingDetailsPage::reload(bool isAsked) {
  const auto loaded = co_await details_->load();
  if (!details_->state().meeting) co_return;  // the page tells why
  const bool isDeleted = !details_->state().error.empty();
  if (!loaded && !isDeleted && isAsked) showAppToast(root(), texts.meeting_errorLoading);
  // While hidden, the page neither tells nor closes. The meeting is still in the state, so the
  // next "map" reloads it and comes here again.
  if (!isDeleted || !gtk_widget_get_mapped(root())) co_return;
  showAppToast(root(), texts.meeting_deleted);
  // close_() removes the page, so it comes last and no member is used after it.
  meetingListNotifierProvider()->refresh();
  close_();
}

void MeetingDetailsPage::enter(bool starting) {
  // Copied because close_() removes the dialog, and meetingId_ may go with it before the lobby is
  // opened.
  const std::string id = meetingId_;
  if (mode_ == Mode::modal) close_();
  openPreMeeting(id, starting);
}

void MeetingDetailsPage::join() { enter(false); }

Task<void> MeetingDetailsPage::start() {
  if (!co_await confirmEarlyStartIfNeeded(*this, meeting())) co_return;
  auto covered = coverWindow(root());
  const auto started = co_await details_->startMeeting();
  // Released as soon as the answer is there, so that the cover doesn't last into the lobby or lie
  // over the message about a failure.
  covered.reset();
  if (started) co_return enter(true);
  // A 404 means the server doesn't know the meeting, so reload() finds out whether it was deleted
  // and closes the page if so. Other failures are shown as they are.
  started.error().status == 404 ? spawn(reload()) : showStartFailure(root(), started.error());
}

Task<void> MeetingDetailsPage::stop() {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.meeting_endMeeting,
                                                    .message = texts.meeting_endConfirm,
                                                    .confirmLabel = texts.meeting_endMeeting,
                                                    .kind = AppModalKind::destructive});
  // Only an explicit yes ends the meeting.
  if (yes != true) co_return;
  const auto stopped = co_await details_->stopMeeting();
  showAppToast(root(), stopped ? texts.meeting_ended : apiErrorText(stopped.error()));
}

void MeetingDetailsPage::edit() {
  if (!meeting().isPersonal) return openEditMeeting(root(), meeting());
  // The settings may be saved after this page is gone, so the callback checks the lifetime before
  // it touches any member. meetingId_ is const: with the same id the page loads anew, with another
  // it can only close.
  const auto saved = [this, alive = lifetime()](const std::string& id) {
    if (!*alive) return;
    id == meetingId_ ? spawn(details_->refresh()) : close_();  // there is no room with the old id any more
  };
  spawn(openPersonalRoomSettings(*this, meetingId_, saved));
}

Task<void> MeetingDetailsPage::remove() { return HomeActions::deleteMeeting(*this, meetingId_, close_); }

Task<void> MeetingDetailsPage::share() {
  return shareText(*this, meeting().title, meetingShareText(meeting(), server_->state().dialInNumbers));
}

void MeetingDetailsPage::showQr() { showShareMeetingDialog(root(), meetingId_, meeting()); }

void MeetingDetailsPage::copyInvitation() {
  copy(meetingShareText(meeting(), server_->state().dialInNumbers), texts.meeting_inviteCopied);
}

Task<void> MeetingDetailsPage::renewPin() {
  // The details are fetched again only after a confirmed renewal, as the page would otherwise go
  // on showing the old PIN.
  if (co_await confirmAndRegenerateDialInPin(*this, meetingId_)) co_await details_->refresh();
}

void MeetingDetailsPage::copy(const std::string& text, const char* message) {
  copyToClipboard(text);
  showAppToast(root(), message);
}

}  // namespace app
