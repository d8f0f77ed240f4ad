/*
 * Gives account forms a common frame, as a page or as a dialog, and governs how they are left. A
 * subclass passes its fields to show(). Buttons lead to leave(), less deliberate ways to
 * dismiss(), and success to finish(); whichever of them does close the form does so through
 * close().
 */
#include "ui/widgets/settings/account_form.h"

#include "providers/app_router.h"
#include "toolkit/widgets/fitting.h"

using namespace ui;

namespace app {

static El dialogButton(const std::string& label, Action save) { return appModalPrimaryButton(label, std::move(save)); }

void AccountForm::show(const std::string& title, El fields, const std::string& saveLabel, El start, El end) {
  fields.css("account-fields");
  if (!isDialog()) {
    const El content = column(24, {fields, form_.submitButton(authFlatPrimaryButton, saveLabel)});
    setRoot(settingsFrame({.title = title, .content = content, .start = start, .end = end}));
  } else {
    const El cross = form_.control(iconButton("close", texts.commonClose, "close-mark", [this] { leave(); }, 14));
    const El cancel = form_.control(appModalSecondaryButton([this] { leave(); }));
    setRoot(column(24,
                   {
                       row(8, {paragraph(title, "modal-title").expand(), cross.id("close-mark").align(kEnd, kCenter)}),
                       fields,
                       halves(14, cancel.id("cancel"), form_.submitButton(dialogButton, saveLabel)),
                   })
                .css("account-dialog")
                .label(title));
  }
}

void AccountForm::leave() {
  if (!form_.isLocked()) close();
}

Task<void> AccountForm::dismiss() {
  // The answer may take a while, so leave() still checks the lock afterwards.
  if (co_await unsaved_.mayBeLost()) leave();
}

void AccountForm::finish(const std::string& message) {
  // The message needs root(), so it is shown before the form is closed.
  showAppToast(root(), message);
  close();
}

void AccountForm::close() {
  unsaved_.forget();
  isDialog() ? closeDialog_() : appRouterProvider()->popOrGo("/home");
}

El detail::accountDialog(El form) {
  // show() has set this name as the form's label.
  const char* title = atk_object_get_name(gtk_widget_get_accessible(form));
  return scroll(form.css("modal-content")).css("modal").role(ATK_ROLE_DIALOG).label(title ? title : "");
}

Rect detail::placeAccountDialog(Size window, El dialog) {
  const int width = std::min(widthForText(398), window.width);
  // At most nine tenths of the window, kept within 360 to 640: a window 700 high allows 630, one
  // 1000 high allows 640. A shorter form keeps its own height.
  const int height = std::min(measure(dialog, width).height, std::clamp(window.height * 9 / 10, 360, 640));
  return {(window.width - width) / 2, (window.height - height) / 2, width, height};
}

}  // namespace app
