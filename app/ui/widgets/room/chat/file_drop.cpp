#include "ui/widgets/room/chat/file_drop.h"

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

std::vector<std::string> filesAmong(char** uris) {
  std::vector<std::string> files;
  for (char** uri = uris; uri && *uri; ++uri) {
    GFile* file = g_file_new_for_uri(*uri);
    char* path = g_file_get_path(file);
    if (path) files.emplace_back(path);
    g_free(path);
    g_object_unref(file);
  }
  return files;
}

FileDrop::FileDrop(El content, std::function<bool()> isOpen, Take take)
    : isOpen_(std::move(isOpen)), take_(std::move(take)) {
  const El words =
      column(8, {icon("upload_file", 32).align(kCenter), text(texts.chat_dropToSend, "strong").centered()});
  invitation_ = row(0, {words.expand(true, true).align(kCenter, kCenter)}).css("file-drop").id("file-drop");
  root().add({content, invitation_.visible(false)});

  GtkTargetList* uris = gtk_target_list_new(nullptr, 0);
  gtk_target_list_add_uri_targets(uris, 0);
  gtk_drag_dest_set(root(), GtkDestDefaults(0), nullptr, 0, GDK_ACTION_COPY);
  gtk_drag_dest_set_target_list(root(), uris);
  gtk_target_list_unref(uris);
  using Self = FileDrop*;
  const auto motion = +[](GtkWidget*, GdkDragContext* drag, int, int, guint time, Self self) -> gboolean {
    return self->follow(drag, time);
  };
  const auto leave = +[](GtkWidget*, GdkDragContext*, guint, Self self) { self->invitation_.visible(false); };
  const auto drop = +[](GtkWidget* widget, GdkDragContext* drag, int, int, guint time, Self self) -> gboolean {
    const GdkAtom target = gtk_drag_dest_find_target(widget, drag, nullptr);
    if (target == GDK_NONE || !self->isOpen_()) return FALSE;
    gtk_window_present_with_time(GTK_WINDOW(gtk_widget_get_toplevel(widget)), time);  // the user goes on here
    gtk_drag_get_data(widget, drag, target, time);
    return TRUE;
  };
  const auto received = +[](GtkWidget*, GdkDragContext* drag, int, int, GtkSelectionData* data, guint, guint time,
                            Self self) { self->receive(drag, data, time); };
  g_signal_connect(root(), "drag-motion", G_CALLBACK(motion), this);
  g_signal_connect(root(), "drag-leave", G_CALLBACK(leave), this);
  g_signal_connect(root(), "drag-drop", G_CALLBACK(drop), this);
  g_signal_connect(root(), "drag-data-received", G_CALLBACK(received), this);
}

Size FileDrop::natural() const {
  GtkRequisition content;
  gtk_widget_get_preferred_size(children.front(), nullptr, &content);
  return {content.width, content.height};
}

bool FileDrop::follow(GdkDragContext* drag, guint time) {
  const bool isWelcome = gtk_drag_dest_find_target(root(), drag, nullptr) != GDK_NONE && isOpen_();
  gdk_drag_status(drag, isWelcome ? GDK_ACTION_COPY : GdkDragAction(0), time);
  if (isWelcome != bool(gtk_widget_get_visible(invitation_))) invitation_.visible(isWelcome);
  return true;
}

void FileDrop::receive(GdkDragContext* drag, GtkSelectionData* data, guint time) {
  char** uris = gtk_selection_data_get_uris(data);
  auto files = filesAmong(uris);
  g_strfreev(uris);
  gtk_drag_finish(drag, !files.empty(), FALSE, time);
  if (!files.empty()) take_(std::move(files));
}

}  // namespace app
