/*
 * Tries to open the address outside the app, and if that fails, copies it and shows a toast,
 * provided the widget still exists after the wait.
 */
#include "ui/widgets/common/open_link.h"

#include "core/utils/hand_over.h"
#include "core/utils/text.h"
#include "l10n/texts.h"
#include "ui/widgets/common/app_toast.h"
#include "ui/widgets/common/clipboard.h"

namespace app {

static Task<void> openOrCopy(ui::WidgetMark context, std::string address) {
  if (co_await openExternally(address)) co_return;
  copyToClipboard(address);
  // The toast leaves out query and fragment, while the clipboard has the whole address. Without
  // either, the position is npos and substr() takes everything.
  const std::string shown = address.substr(0, address.find_first_of("?#"));
  if (GtkWidget* widget = context.get()) showAppToast(widget, texts.commonCopied + (": " + leftToRight(shown)));
}

Task<void> openLink(GtkWidget* context, std::string address) { return openOrCopy(context, std::move(address)); }

}  // namespace app
