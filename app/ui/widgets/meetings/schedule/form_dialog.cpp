/*
 * Builds the frame around a long form and opens it as a layer over the page. Header, narrow bar
 * and footer are all made once, and the layout decides which of them show, so resizing the window
 * keeps the fields and what is in them. The buttons of both layouts call the same actions, and
 * `setSaving()` locks them together.
 */
#include "ui/widgets/meetings/schedule/form_dialog.h"

#include <algorithm>

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/settings/settings_frame.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

// A narrow window is filled. In a wide one, at least 24 stays free on the left and right, and the
// height is nine tenths of the window within the two limits: 500 gives 450. `std::clamp` needs the
// upper limit to be no less than 420.
static Rect placeForm(Size window, El) {
  if (!isWideLayout(window)) return {0, 0, window.width, window.height};
  const int width = std::min(widthForText(558), window.width - 48);
  const int height = std::clamp(window.height * 9 / 10, 420, widthForText(547));
  return {(window.width - width) / 2, (window.height - height) / 2, width, height};
}

FormFrame::FormFrame(const FormParts& parts) {
  const El cross = iconButton("close", texts.commonClose, "", parts.leave, 20).id("close-form");
  const El back = iconButton("arrow_back", texts.commonGoBack, "", parts.back).id("close-form");
  const El cancel = appModalSecondaryButton(parts.leave).id("cancel-form");
  const El save = appModalPrimaryButton(texts.commonSave, parts.save).id(parts.saveId);
  const El shortSave =
      pressable(wholeCaption(parts.shortSave), parts.shortSave, "button filled form-save", parts.save).id(parts.saveId);
  // Without a short caption there is no save button in the bar, so the footer has to stay in a
  // narrow window as well.
  const bool keepsFooter = parts.shortSave.empty();
  leaves_ = {cross, back, cancel};
  saves_ = {save, shortSave};

  const El header = row(8, {text(parts.title, "title").expand(), cross.align(kEnd, kCenter)}).css("schedule-header");
  const El bar = settingsHeader(parts.title, back, shortSave.align(kEnd, kCenter).visible(!keepsFooter));
  const El area = scroll(limitWidth(680, parts.fields.align(kFill, kStart)));
  gtk_scrolled_window_set_overlay_scrolling(area.as<GtkScrolledWindow>(), FALSE);  // the scroll bar tells of the rest
  const El buttons = row(24, {cancel, save}).css("schedule-footer");
  gtk_box_set_homogeneous(buttons.as<GtkBox>(), TRUE);
  setRoot(column(0, {header, bar, area, buttons}).css("schedule").role(ATK_ROLE_DIALOG).label(parts.title));
  // Wide shows the header and the footer, narrow the bar. The two save buttons share an id, but
  // never show at the same time.
  followLayout(root(), [=, this](bool wide) {
    header.visible(wide);
    buttons.visible(wide || keepsFooter);
    bar.visible(!wide);
    root().css("narrow", !wide);
  });
}

// Covers the hidden buttons, too, so a change of the layout during saving doesn't bring up one
// that still works.
void FormFrame::setSaving(bool saving) {
  for (const El way : leaves_) way.enabled(!saving);
  for (const El save : saves_) setBusy(save, saving);
}

// The page is looked up now, while the asking widget is still in it, but whether it is shown is
// checked only when the form is dismissed.
void openForm(GtkWidget* context, El form, Action leave, std::function<void()> close) {
  // When the page below has been left, there is nothing to come back to. The widget that asked doesn't tell: it may
  // only be hidden, as a part of the page for wide windows.
  const auto dismiss = [=, below = pageOf(context)] { gtk_widget_get_mapped(below) ? leave() : close(); };
  Layers::of(context).open({.content = form.css("schedule-dialog"),
                            .place = placeForm,
                            .barrier = "dim",
                            .dismiss = dismiss,
                            .besideDismisses = false,
                            .owner = context});
}

}  // namespace app
