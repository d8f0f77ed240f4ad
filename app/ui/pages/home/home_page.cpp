#include "ui/pages/home/home_page.h"

#include "l10n/texts.h"
#include "providers/auth/auth_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/home/home_action_tiles.h"

namespace app {

HomePage::HomePage() {
  const ui::El content = ui::column(0, {hero_->root(), ui::make<HomeActionTiles>(), table_->root()});
  // The title is for those who hear the screen. All that scrolls is not read out with it.
  setRoot(
      ui::column(0, {ui::scroll(ui::limitWidth(1052, content).css("home"))}).role(ATK_ROLE_PANEL).label(texts.navHome));
  ui::watch(root(), meetings_, [this](const MeetingListState& list) { table_->show(list); });
  spawn(completeProfile());
  followMinutes(root(), [this](Time now) {
    hero_->show(now);
    table_->show(meetings_->state());  // which meetings come next
  });
}

/// The service gives every user a room of their own, but may do so only after the first sign-in.
Task<void> HomePage::completeProfile() {
  co_await ui::painted(root());
  const auto auth = authNotifierProvider();
  const UserModel* user = auth->state().user();
  if (user && !user->personalMeetingId) co_await auth->refreshUserProfile();
}

}  // namespace app
