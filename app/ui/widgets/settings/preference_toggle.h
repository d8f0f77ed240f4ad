// A row for a preference that stays on this device. It follows what is changed elsewhere.
//
//   preferenceToggle(displayPrefsProvider(), &DisplayPrefs::animateEmojis, &DisplayPrefsNotifier::setAnimateEmojis,
//                    texts.settings_animateEmojis, texts.settings_animateEmojisDesc, &DisplayPrefs::showReactions)
#pragma once

#include "ui/widgets/settings/settings_widgets.h"

namespace app {

/// While the preference that it `needs` is off, the row is disabled and shows off, but keeps its value.
template <class Notifier, class Prefs>
ui::El preferenceToggle(const std::shared_ptr<Notifier>& prefs, bool Prefs::* part, void (Notifier::*change)(bool),
                        const std::string& label, const std::string& description, bool Prefs::* needs = nullptr) {
  auto* row = new SettingsToggleRow(label, description, true, [=](bool on) { (prefs.get()->*change)(on); });
  ui::watch(row->root(), prefs, [=](const Prefs& now) {
    const bool counts = !needs || now.*needs;
    row->setValue(counts && now.*part);
    row->setEnabled(counts);
  });
  return row->root();
}

}  // namespace app
