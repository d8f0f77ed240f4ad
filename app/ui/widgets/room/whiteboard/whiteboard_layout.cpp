/*
 * Joins the tools and the canvas of one meeting in a box, hands that box to the shared stage
 * layout and puts a banner above the whole. When the window turns wide or narrow the box is only
 * turned and reordered, so the canvas is not built anew. The banner follows the board's state by
 * itself.
 */
#include "ui/widgets/room/whiteboard/whiteboard_layout.h"

#include "toolkit/name.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/room/whiteboard/whiteboard_actions.h"
#include "ui/widgets/room/whiteboard/whiteboard_canvas.h"
#include "ui/widgets/room/whiteboard/whiteboard_toolbar.h"

using namespace ui;

namespace app {

WhiteboardLayout::WhiteboardLayout(const std::string& meetingId) {
  const El tools = make<WhiteboardToolbar>(meetingId), canvas = make<WhiteboardCanvas>(meetingId);
  const El stage = row(8, {tools, canvas.expand(true, true)});
  followLayout(stage, [=](bool wide) {
    gtk_orientable_set_orientation(stage.as<GtkOrientable>(),
                                   wide ? GTK_ORIENTATION_HORIZONTAL : GTK_ORIENTATION_VERTICAL);
    // In a wide window the tools are child 0 and stand before the canvas; in a narrow one they are
    // child 1 and stand below it.
    gtk_box_reorder_child(stage.as<GtkBox>(), tools, wide ? 0 : 1);
  });
  layout_->setStage(stage);
  setRoot(column(0, {banner(meetingId), layout_->root().expand(true, true)}));
}

/// What is open, and either how a host closes it or why others cannot draw.
El WhiteboardLayout::banner(const std::string& meetingId) {
  const El title = text("").expand();
  const El close =
      pressable(row(6, {icon("close", 16), text(texts.room_whiteboardClose)}), texts.room_whiteboardClose,
                "whiteboard-close", [this, meetingId] { return openOrCloseWhiteboard(*this, meetingId, false); })
          .id("banner-close");
  const El readOnly =
      row(6, {icon("lock-fill", 14), text(texts.room_whiteboardReadOnly)}).css("read-only").id("read-only");
  const El banner = row(8, {icon("draw", 16), title, readOnly, close}).css("whiteboard-banner");
  watch(banner, whiteboardNotifierProvider(meetingId), [=](const WhiteboardState& board) {
    // No session and a session without a title both give an empty name, for which the general
    // title stands in.
    const std::string name = plainName(board.session ? board.session->title.value_or("") : "");
    title.text(name.empty() ? texts.room_whiteboardBannerTitle : name);
    close.visible(board.isModerator);
    // A closed board shows no such note, though nobody may draw on it.
    readOnly.visible(board.isOpen() && !board.canDraw());
  });
  return banner;
}

}  // namespace app
