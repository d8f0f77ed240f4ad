/*
 * Lists the account, the preferences and the facts about the app as rows that lead to other pages.
 * Small helpers build the rows and the cards around them, and show() puts them together. The whole
 * list is built anew whenever the sign-in state changes, so the rows keep no state of their own.
 */
#include "ui/pages/profile/profile_page.h"

#include "config/app_version.h"
#include "config/brand_config.h"
#include "core/utils/text.h"
#include "ui/widgets/common/app_update_gate.h"
#include "ui/widgets/common/open_link.h"
#include "ui/widgets/settings/settings_frame.h"
#include "ui/widgets/shell/profile_menu.h"

using namespace ui;

namespace app {

namespace {

// The label takes all the spare width, which pushes `end` to the far edge.
El line(const char* symbol, const char* label, El end) {
  return row(12, {icon(symbol, 22), text(label).expand(), end.align(kEnd, kCenter)});
}

El link(const char* symbol, const char* label, Action open) {
  return pressable(line(symbol, label, icon("chevron_right", 20)), label, "profile-row", std::move(open));
}
El link(const char* symbol, const char* label, const char* location) {
  // The pointer is captured, not the text, so `location` must outlive the row. The callers pass
  // string literals, which do.
  return link(symbol, label, [location] { appRouterProvider()->push(location); });
}

El section(const char* title, const std::vector<El>& rows) {
  const El card = column(0).css("card profile-card");
  for (const El& row : rows) card.add(row);
  // The heading is drawn in capitals, while the section's label keeps the title as it was written.
  return column(8, {text(upperCase(title), "table-head"), card}).label(title);
}

El whoIAm(const UserModel* user) {
  // Without a user the card still has a default name, with the address, the initials and the
  // picture left empty.
  const std::string name = user ? user->fullName() : texts.profileDefaultUserName;
  const El face =
      make<UserAvatar>(UserAvatarOptions{.radius = 36,
                                         .profilePictureUrl = user ? user->profilePictureUrl.value_or("") : "",
                                         .label = user ? user->initials() : "",
                                         .background = AppColors::primary()});
  const El words = column(4, {text(name, "subtitle"), text(user ? user->email : "", "secondary").align(kStart)});
  return pressable(row(16, {face, words.expand().align(kFill, kCenter)}), name, "card profile-who",
                   [] { appRouterProvider()->push("/profile/edit"); });
}

}  // namespace

ProfilePage::ProfilePage() {
  const El header = settingsHeader(texts.navSettings, column(0));
  setRoot(column(0, {header, scroll(settingsWidth(480, list_.css("profile-page"))).expand(true, true)}).css("page"));
  // list_ has no rows until show() runs, and nothing else fills it.
  watch(root(), auth_, [this](const AuthState& auth) { show(auth); });
}

void ProfilePage::show(const AuthState& auth) {
  const UserModel* user = auth.user();
  // No user counts as having a password, the same rule as in ChangePasswordPage, so the row's
  // label agrees with the title of the page it opens.
  const bool hasPassword = !user || user->passwordLoginEnabled;
  const El version = row(8, {text("v" + appVersion(), "secondary"), checkForUpdatesButton()});
  // Goes through a confirmation, unlike the sign-out on the page where a password must be set.
  const El logout = pressable(row(12, {icon("logout", 20), text(texts.profileLogout)}), texts.profileLogout,
                              "card profile-logout", [this] { return confirmLogout(root()); });
  // Clearing comes first, or each change of the sign-in state would add a second set of rows below
  // the old one.
  list_.clear().add({
      whoIAm(user),
      section(texts.settings_sectionAccount,
              {link("person", texts.settings_myProfile, "/profile/edit"),
               link("lock", hasPassword ? texts.profileChangePassword : texts.profileSetPassword,
                    "/profile/change-password"),
               link("contacts", texts.settingsContacts, "/profile/contacts"),
               link("delete", texts.deleteAccountTitle, "/profile/delete-account")}),
      section(texts.settings_sectionPreferences,
              {link("tune", texts.settings_tabGeneral, "/settings/general"),
               link("video_settings", texts.settings_tabAudioVideo, "/settings/audio-video"),
               link("notifications", texts.profileNotifications, "/profile/notifications"),
               link("palette", texts.settingsAppearance, "/profile/appearance")}),
      section(texts.settings_sectionAbout,
              {link("shield", texts.profilePrivacyPolicy,
                    [this] { return openLink(root(), BrandConfig::current().privacyPolicyUrl); }),
               line("info", texts.footer_appVersion, version).css("profile-row")}),
      logout.id("logout"),
  });
}

}  // namespace app
