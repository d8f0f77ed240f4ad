/*
 * Holds the form over a ScheduleNotifier and governs how it closes. The leave button, Escape and
 * the dismissal of the dialog go through leave(), and navigation elsewhere goes straight to
 * mayClose(), which both share. A successful submit() closes without a question.
 */
#include "ui/pages/meetings/schedule_page.h"

#include "providers/app_router.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/common/discard_question.h"
#include "ui/widgets/meetings/schedule/form_dialog.h"

using namespace ui;

namespace app {

void SchedulePage::showAsDialog(GtkWidget* context, const std::optional<MeetingModel>& meeting) {
  const auto close = Layers::of(context).closeNext();
  auto* page = new SchedulePage(meeting, close);
  openForm(context, page->root(), [page] { return page->leave(); }, close);
}

SchedulePage::SchedulePage(const std::optional<MeetingModel>& meeting, std::function<void()> close)
    : schedule_(std::make_shared<ScheduleNotifier>(meeting)),
      close_(std::move(close)),
      fields_(new ScheduleFields(schedule_)) {
  auto* frame = new FormFrame({.title = meeting ? texts.meeting_editMeeting : texts.meeting_scheduleMeeting,
                               .shortSave = meeting ? texts.commonSave : texts.commonCreate,
                               .fields = fields_->root(),
                               .leave = [this] { return leave(); },
                               .save = [this] { return submit(); },
                               .saveId = "save-meeting"});
  setRoot(frame->root());
  watch(root(), schedule_, &ScheduleState::saving, [frame](bool saving) { frame->setSaving(saving); });
  // Returning true for Escape keeps GTK from passing the key on; other keys go their usual way.
  onEvent(root(), "key-press-event", [back = Action([this] { return leave(); })](GdkEvent* event) mutable {
    const bool leaves = event->key.keyval == GDK_KEY_Escape;
    if (leaves) back();
    return leaves;
  });
  asked_ = formExitCoordinatorProvider()->handle([this](const std::string&) { return mayClose(); });
}

Task<void> SchedulePage::submit() {
  const auto outcome = co_await schedule_->submit();
  if (!outcome.invitation.empty()) copyToClipboard(outcome.invitation);
  if (!outcome.message.empty()) showAppToast(root(), outcome.message);
  // A form that wasn't accepted stays open with its faults marked, and keeps what was entered.
  outcome.isDone ? close() : fields_->showFaults();
}

Task<void> SchedulePage::leave() {
  if (!schedule_->state().saving && co_await mayClose()) close();
}

// Askers share one question, but only the latest gets a yes. If leave() is wish 1 and a link
// becomes wish 2 while the question is open, "discard" gives false to the first and true to the
// second. wishes_ is compared after the answer, so later wishes count.
Task<bool> SchedulePage::mayClose() {
  const int wish = ++wishes_;
  co_await saved();  // and then the form closes by itself, unless that failed
  if (!schedule_->isDirty()) co_return true;
  if (!answer_) answer_ = start(askToDiscard(root()));
  const bool closes = co_await *answer_ && wish == wishes_;
  answer_.reset();
  co_return closes;
}

Task<void> SchedulePage::saved() {
  if (!schedule_->state().saving) co_return;
  const Completer<void> done;
  // The subscription must live in this coroutine until the wait is over, or the end of saving
  // would go unheard.
  const auto listening = schedule_->listen([done](const ScheduleState& now) {
    if (!now.saving) done.complete();
  });
  co_await done.future();
}

void SchedulePage::close() {
  // Navigation during the fade must not come back to mayClose(), so the handler goes first.
  asked_ = {};
  retire(root());  // it only fades out, and has nothing more to ask
  close_();
}

}  // namespace app
