/*
 * Builds a button with the user's picture and redraws it when the authentication state changes. A
 * press starts a coroutine that places a menu under the button, waits for the choice, and then
 * opens a page, goes to a route or hands over to the logout question. That question is a coroutine
 * of its own and signs out only after a yes.
 */
#include "ui/widgets/shell/profile_menu.h"

#include "config/app_version.h"
#include "l10n/texts.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/shell/open_page.h"

namespace app {

using namespace ui;

namespace {

El avatar(const UserModel* user) {
  return make<UserAvatar>(UserAvatarOptions{
      .radius = 18,
      .profilePictureUrl = user ? user->profilePictureUrl.value_or("") : "",
      .label = user ? user->initials() : "",
      .background = 0xFFF1F5F9,
      .foreground = 0xFF475569,
      .border = 0xFFE2E8F0,
  });
}

El whoAmI(const UserModel* user) {
  const El lines =
      column(2, {text(user ? user->fullName() : texts.profileDefaultUserName, "strong profile-name")}).margin(4, 0);
  if (user && !user->email.empty()) lines.add(text(user->email, "caption"));
  return lines;
}

}  // namespace

ProfileMenu::ProfileMenu() {
  const El button = pressable(column(0), texts.profileTitle, "profile-button", [this] { return open(); });
  setRoot(button.tooltip(texts.profileTitle).id("profile-menu"));
  // The old picture is taken out first, or each change of state would add another one beside it.
  watch(button, auth_, [button](const AuthState& auth) { button.clear().add(avatar(auth.user())); });
}

Task<void> ProfileMenu::open() {
  enum class Choice { none, edit, password, remove, logOut };
  const UserModel* user = auth_->state().user();
  // Without a user the menu offers to change the password, not to set one.
  const bool hasPassword = !user || user->passwordLoginEnabled;

  // The menu hangs from the button's lower edge, a little to the side of the picture.
  auto place = anchorRectOf(root());
  // A right-to-left layout mirrors the shift: from x = 100 it leads to 54, not to 146.
  const int aside = gtk_widget_get_direction(root()) == GTK_TEXT_DIR_RTL ? -46 : 46;
  place->x += aside;
  // The rectangle shrinks to a flat line at the lower edge: y = 10 with height 36 becomes y = 46
  // with height 0.
  place->y += place->height;
  place->height = 0;

  const auto choice = co_await showAnchoredMenu<Choice>(
      root(),
      {{Choice::none, "", "", {.enabled = false, .content = whoAmI(user)}},
       {Choice::edit, texts.profileEditProfile, "edit", {.divider = true}},
       {Choice::password, hasPassword ? texts.profileChangePassword : texts.profileSetPassword, "lock"},
       {Choice::remove, texts.deleteAccountTitle, "delete", {.destructive = true, .divider = true}},
       {Choice::logOut, texts.profileLogout, "logout", {.destructive = true}},
       {Choice::none, "", "", {.enabled = false, .content = text("v" + appVersion(), "caption").align(kCenter)}}},
      {.gap = 0, .anchor = place});
  // Choice::none matches none of these lines, so nothing happens then.
  if (choice == Choice::edit) openEditProfile(root());
  if (choice == Choice::password) openChangePassword(root());
  if (choice == Choice::remove) router_->push("/profile/delete-account");
  if (choice == Choice::logOut) co_await confirmLogout(root());
}

Task<void> confirmLogout(El context) {
  const auto sure = co_await showAppConfirm(
      context,
      {.title = texts.profileLogout, .message = texts.profileLogoutConfirm, .confirmLabel = texts.profileLogout});
  if (sure == true) co_await authNotifierProvider()->logout();  // the guard then leads to the sign-in page
}

}  // namespace app
