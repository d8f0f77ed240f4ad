#include "ui/pages/home/home_page.h"

#include "l10n/texts.h"
#include "providers/auth/auth_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/home/home_action_tiles.h"
#include "ui/widgets/home/home_hero.h"
#include "ui/widgets/home/mobile_home.h"
#include "ui/widgets/home/upcoming_meetings_table.h"

using namespace ui;

namespace app {

HomePage::HomePage() {
  // The title is for people who use a screen reader. What scrolls isn't read out together with it.
  setRoot(column(0).role(ATK_ROLE_PANEL).label(texts.navHome));
  followLayout(root(), [this](bool isWide) { root().clear().add(isWide ? wide() : make<MobileHome>(*this)); });
  spawn(completeProfile());
}

El HomePage::wide() {
  return scroll(limitWidth(1052, column(0, {make<HomeHero>(), make<HomeActionTiles>(*this),
                                            make<UpcomingMeetingsTable>(*this, UpcomingMeetingsTable::Form::table)})
                                     .css("home")));
}

/// The service gives every user a room of their own, but may do so only after the first sign-in.
Task<void> HomePage::completeProfile() {
  co_await painted(root());
  const auto auth = authNotifierProvider();
  const UserModel* user = auth->state().user();
  if (user && !user->personalMeetingId) co_await auth->refreshUserProfile();
}

}  // namespace app
