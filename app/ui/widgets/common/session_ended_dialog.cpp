/*
 * Shows why the session is over, waits until the notice is closed, then logs out and goes to the
 * login page. A static flag covers this whole course, so a second call returns at once even while
 * the logout is still under way.
 */
#include "ui/widgets/common/session_ended_dialog.h"

#include "core/network/session.h"
#include "l10n/texts.h"
#include "providers/app_router.h"
#include "providers/auth/auth_provider.h"
#include "ui/widgets/common/app_modal.h"

namespace app {

static std::string bodyFor(SessionEndedReason reason) {
  switch (reason) {
    case SessionEndedReason::passwordChanged:
      return texts.session_endedBody;
    case SessionEndedReason::tokenUnusable:
      return texts.session_endedBodyInvalid;
    case SessionEndedReason::accountDisabled:
      return texts.session_disabledBody;
  }
  // Reached only for a value that is none of the cases above; the message is then empty.
  return {};
}

Task<void> showSessionEndedDialog(GtkWidget* anyWidgetInTheWindow) {
  static bool showing = false;
  if (showing) co_return;
  // The destructor clears the flag however the coroutine ends, also by an exception. Without that,
  // no later notice could appear.
  const struct Showing {
    Showing() { showing = true; }
    ~Showing() { showing = false; }
  } mark;

  // Read once, before the wait, so that title and message belong to the same reason.
  const SessionEndedReason reason = sessionEndedReasonProvider()->state();
  const bool disabled = reason == SessionEndedReason::accountDisabled;
  auto notice = [&](ui::Close<bool> close) {
    return appModal({
        .title = disabled ? texts.session_disabledTitle : texts.session_endedTitle,
        .message = bodyFor(reason),
        .actions = {appModalPrimaryButton(texts.commonOk, [close] { close(true); }).id("session-ended-ok")},
        .closeMark = false,
    });
  };
  // Above every page: whatever page asked for it may be gone before it is read.
  const ui::El root = ui::Layers::of(anyWidgetInTheWindow).root();
  co_await showAppModal<bool>(root, notice, false);
  co_await authNotifierProvider()->logout();
  roomExitCoordinatorProvider()->stopAsking();
  appRouterProvider()->go("/login");
}

}  // namespace app
