#include "ui/pages/room/meeting_knocks.h"

#include "services/api_error_text.h"
#include "toolkit/name.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/room/room_panel_dock.h"
#include "ui/widgets/shell/desktop_pip.h"

using namespace ui;

namespace app {

MeetingKnocks::MeetingKnocks(El page, const std::string& meetingId)
    : waiting_(waitingRoomParticipantsNotifierProvider(meetingId)), panels_(roomPanelsProvider(meetingId)) {
  setRoot(page);
  watch(root(), waiting_, [this](const Waiting& waiting) { follow(waiting); });
}

void MeetingKnocks::follow(const Waiting& waiting) {
  const auto known = std::exchange(known_, {});
  const WaitingParticipant* newcomer = nullptr;
  for (const auto& who : waiting) {
    if (!known.contains(who.participantKey)) newcomer = &who;
    known_.insert(who.participantKey);
  }
  // The list of participants shows who waits, and so does the mini window.
  const bool isSeen = panels_->state().isOpen(RoomPanel::participants) || desktopPipProvider()->state();
  if (newcomer && !isSeen) announce(*newcomer);
}

void MeetingKnocks::announce(const WaitingParticipant& newcomer) {
  const bool hasList = RoomPanelDock::has(RoomPanel::participants);
  showRoomActionToast(root(), {.message = texts.room_waitingToastEntered(plainName(newcomer.participantName)),
                               .primaryLabel = texts.room_toastAdmit,
                               .onPrimary = [this, key = newcomer.participantKey] { return admit(key); },
                               .secondaryLabel = hasList ? texts.room_toastView : "",
                               .onSecondary = [this] { panels_->open(RoomPanel::participants); }});
}

Task<void> MeetingKnocks::admit(std::string participantKey) {
  const auto admitted = co_await waiting_->admit(participantKey);
  if (!admitted) showAppToast(root(), apiErrorText(admitted.error()));
}

}  // namespace app
