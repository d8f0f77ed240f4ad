/*
 * Stacks a header, the picture and a line of buttons; the picture is the part that grows with the
 * height.
 */
#include "ui/widgets/profile/picture_dialog.h"

using namespace ui;

namespace app {

El pictureDialog(const std::string& title, El picture, El action, Action cancel) {
  const El cross = iconButton("close", texts.commonClose, "", cancel, 20).id("close-picture");
  const El header = row(8, {text(title, "subtitle").expand(), cross.align(kEnd, kCenter)}).css("picture-header");
  // Moves `cancel` away, so the cross above, which needs it too, has to be built first.
  const El buttons = row(12, {spacer(), appModalSecondaryButton(std::move(cancel)), action}).css("picture-actions");
  return column(0, {header, divider(), picture.expand(true, true), buttons.expand(true, false)})
      .css("modal")
      .role(ATK_ROLE_DIALOG)
      .label(title);
}

}  // namespace app
