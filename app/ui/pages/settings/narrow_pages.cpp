#include "ui/pages/settings/narrow_pages.h"

#include "providers/preferences/locale_provider.h"
#include "ui/pages/settings/settings_choices.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/account_settings.h"
#include "ui/widgets/settings/settings_frame.h"

using namespace ui;

namespace app {

El settingsGeneralPage() {
  userSettingsProvider()->load();
  std::vector<El> rows = generalRows(kBelowLabel);
  rows.insert(rows.begin(), accountSettingsFailure());
  return settingsFrame({.title = texts.settings_tabGeneral, .content = column(20, rows)});
}

El settingsAudioVideoPage() {
  return settingsFrame({.title = texts.settings_tabAudioVideo, .content = audioVideoTab(), .maxWidth = 1188});
}

El notificationSettingsPage() {
  userSettingsProvider()->load();
  const auto [all, sound] =
      deviceNotifications({texts.profileEnableNotifications, texts.profileEnableNotificationsSubtitle},
                          {texts.profileSound, texts.profileSoundSubtitle});
  const El reminders = make<AccountToggle>(texts.profileMeetingReminders, texts.profileMeetingRemindersSubtitle,
                                           &UserSettings::meetingReminders, &UserSettingsNotifier::setMeetingReminders);
  return settingsFrame(
      {.title = texts.profileNotifications, .content = column(20, {accountSettingsFailure(), all, reminders, sound})});
}

El appearancePage() {
  const auto locale = localeProvider();
  const El card = column(0).css("settings-list").label(texts.profileLanguage);
  Choices<std::optional<std::string>> choices = {{std::nullopt, texts.settingsLanguageSystem}};
  std::vector languages(kLanguages.begin(), kLanguages.end());
  const auto place = [](const char* code) { return std::string_view("en ar bn fr es hi ru").find(code); };
  std::ranges::sort(languages, {}, place);  // any other comes last
  for (const char* code : languages) choices.emplace_back(code, languageName(code));
  for (const auto& [language, name] : choices) {
    const bool isChosen = language == locale->state();
    const El content = row(12, {text(name).expand(), column(0).css("language-dot").align(kEnd, kCenter)});
    const El line = pressable(content, name, "profile-row", [locale, language] { locale->setLocale(language); });
    card.add(setChecked(line, isChosen).id(("language-" + language.value_or("system")).c_str()));
  }
  return settingsFrame(
      {.title = texts.settingsAppearance, .content = column(8, {text(texts.profileLanguage, "caption"), card})});
}

}  // namespace app
