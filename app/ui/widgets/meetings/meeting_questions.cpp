/*
 * Asks the host before a meeting is started early or its dial-in PIN is replaced. Both functions
 * wait for a dialog and answer with a bool; the second also makes the change and reports it.
 */
#include "ui/widgets/meetings/meeting_questions.h"

#include "core/utils/server_time.h"
#include "data/repositories/meeting_repository.h"
#include "l10n/dates.h"
#include "l10n/texts.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/app_toast.h"

namespace app {

Task<bool> confirmEarlyStartIfNeeded(ui::Component& asking, MeetingModel meeting) {
  const auto start = meeting.scheduledStartTime;
  // For a start at 15:00 the question is asked until just before 14:30; from 14:30 on the answer
  // is yes at once. The clock is the server's.
  if (meeting.isRecurringRoom || serverNow() >= start - std::chrono::minutes(30)) co_return true;
  const std::string when = formatDate(start, localPattern("yMMMEd")) + " " + formatDate(start, localPattern("jm"));
  const auto yes = co_await showAppConfirm(asking.root(), {.title = texts.meeting_startEarlyTitle,
                                                           .message = texts.meeting_startEarlyBody(when),
                                                           .confirmLabel = texts.commonStart});
  // A dialog closed without an answer is not equal to true and so counts as no.
  co_return yes == true;
}

Task<bool> confirmAndRegenerateDialInPin(ui::Component& asking, std::string meetingId) {
  const auto yes = co_await showAppConfirm(asking.root(), {.title = texts.meeting_newPinTitle,
                                                           .message = texts.meeting_newPinBody,
                                                           .confirmLabel = texts.meeting_newPinConfirm});
  if (yes != true) co_return false;
  const auto changed = co_await meetingRepositoryProvider()->regenerateDialInPin(meetingId);
  // The reason goes to the log only; the toast just says that it failed.
  if (!changed) g_message("[meeting] Dial-in PIN regeneration failed: %s", changed.error().message.c_str());
  showAppToast(asking.root(), changed ? texts.meeting_newPinDone : texts.meeting_newPinFailed);
  co_return changed.has_value();
}

}  // namespace app
