/*
 * Asks whether typed changes may go, and lets all who ask at the same time share one question. A
 * form without changes gets its yes at once.
 */
#include "ui/widgets/common/discard_question.h"

namespace app {

Task<bool> askToDiscard(GtkWidget* context) {
  const auto discards = co_await showAppConfirm(context, {.title = texts.meeting_discardChangesTitle,
                                                          .message = texts.meeting_discardChangesMessage,
                                                          .confirmLabel = texts.commonDiscard,
                                                          .kind = AppModalKind::destructive,
                                                          .cancelLabel = texts.meeting_keepEditing});
  co_return discards == true;
}

Task<bool> UnsavedChanges::mayBeLost() {
  if (!areThere_()) co_return true;
  // Only the first caller opens the dialog; later ones wait for the same answer.
  if (!answer_) answer_ = start(askToDiscard(form_.root()));
  const bool yes = co_await *answer_;
  // Dropped once answered, so that the next attempt asks again.
  answer_.reset();
  co_return yes;
}

}  // namespace app
