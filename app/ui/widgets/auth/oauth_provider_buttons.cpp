/*
 * Offers a sign-in through the browser, as a tile that turns into a spinner with a cancel link
 * while it runs. signIn() waits for the outcome between two calls of showBusy(), which tell the
 * owner each time.
 */
#include "ui/widgets/auth/oauth_provider_buttons.h"

#include "providers/server_config_provider.h"
#include "ui/widgets/auth/auth_form_kit.h"

using namespace ui;

namespace app {

OAuthProviderButtons::OAuthProviderButtons(std::function<void()> onBusyChanged)
    : onBusyChanged_(std::move(onBusyChanged)),
      icon_(icon("google", 20)),
      ring_(El(spinner(20)).visible(false)),
      cancel_(authLinkButton(texts.commonCancel, [this] { cancel(); }).id("google-cancel").visible(false)) {
  const El face = row(10, {icon_, ring_, text(texts.authProviderGoogle, "strong")}).align(kCenter);
  tile_ = pressable(face, texts.authContinueWithGoogle, "provider-tile", [this] { return signIn(); });
  tile_.id("google").tooltip(texts.authContinueWithGoogle);
  setRoot(column(14, {authDividerRow(texts.authOrContinueWith), tile_, cancel_}));
  watch(root(), serverConfigProvider(), &ServerConfig::googleAuthEnabled,
        [this](bool offered) { root().visible(offered && DesktopGoogleAuth::isAvailable()); });
}

// A sign-in that is still waiting for the browser is called off with the buttons.
OAuthProviderButtons::~OAuthProviderButtons() { cancel(); }

void OAuthProviderButtons::cancel() {
  if (!busy_) return;
  // Set before the browser is told, so that signIn() finds it when it resumes and shows no toast.
  cancelled_ = true;
  browser_->cancel();
}

void OAuthProviderButtons::setEnabled(bool enabled) { tile_.enabled(enabled && !busy_); }

Task<void> OAuthProviderButtons::signIn() {
  cancelled_ = false;
  showBusy(true);
  const bool signedIn = co_await auth_->loginWithGoogle();
  showBusy(false);
  // The toast is only for failures that nothing else explains: not for a cancelled attempt, nor
  // when the state has an error of its own.
  if (!signedIn && !cancelled_ && auth_->state().error().empty()) showAppToast(root(), texts.authGoogleSignInFailed);
}

void OAuthProviderButtons::showBusy(bool busy) {
  busy_ = busy;
  tile_.enabled(!busy).css("busy", busy);
  icon_.visible(!busy);
  ring_.visible(busy);
  cancel_.visible(busy);
  // The tile has just been disabled, so the keyboard moves to what can still be pressed.
  if (busy) cancel_.focus();
  onBusyChanged_();
}

}  // namespace app
