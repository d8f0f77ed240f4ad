/*
 * Builds the general tab from settings of two kinds. Language, notifications and sound are tied to
 * providers of their own, while the other selects and toggles read and set members of
 * UserSettings. The rows and the two notification toggles can also be had singly, with a width or
 * words of the caller's choice; generalTab() puts them on one card with the links to contacts and
 * to deleting the account.
 */
#include "providers/app_router.h"
#include "providers/plan_limits_provider.h"
#include "providers/preferences/locale_provider.h"
#include "providers/preferences/notification_settings_provider.h"
#include "ui/pages/settings/settings_choices.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/account_settings.h"
#include "ui/widgets/settings/preference_toggle.h"

using namespace ui;

namespace app {

namespace {

El languageRow(int width) {
  using Select = SettingsSelect<std::optional<std::string>>;
  const auto locale = localeProvider();
  // The callback holds the provider's shared pointer itself, so the notifier lives at least as
  // long as the callback.
  auto* select = new Select(texts.settings_language, languageChoices(), locale->state(),
                            [locale](const auto& language) { locale->setLocale(language); });
  select->root().id("language");
  return settingsSelectRow(texts.settings_language, select, width);
}

El timeZoneRow(int width) {
  return make<AccountSelect<std::optional<std::string>>>(texts.settings_timeZone, width, &UserSettings::timeZone,
                                                         &UserSettingsNotifier::setTimeZone, timeZoneChoices);
}

El durationRow(int width) {
  auto* row = new AccountSelect<std::int64_t>(texts.settings_defaultDuration, width,
                                              &UserSettings::defaultMeetingDurationMinutes,
                                              &UserSettingsNotifier::setDefaultDuration, durationChoices);
  // The durations on offer depend on the plan too, and a change of the plan leaves the stored
  // value as it was. SettingsPage asks for the limits as it opens, so they may also arrive after
  // this row has been built.
  watch(row->root(), planLimitsProvider(), [row](const auto&) { row->refresh(); });
  return row->root();
}

El notifications() {
  // Both toggles come from one call but don't stand together: the one for all notifications opens
  // the group, the one for sound closes it, with the account's two between them.
  const auto [all, sound] =
      deviceNotifications({texts.settings_enableNotifications, texts.settings_enableNotificationsDesc},
                          {texts.settings_sound, texts.settings_notificationSoundDesc});
  return settingsGroup(
      texts.settings_notification,
      {all,
       make<AccountToggle>(texts.settings_meetingReminders, texts.settings_meetingRemindersDesc,
                           &UserSettings::meetingReminders, &UserSettingsNotifier::setMeetingReminders),
       make<AccountToggle>(texts.ringSettingsIncomingTitle, texts.ringSettingsIncomingSubtitle,
                           &UserSettings::incomingCallRing, &UserSettingsNotifier::setIncomingCallRing),
       sound});
}

El account() {
  // Makes an action for each location. It keeps only the pointer, which is enough as long as the
  // locations are string literals.
  const auto open = [](const char* location) { return [location] { appRouterProvider()->push(location); }; };
  const auto line = [](const char* label, El button) {
    return row(16, {text(label).expand(), button.align(kEnd, kCenter)});
  };
  return settingsGroup(
      texts.settings_sectionAccount,
      {line(texts.settingsContacts,
            settingsOutlineButton("contacts", texts.settingsContacts, open("/profile/contacts")).id("contacts")),
       line(texts.deleteAccountTitle,
            settingsOutlineButton("delete", texts.deleteAccountAction, open("/profile/delete-account"))
                .id("delete-account"))});
}

}  // namespace

// Callers choose the words only. Preferences, setters and the ids "notifications" and "sound" are
// the same wherever the toggles stand, and sound is given notificationsEnabled as its second
// preference.
DeviceNotifications deviceNotifications(ToggleWords forAll, ToggleWords forSound) {
  using Settings = NotificationSettings;
  using Notifier = NotificationSettingsNotifier;
  const auto device = notificationSettingsProvider();
  const El all = preferenceToggle(device, &Settings::notificationsEnabled, &Notifier::setNotificationsEnabled,
                                  forAll.label, forAll.description);
  const El sound = preferenceToggle(device, &Settings::soundEnabled, &Notifier::setSoundEnabled, forSound.label,
                                    forSound.description, &Settings::notificationsEnabled);
  return {all.id("notifications"), sound.id("sound")};
}

// The width goes to the three selects; the toggle in the last row takes none.
std::vector<El> generalRows(int width) {
  return {languageRow(width), timeZoneRow(width), durationRow(width),
          make<AccountToggle>(texts.settings_autoCopyInvitation, "", &UserSettings::autoCopyInvitation,
                              &UserSettingsNotifier::setAutoCopyInvitation)};
}

El generalTab() {
  std::vector<El> rows = generalRows(178);
  rows.insert(rows.end(), {notifications(), account()});
  return settingsCard(582, rows);
}

}  // namespace app
