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

}  // namespace app
