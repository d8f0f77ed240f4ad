/*
 * Builds the note for a failed load, with a button to load again. It stays hidden as long as there
 * is a value, even if an error is reported beside it.
 */
#include "ui/widgets/settings/account_settings.h"

using namespace ui;

namespace app {

El accountSettingsFailure() {
  const auto settings = userSettingsProvider();
  const El reason = paragraph("");
  const El retry = button(texts.commonRetry, "quiet", [settings] { settings->load(); }).id("retry");
  const El note = row(16, {reason.expand(), retry.align(kEnd, kCenter)}).css("settings-note warns settings-failure");
  watch(note, settings, [=](const AccountData<UserSettings>& data) {
    reason.text(data.error);
    note.visible(!data.value && !data.error.empty());
  });
  return note;
}

}  // namespace app
