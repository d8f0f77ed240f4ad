#include "ui/pages/meetings/waiting_room_page.h"

#include "core/utils/uri.h"
#include "providers/app_router.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

WaitingRoomPage::WaitingRoomPage(std::string meetingId, PageExtra typed, std::chrono::milliseconds interval)
    : id_(std::move(meetingId)), typed_(std::move(typed)), guestId_(guestParticipantId()) {
  spinner_ = spinner(32);
  icon_ = icon("hourglass_top", 64).css("waiting-icon").align(kCenter);
  title_ = paragraph("", "headline").centered();
  subtitle_ = paragraph("", "secondary").centered();
  leave_ = button("", "outlined", [] { appRouterProvider()->go(locationAfterMeeting()); }).id("leave").align(kCenter);
  const El card = column(16, {spinner_, icon_, title_, subtitle_, leave_}).css("waiting").role(ATK_ROLE_ALERT);
  setRoot(scroll(card.align(kCenter, kCenter)).css("lobby"));
  // Not to its button: a second Enter in the lobby would leave again.
  on(root(), "map", [card] { giveKeyboard(card); });
  show("hourglass_top", texts.waitingTitle, texts.waitingSubtitle);
  spawn(wait(interval));
}

WaitingRoomPage::~WaitingRoomPage() {
  if (waits_) spawn(giveUpAdmission(id_));
}

Task<void> WaitingRoomPage::wait(std::chrono::milliseconds interval) {
  const UserModel* user = authNotifierProvider()->state().user();
  const auto* typed = typed_.get<std::string>("name");
  std::string name = user ? user->fullName() : typed ? *typed : "";
  if (name.empty()) name = "Guest";
  co_await meetings_->requestWaitingRoomEntry(id_, name, guestId_);
  while (true) {
    // Without an answer everything stays as it is.
    const auto answer = co_await meetings_->getJoinReadiness(id_, guestId_);
    if (answer && !follow(answer->readiness)) co_return;
    co_await sleepFor(interval);
  }
}

bool WaitingRoomPage::follow(const std::string& readiness) {
  if (readiness == "READY") {
    waits_ = false;
    roomReentryGuardProvider()->allowRejoin(id_);
    appRouterProvider()->go("/room/" + encodeUriComponent(id_), typed_);
  } else if (readiness == "ENDED" || readiness == "DENIED") {
    show("block", texts.waitingDeniedTitle, texts.waitingDeniedSubtitle, false);
  } else if (readiness == "SIGN_IN_REQUIRED") {
    show("lock", texts.waiting_signInRequiredTitle, texts.waiting_signInRequiredSubtitle, false);
  } else if (readiness == "NOT_STARTED") {
    show("schedule", texts.meeting_notStartedTitle, texts.meeting_notStartedWaitSub);
  } else {
    show("hourglass_top", texts.waitingTitle, texts.waitingSubtitle);
  }
  return waits_;
}

void WaitingRoomPage::show(const char* icon, const char* title, const char* subtitle, bool waits) {
  waits_ = waits;
  spinner_.visible(waits);
  icon_.icon(icon);
  title_.text(title);
  subtitle_.text(subtitle);
  leave_.text(waits ? texts.waitingLeave : texts.waitingLeaveShort);
}

}  // namespace app
