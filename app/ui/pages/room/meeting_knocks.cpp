/*
 * Compares each list of waiting people with the one before and tells of newcomers: by desktop
 * notification, by a toast with a button to admit, or through the screen reader if the list is
 * already open. One key names both toast and notification, so that either can be taken back once
 * the host looks at the list.
 */
#include "ui/pages/room/meeting_knocks.h"

#include "core/utils/window_activity.h"
#include "services/api_error_text.h"
#include "toolkit/widgets/screen_reader.h"
#include "ui/pages/room/desktop_told.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/shell/fullscreen_mode.h"

using namespace ui;

namespace app {

MeetingKnocks::MeetingKnocks(El page, const std::string& meetingId)
    : key_("waiting:" + meetingId),
      waiting_(waitingRoomParticipantsNotifierProvider(meetingId)),
      panels_(roomPanelsProvider(meetingId)) {
  setRoot(page);
  watch(root(), waiting_, [this](const Waiting& waiting) { follow(waiting); });
  // Runs when the panels or the window's activity change. An open list is enough to hide the
  // toast, but the notification stays until the window is active too.
  const auto look = [this](auto&&...) {
    if (!panels_->state().isOpen(RoomPanel::participants)) return;
    hideRoomActionToast(key_);
    if (windowActiveProvider()->state()) stopNotifying();
  };
  watch(root(), panels_, look);
  watch(root(), windowActiveProvider(), look);
  watch(root(), notificationTapProvider(), [this](const std::string& key) {
    if (key != key_) return;
    notificationTapProvider()->set("");
    desktopPipProvider()->exitMini();
    showList();
  });
}

// After {A, B}, the list {B, C, D} gives two newcomers, and the toast names D, the last of them.
// Somebody who leaves and returns counts as new again.
void MeetingKnocks::follow(const Waiting& waiting) {
  const auto known = std::exchange(known_, {});
  const WaitingParticipant* newcomer = nullptr;
  size_t newcomers = 0;
  for (const auto& who : waiting) {
    if (!known.contains(who.participantKey)) newcomer = &who, ++newcomers;
    known_.insert(who.participantKey);
  }
  // The toast offers to admit one person, so it goes when they no longer wait, even if others do.
  if (!known_.contains(announced_)) hideRoomActionToast(key_);
  if (waiting.empty()) stopNotifying();
  if (!newcomer) return;
  const bool isNotified = isDesktopTold(root());
  if (isNotified) notify(waiting, newcomers);
  // The list of participants shows who waits, and so does the mini window.
  if (desktopPipProvider()->state()) return;
  // In full screen an open panel doesn't count as seen, so the toast appears all the same.
  const bool hasList = panels_->state().isOpen(RoomPanel::participants) && !fullscreenModeProvider()->state();
  if (!hasList) announce(*newcomer);
  if (hasList && !isNotified) tellScreenReaders(texts.room_waitingToastEntered(nameOf(*newcomer)));
}

// For several newcomers the text gives everybody who waits: one known and two new make 3.
void MeetingKnocks::notify(const Waiting& waiting, size_t newcomers) {
  notifications_->show(key_, texts.room_waitingNotifyTitle,
                       newcomers == 1 ? texts.room_waitingNotifyBody(nameOf(waiting.back()))
                                      : texts.room_waitingNotifyBodyMany(int(waiting.size())));
  isNotified_ = true;
}

void MeetingKnocks::stopNotifying() {
  if (std::exchange(isNotified_, false)) notifications_->withdraw(key_);
}

void MeetingKnocks::announce(const WaitingParticipant& newcomer) {
  announced_ = newcomer.participantKey;
  // The button's action holds a copy of the key, since `newcomer` may be gone from the list by the
  // time it is pressed.
  showRoomActionToast(root(), {.message = texts.room_waitingToastEntered(nameOf(newcomer)),
                               .primaryLabel = texts.room_toastAdmit,
                               .onPrimary = [this, key = newcomer.participantKey] { return admit(key); },
                               .secondaryLabel = texts.room_toastView,
                               .onSecondary = [this] { showList(); },
                               .about = key_});
}

void MeetingKnocks::showList() {
  fullscreenModeProvider()->exit();
  panels_->open(RoomPanel::participants);
}

Task<void> MeetingKnocks::admit(std::string participantKey) {
  const auto admitted = co_await waiting_->admit(participantKey);
  if (!admitted) showAppToast(root(), apiErrorText(admitted.error()));
}

}  // namespace app
