// The form in which a host plans a meeting, or changes one: a dialog in a wide window, a page in a narrow one.
#pragma once

#include "ui/widgets/common/common.h"
#include "ui/widgets/meetings/schedule/schedule_fields.h"

namespace app {

class SchedulePage : public ui::Component {
 public:
  static void showAsDialog(GtkWidget* context, const std::optional<MeetingModel>& meeting);
  /// `close` removes the form.
  SchedulePage(const std::optional<MeetingModel>& meeting, std::function<void()> close);
  /// Closes it, but asks first if something would be lost.
  Task<void> leave();

 private:
  Task<void> submit();
  /// Asks the user if something would be lost.
  Task<bool> mayClose();
  /// Waits while the form is being saved.
  Task<void> saved();
  void close();

  const SchedulePtr schedule_;
  const std::function<void()> close_;
  ScheduleFields* const fields_;
  Subscription asked_;                  // to mayClose(), before the user is taken elsewhere
  std::optional<Future<bool>> answer_;  // to the open question, shared by all who want the form to close
  int wishes_ = 0;                      // to close it: the last one counts, as that of a link while it is asked
};

}  // namespace app
