/*
 * Explains the consequences of deleting the account, asks once more in a dialog, and then sends
 * the request. The request runs in a free coroutine that owns what it needs, the notifier and a
 * mark on the window, so its outcome can be told without the page.
 */
#include "ui/pages/profile/delete_account_page.h"

#include "providers/app_router.h"
#include "services/api_error_text.h"
#include "ui/widgets/settings/settings_frame.h"

using namespace ui;

namespace app {

namespace {

El bullet(const char* consequence) {
  return row(10, {icon("circle-fill", 6).css("bullet").align(kStart, kStart), paragraph(consequence, "secondary")});
}

/// The page may be gone by then, so it can't say itself how it went.
Task<void> deleteAccount(std::shared_ptr<AuthNotifier> auth, WidgetMark window) {
  const auto deleted = co_await auth->deleteAccount();
  // The window can be gone as well, in which case there is nowhere to show the toast.
  if (window.get()) showAppToast(window.get(), deleted ? texts.deleteAccountScheduled : apiErrorText(deleted.error()));
}

}  // namespace

DeleteAccountPage::DeleteAccountPage() {
  delete_ = button(texts.deleteAccountAction, "filled danger", [this] { return submit(); }).id("delete-my-account");
  cancel_ = button(texts.commonCancel, "quiet", [] { appRouterProvider()->popOrGo("/home"); }).id("cancel");
  setRoot(settingsFrame({
      .title = texts.deleteAccountTitle,
      .content = column(
          20, {settingsNote("warning", texts.deleteAccountWarningTitle, texts.deleteAccountWarningBody, true),
               column(8, {text(texts.deleteAccountWhatHappens, "strong"), bullet(texts.deleteAccountBulletSignedOut),
                          bullet(texts.deleteAccountBulletOwnedData), bullet(texts.deleteAccountBulletSharedData)}),
               column(12, {delete_, cancel_})}),
  }));
  root().focus();  // at its top, where the warning is
}

Task<void> DeleteAccountPage::submit() {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.deleteAccountConfirmTitle,
                                                    .message = texts.deleteAccountConfirmBody,
                                                    .confirmLabel = texts.deleteAccountAction,
                                                    .kind = AppModalKind::destructive});
  // Anything but a clear yes, such as a dialog closed without an answer, leaves the account alone.
  if (yes != true) co_return;
  // Both buttons are blocked while the request runs, so it can't be sent twice or walked away from
  // with Cancel.
  setBusy(delete_, true);
  cancel_.enabled(false);
  // The mark is on the root of the window's layers and not on this page, which may go first.
  co_await deleteAccount(auth_, WidgetMark(Layers::of(root()).root()));
  setBusy(delete_, false);
  cancel_.enabled(true);
}

}  // namespace app
