/*
 * Builds the settings as one page with a strip of tabs and the content of the selected tab alone.
 * One table ties each tab to its slug, label and build function, and the strip, the content and
 * the lookup by slug all read it. A press on a tab swaps nothing in place: it goes to a location
 * that holds the slug, from which settingsTab() finds the tab again.
 */
#include "ui/pages/settings/settings_page.h"

#include "providers/app_router.h"
#include "providers/plan_limits_provider.h"
#include "providers/preferences/user_settings_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/account_settings.h"

using namespace ui;

namespace app {

namespace {

struct Tab {
  SettingsTab tab;
  const char* slug;
  std::string label;
  El (*build)();
};

// Made anew at each call, so the labels are those that texts holds at that moment.
std::vector<Tab> tabs() {
  return {
      {SettingsTab::general, "general", texts.settings_tabGeneral, generalTab},
      {SettingsTab::audioVideo, "audio-video", texts.settings_tabAudioVideo, audioVideoTab},
      {SettingsTab::displayControls, "display", texts.settings_tabDisplayControls, displayControlsTab},
      {SettingsTab::recording, "recording", texts.settings_tabRecording, recordingTranscriptTab},
      {SettingsTab::screenSharing, "screen-sharing", texts.settings_tabScreenSharing, screenSharingTab},
      {SettingsTab::security, "security", texts.settings_tabSecurity, securityTab},
  };
}

El tabButton(const Tab& tab, bool selected) {
  const auto open = [slug = tab.slug] { appRouterProvider()->go(std::string("/settings?tab=") + slug); };
  const El button = setChecked(pressable(text(tab.label), tab.label, "settings-tab", open), selected);
  return button.id(tab.slug).role(ATK_ROLE_PAGE_TAB);
}

}  // namespace

SettingsTab settingsTab(const std::string& slug) {
  for (const Tab& tab : tabs())
    if (tab.slug == slug) return tab.tab;
  return SettingsTab::general;
}

SettingsPage::SettingsPage(SettingsTab selected) {
  userSettingsProvider()->load();  // they may have been changed on another device
  planLimitsProvider()->load();

  const El strip = flow(4), page = column(0);
  for (const Tab& tab : tabs()) {
    const El button = tabButton(tab, tab.tab == selected);
    strip.add(column(0, {button}).css("settings-tab-place"));
    // The other tabs get a button only; their build functions aren't called. The strip enters the
    // page in the middle of the loop, under the headline, and the buttons of later tabs are still
    // added to it there.
    if (tab.tab != selected) continue;
    page.add({text(tab.label, "headline"), strip.css("settings-tabs"), accountSettingsFailure(), tab.build()});
    button.focus();
  }
  setRoot(scroll(page.css("settings-body")).css("page"));
  followLayout(page, [page](bool wide) { page.css("wide", wide); });
}

}  // namespace app
