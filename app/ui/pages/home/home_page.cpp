#include "ui/pages/home/home_page.h"

#include "l10n/texts.h"
#include "providers/auth/auth_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/home/home_action_tiles.h"

namespace app {

HomePage::HomePage() {
  const ui::El content = ui::column(0, {hero_->root(), ui::make<HomeActionTiles>(), table_->root()});
  // The title is for those who hear the screen. All that scrolls is not read out with it.
  setRoot(
      ui::column(0, {ui::scroll(ui::limitWidth(1052, content).css("home"))}).role(ATK_ROLE_PANEL).label(texts.navHome));
  ui::watch(root(), meetings_, [this](const MeetingListState& list) { table_->show(list); });
  spawn(completeProfile());
  followClock();
  ui::on(root(), "map", [this] { followClock(); });
  ui::on(root(), "unmap", [this] { nextSecond_.stop(); });
}

/// The service gives every user a room of their own, but may do so only after the first sign-in.
Task<void> HomePage::completeProfile() {
  co_await ui::painted(root());
  const auto auth = authNotifierProvider();
  const UserModel* user = auth->state().user();
  if (user && !user->personalMeetingId) co_await auth->refreshUserProfile();
}

/// Every second, because the clock may be set and the computer may sleep. What is shown changes with
/// the minutes: also which meetings come next.
void HomePage::followClock() {
  const auto now = std::chrono::system_clock::now();
  const auto minute = std::chrono::floor<std::chrono::minutes>(now);
  if (minute != minute_) {
    minute_ = minute;
    hero_->show(now);
    table_->show(meetings_->state());
  }
  nextSecond_.start(std::chrono::seconds(1), [this] { followClock(); });
}

}  // namespace app
