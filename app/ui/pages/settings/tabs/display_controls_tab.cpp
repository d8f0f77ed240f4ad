/*
 * Builds the tab with the toggles for chat previews and for reactions, side by side as two groups.
 * Each toggle gets the shared display preferences, a pointer to the member that it shows and the
 * setter that belongs to it, so no state is kept here.
 */
#include "providers/preferences/display_prefs_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/preference_toggle.h"

using namespace ui;

namespace app {

El displayControlsTab() {
  using Prefs = DisplayPrefs;
  using Notifier = DisplayPrefsNotifier;
  const auto prefs = displayPrefsProvider();
  const El previews = preferenceToggle(prefs, &Prefs::showChatPreviews, &Notifier::setShowChatPreviews,
                                       texts.settings_showChatPreview, texts.settings_showChatPreviewDesc);
  const El shown = preferenceToggle(prefs, &Prefs::showReactions, &Notifier::setShowReactions,
                                    texts.settings_showReaction, texts.settings_showReactionDesc);
  // The last argument names a second preference, showReactions. The toggles for the place, the
  // animation and the chime have it; those for chat previews and for the reactions themselves
  // stand on their own.
  const El above = preferenceToggle(prefs, &Prefs::reactionsAboveToolbar, &Notifier::setReactionsAboveToolbar,
                                    texts.settings_reactionsAboveToolbar, texts.settings_reactionsAboveToolbarDesc,
                                    &Prefs::showReactions);
  const El animated =
      preferenceToggle(prefs, &Prefs::animateEmojis, &Notifier::setAnimateEmojis, texts.settings_animateEmojis,
                       texts.settings_animateEmojisDesc, &Prefs::showReactions);
  const El chime =
      preferenceToggle(prefs, &Prefs::handRaiseChime, &Notifier::setHandRaiseChime, texts.settings_handRaiseChime,
                       texts.settings_handRaiseChimeDesc, &Prefs::showReactions);
  const El chat = settingsGroup(texts.settings_displayChat, {previews});
  const El reactions =
      settingsGroup(texts.settings_reactionsGroup, {shown.id("show-reactions"), above, animated, chime});
  return settingsCard(1188, {settingsColumns(chat, reactions)});
}

}  // namespace app
