#include "ui/pages/meetings/schedule_page.h"

#include <algorithm>

#include "providers/app_router.h"
#include "ui/widgets/common/clipboard.h"

using namespace ui;

namespace app {

namespace {

Rect placeForm(Size window, El) {
  if (!isWideLayout(window)) return {0, 0, window.width, window.height};
  const int width = 558, height = std::clamp(window.height * 9 / 10, 420, 547);
  return {(window.width - width) / 2, (window.height - height) / 2, width, height};
}

void open(Component& asking, const std::optional<MeetingModel>& meeting) {
  auto& layers = Layers::of(asking.root());
  const auto close = layers.closeNext();
  auto* page = new SchedulePage(meeting, close);
  // When the page below has been left, there is nothing to come back to.
  const auto dismiss = [page, close, below = asking.root()] {
    gtk_widget_get_mapped(below) ? Action([page] { return page->leave(); })() : close();
  };
  layers.open({.content = page->root().css("schedule-dialog"),
               .place = placeForm,
               .barrier = "dim",
               .dismiss = dismiss,
               .besideDismisses = false,
               .owner = asking.root()});
}

}  // namespace

void openScheduleMeeting(Component& asking) {
  isWideLayout() ? open(asking, std::nullopt) : appRouterProvider()->push("/meetings/create");
}

void openEditMeeting(Component& asking, const MeetingModel& meeting) { open(asking, meeting); }

SchedulePage::SchedulePage(const std::optional<MeetingModel>& meeting, std::function<void()> close)
    : schedule_(std::make_shared<ScheduleNotifier>(meeting)),
      close_(std::move(close)),
      fields_(new ScheduleFields(schedule_)) {
  const char* title = meeting ? texts.meeting_editMeeting : texts.meeting_scheduleMeeting;
  const El cross = iconButton("close", texts.commonClose, "", [this] { return leave(); }, 20).id("close-form");
  const El header = row(8, {text(title, "title").expand(), cross.align(kEnd, kCenter)}).css("schedule-header");
  const El area = scroll(fields_->root());
  gtk_scrolled_window_set_overlay_scrolling(area.as<GtkScrolledWindow>(), FALSE);  // one sees that there is more
  setRoot(column(0, {header, area, footer()}).css("schedule").role(ATK_ROLE_DIALOG).label(title));
  watch(root(), schedule_, &ScheduleState::saving, [cross](bool saving) { cross.enabled(!saving); });
}

El SchedulePage::footer() {
  const El cancel = appModalSecondaryButton([this] { return leave(); }).id("cancel-form");
  const El save = appModalPrimaryButton(texts.commonSave, [this] { return submit(); }).id("save-meeting");
  watch(save, schedule_, &ScheduleState::saving, [=](bool saving) {
    cancel.enabled(!saving);
    setBusy(save, saving);
  });
  const El buttons = row(24, {cancel, save}).css("schedule-footer");
  gtk_box_set_homogeneous(buttons.as<GtkBox>(), TRUE);
  return buttons;
}

Task<void> SchedulePage::submit() {
  const auto outcome = co_await schedule_->submit();
  if (!outcome.invitation.empty()) copyToClipboard(outcome.invitation);
  if (!outcome.message.empty()) showAppToast(root(), outcome.message);
  outcome.isDone ? close_() : fields_->showFaults();
}

Task<void> SchedulePage::leave() {
  if (schedule_->state().saving) co_return;
  if (schedule_->state().form.isDirty()) {
    const auto discard = co_await showAppConfirm(root(), {.title = texts.meeting_discardChangesTitle,
                                                          .message = texts.meeting_discardChangesMessage,
                                                          .confirmLabel = texts.commonDiscard,
                                                          .kind = AppModalKind::destructive,
                                                          .cancelLabel = texts.meeting_keepEditing});
    if (discard != true) co_return;
  }
  close_();
}

}  // namespace app
