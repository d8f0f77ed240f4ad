#include "toolkit/widgets/screen_reader.h"

#include <memory>

#include "toolkit/async/task.h"
#include "toolkit/widgets/element.h"

namespace ui {

/// They ask for the text only when they have said what came before.
static app::Task<void> keepForAWhile(std::shared_ptr<GtkWidget>) { co_await app::sleepFor(std::chrono::seconds(30)); }

void tellScreenReaders(const std::string& text) {
  const El notice = El(gtk_label_new(text.c_str())).role(ATK_ROLE_NOTIFICATION);  // it is never shown
  app::spawn(keepForAWhile({GTK_WIDGET(g_object_ref_sink(notice.operator GtkWidget*())), g_object_unref}));
  atk_object_notify_state_change(gtk_widget_get_accessible(notice), ATK_STATE_SHOWING, TRUE);
}

}  // namespace ui
