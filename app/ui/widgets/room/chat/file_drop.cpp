/*
 * Lets files be dropped on a piece of the interface and lays a sign over it while they are dragged
 * there. The answer callback decides, at each motion and once more at the drop, whether files are
 * welcome and which words to show. GTK then delivers the data in a signal of its own, where
 * receive() turns the URIs into paths, ends the drag and hands the files on.
 */
#include "ui/widgets/room/chat/file_drop.h"

#include "ui/widgets/common/common.h"
#include "ui/widgets/shell/desktop_pip.h"

using namespace ui;

namespace app {

// Takes a null list as an empty one. A URI without a local path, such as a web address, is left
// out.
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

FileDrop::FileDrop(El content, std::function<Answer()> answer, Take take)
    : answer_(std::move(answer)), take_(std::move(take)) {
  constexpr int kWordsWidth = 280;  // else GTK makes room for a single word in each line, and the sign too high
  const El said = column(8, {icon_.align(kCenter), words_.size(kWordsWidth, -1)});
  sign_ = row(0, {said.expand(true, true).align(kCenter, kCenter)}).css("file-drop").id("file-drop").visible(false);
  const El overlay = gtk_overlay_new();
  setRoot(overlay.add(content));
  gtk_overlay_add_overlay(overlay.as<GtkOverlay>(), sign_);

  GtkTargetList* uris = gtk_target_list_new(nullptr, 0);
  gtk_target_list_add_uri_targets(uris, 0);
  // With no defaults GTK does nothing by itself: follow() has to report the status, the drop
  // handler has to ask for the data, and receive() has to finish the drag.
  gtk_drag_dest_set(root(), GtkDestDefaults(0), nullptr, 0, GDK_ACTION_COPY);
  gtk_drag_dest_set_target_list(root(), uris);
  gtk_target_list_unref(uris);
  using Self = FileDrop*;
  const auto motion = +[](GtkWidget*, GdkDragContext* drag, int, int, guint time, Self self) -> gboolean {
    return self->follow(drag, time);
  };
  // GTK sends this signal before a drop as well, so the drop handler needn't hide the sign.
  const auto leave = +[](GtkWidget*, GdkDragContext*, guint, Self self) { self->sign_.visible(false); };
  const auto drop = +[](GtkWidget* widget, GdkDragContext* drag, int, int, guint time, Self self) -> gboolean {
    const GdkAtom target = gtk_drag_dest_find_target(widget, drag, nullptr);
    // Asks again, because the answer may have changed since the last motion.
    if (target == GDK_NONE || !self->answer_().isYes) return FALSE;
    if (!desktopPipProvider()->state())  // the user goes on here
      gtk_window_present_with_time(GTK_WINDOW(gtk_widget_get_toplevel(widget)), time);
    // Only a request: the files come later with drag-data-received.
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

bool FileDrop::follow(GdkDragContext* drag, guint time) {
  const bool areFiles = gtk_drag_dest_find_target(root(), drag, nullptr) != GDK_NONE;
  // Anything but files gets a default Answer, and the callback isn't asked.
  const Answer answer = areFiles ? answer_() : Answer();
  gdk_drag_status(drag, answer.isYes ? GDK_ACTION_COPY : GdkDragAction(0), time);
  icon_.icon(answer.isYes ? "upload_file" : "block");
  words_.text(answer.words);
  // Words show the sign for a refusal too, then with the blocking icon. Without words there is no
  // sign.
  sign_.visible(!answer.words.empty());
  // Claims the place even when the drop is refused. With false, GTK would go on to ask the widgets
  // around this one.
  return true;
}

void FileDrop::receive(GdkDragContext* drag, GtkSelectionData* data, guint time) {
  char** uris = gtk_selection_data_get_uris(data);
  auto files = filesAmong(uris);
  g_strfreev(uris);
  // The source is told before the files are taken, so it needn't wait for that. It counts as a
  // failure if no local file was among them, and FALSE keeps the source from deleting its
  // originals.
  gtk_drag_finish(drag, !files.empty(), FALSE, time);
  if (!files.empty()) take_(std::move(files));
}

}  // namespace app
