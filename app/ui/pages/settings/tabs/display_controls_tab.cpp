#include "providers/display_prefs_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

namespace {

using Change = void (DisplayPrefsNotifier::*)(bool);

/// What concerns reactions rests while there are none.
El toggle(const std::string& label, const std::string& description, bool DisplayPrefs::* part, Change change,
          bool needsReactions = false) {
  const auto prefs = displayPrefsProvider();
  auto* row = new SettingsToggleRow(label, description, true, [=](bool on) { (prefs.get()->*change)(on); });
  watch(row->root(), prefs, [=](const DisplayPrefs& now) {
    row->setValue(now.*part);
    row->setEnabled(now.showReactions || !needsReactions);
  });
  return row->root();
}

}  // namespace

El displayControlsTab() {
  using Prefs = DisplayPrefs;
  using Notifier = DisplayPrefsNotifier;
  const El chat = settingsGroup(texts.settings_displayChat,
                                {toggle(texts.settings_showChatPreview, texts.settings_showChatPreviewDesc,
                                        &Prefs::showChatPreviews, &Notifier::setShowChatPreviews)});
  const El reactions =
      settingsGroup(texts.settings_reactionsGroup,
                    {toggle(texts.settings_showReaction, texts.settings_showReactionDesc, &Prefs::showReactions,
                            &Notifier::setShowReactions)
                         .id("show-reactions"),
                     toggle(texts.settings_reactionsAboveToolbar, texts.settings_reactionsAboveToolbarDesc,
                            &Prefs::reactionsAboveToolbar, &Notifier::setReactionsAboveToolbar, true),
                     toggle(texts.settings_animateEmojis, texts.settings_animateEmojisDesc, &Prefs::animateEmojis,
                            &Notifier::setAnimateEmojis, true),
                     toggle(texts.settings_handRaiseChime, texts.settings_handRaiseChimeDesc, &Prefs::handRaiseChime,
                            &Notifier::setHandRaiseChime, true)});
  return settingsCard(1188, {settingsColumns(chat, reactions)});
}

}  // namespace app
