/*
 * Asks for admission to a meeting and keeps the user informed until they are let in, turned away
 * or leave. The widgets are built once; follow() then shows, hides and rewords them with each
 * state of entry_. Being admitted and starting the meeting oneself both end in enter().
 */
#include "ui/pages/meetings/waiting_room_page.h"

#include "core/utils/uri.h"
#include "data/repositories/meeting_repository.h"
#include "providers/app_router.h"
#include "providers/auth/pending_join_provider.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

WaitingRoomPage::WaitingRoomPage(std::string meetingId, PageExtra typed)
    : id_(std::move(meetingId)), typed_(std::move(typed)) {
  spinner_ = spinner(32);
  icon_ = icon("hourglass_top", 64).css("waiting-icon").align(kCenter);
  title_ = paragraph("", "headline").centered();
  subtitle_ = paragraph("", "secondary").centered();
  leave_ = button("", "outlined", [] { appRouterProvider()->go(locationAfterMeeting()); }).id("leave").align(kCenter);
  start_ = button(texts.meeting_startMeeting, "filled", [this] { return start(); }).id("start").align(kCenter);
  // Signing in leads away from this page, so the meeting id and the passcode, or an empty one if
  // none was typed, are handed over first for the join afterwards.
  const auto signIn = [this] {
    const auto* passcode = typed_.get<std::string>("passcode");
    joinAfterSignIn(id_, passcode ? *passcode : "");
    appRouterProvider()->go("/login");
  };
  signIn_ = button(texts.authSignIn, "filled", signIn).id("sign-in").align(kCenter);
  const El asHost =
      pressable(row(8, {icon("login", 18), text(texts.authSignIn)}), texts.authSignIn, "button quiet", signIn);
  forHosts_ = column(16, {divider(), paragraph(texts.waiting_hostLoginPrompt, "secondary").centered(),
                          asHost.id("host-sign-in").align(kCenter)});
  const El card = column(16, {spinner_, icon_, title_, subtitle_, start_, signIn_, leave_, forHosts_})
                      .css("waiting")
                      .role(ATK_ROLE_ALERT);
  setRoot(scroll(card.align(kCenter, kCenter)).css("lobby"));
  // The keyboard doesn't go to the button: a second Enter in the lobby would leave again.
  on(root(), "map", [card] { giveKeyboard(card); });
  const auto* name = typed_.get<std::string>("name");
  spawn(entry_->requestJoin(id_, name ? *name : ""));
  watch(root(), entry_, [this](const WaitingRoomState& state) { follow(state); });
}

// The first branch that fits wins, so their order matters: someone who can start a meeting that
// hasn't begun sees the start button without a spinner, not the waiting text of notStarted further
// down. The sign-in prompt for hosts is decided apart from this and appears only to those not
// signed in.
void WaitingRoomPage::follow(const WaitingRoomState& state) {
  using enum WaitingRoomState::Phase;
  start_.visible(state.canStart);
  signIn_.visible(state.signInRequired);
  forHosts_.visible(state.notStarted && !auth_->state().user());
  if (state.phase == admitted) {
    enter();
  } else if (state.canStart) {
    show("schedule", texts.meeting_notStartedTitle, texts.meeting_notStartedWaitSub, false);
  } else if (state.ended) {
    show("call_end", texts.room_meetingEndedTitle, "", false);
  } else if (state.signInRequired) {
    show("lock", texts.waiting_signInRequiredTitle, texts.waiting_signInRequiredSubtitle, false);
  } else if (state.phase == denied) {
    show("block", texts.waitingDeniedTitle, texts.waitingDeniedSubtitle, false);
  } else if (state.notStarted) {
    show("schedule", texts.meeting_notStartedTitle, texts.meeting_notStartedWaitSub, true);
  } else {
    show("hourglass_top", texts.waitingTitle, texts.waitingSubtitle, true);
  }
}

// `waits` governs both the spinner and the wording of the leave button. An empty subtitle, as for
// an ended meeting, is hidden so that it takes up no space.
void WaitingRoomPage::show(const char* icon, const char* title, const char* subtitle, bool waits) {
  spinner_.visible(waits);
  icon_.icon(icon);
  title_.text(title);
  subtitle_.text(subtitle).visible(*subtitle != 0);
  leave_.text(waits ? texts.waitingLeave : texts.waitingLeaveShort);
}

/// Whoever opens the lid hours later comes to the lobby: they would be on air at once.
void WaitingRoomPage::enter() {
  // The guard is told before the router moves, so that it already knows when the room is opened.
  // typed_ goes along, so the passcode and name reach the next page.
  roomReentryGuardProvider()->allowRejoin(id_);
  appRouterProvider()->go("/room/" + encodeUriComponent(id_) + (entry_->isLongAbsent() ? "/preview" : ""), typed_);
}

Task<void> WaitingRoomPage::start() {
  const auto started = co_await meetingRepositoryProvider()->startMeeting(id_);
  // After a failure the page stays as it is, and the user can try again.
  if (!started) co_return showAppToast(root(), apiErrorText(started.error()));
  enter();
}

}  // namespace app
