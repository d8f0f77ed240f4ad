/*
 * Builds the card with the account's defaults for who gets into a meeting and how. Each control is
 * tied to a member of UserSettings and to the setter that changes it. The two toggles for dialling
 * in share a column, so that they can be hidden together.
 */
#include "providers/server_config_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/account_settings.h"

using namespace ui;

namespace app {

El securityTab() {
  using Notifier = UserSettingsNotifier;
  const auto toggle = [](const char* label, bool UserSettings::* part, AccountToggle::Change change) {
    return make<AccountToggle>(label, "", part, change);
  };
  const El dialIn = column(
      16,
      {toggle(texts.settings_dialInDefault, &UserSettings::defaultDialInEnabled, &Notifier::setDefaultDialInEnabled),
       toggle(texts.settings_hideDialInNumbers, &UserSettings::hideDialInNumbers, &Notifier::setHideDialInNumbers)});
  // AccountSelect wants a function of the stored value, as the time zones need it; here the
  // choices are the same for any value.
  const auto scopes = [](const std::string&) {
    return SettingsSelect<std::string>::Options{{"EVERYONE", texts.settings_chatEveryone},
                                                {"EXTERNAL_ONLY", texts.settings_waitingRoomExternalOnly}};
  };
  const El card = settingsCard(
      582,
      {toggle(texts.settings_requirePasscode, &UserSettings::defaultRequirePasscode,
              &Notifier::setDefaultRequirePasscode),
       toggle(texts.settings_waitingRoom, &UserSettings::defaultWaitingRoom, &Notifier::setDefaultWaitingRoom), dialIn,
       make<AccountSelect<std::string>>(texts.settings_waitingRoomScope, 206, &UserSettings::waitingRoomScope,
                                        &Notifier::setWaitingRoomScope, scopes),
       toggle(texts.settings_authenticatedOnly, &UserSettings::defaultAuthenticatedOnly,
              &Notifier::setDefaultAuthenticatedOnly)});
  // Without a number to dial, the column is hidden; what is stored for it isn't changed by that.
  watch(card, serverConfigProvider(),
        [dialIn](const ServerConfig& config) { dialIn.visible(!config.dialInNumbers.empty()); });
  return card;
}

}  // namespace app
