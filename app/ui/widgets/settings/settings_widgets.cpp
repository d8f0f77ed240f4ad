#include "ui/widgets/settings/settings_widgets.h"

#include "toolkit/widgets/fitting.h"

using namespace ui;

namespace app {

El settingsCard(int maxWidth, const std::vector<El>& children) {
  return limitWidth(maxWidth, column(16, children).css("settings-card")).align(kStart);
}

El settingsGroup(const std::string& title, const std::vector<El>& rows) {
  return column(8, {text(title, "settings-title"), column(14, rows).css("settings-box")}).label(title);
}

El settingsBoxGroup(const std::string& title, El child) {
  const El group = column(8, {text(title, "settings-title"), column(0, {child}).css("settings-box")}).label(title);
  followLayout(group, [group](bool wide) { group.css("narrow", !wide); });
  return group;
}

El settingsRow(const std::string& label, El control, int width) {
  return row(16, {paragraph(label).expand().align(kFill, kCenter), limitWidth(width, control).align(kEnd, kCenter)})
      .size(-1, 32);
}

El settingsRadioRow(const std::string& label, El radioGroup) { return column(8, {paragraph(label), radioGroup}); }

El settingsOutlineButton(const std::string& iconName, const std::string& label, Action onTap) {
  const El content = row(8, {icon(iconName, 18), text(label)}).align(kCenter);
  return pressable(content, label, "settings-button", std::move(onTap));
}

SettingsToggleRow::SettingsToggleRow(const std::string& label, const std::string& description, bool value,
                                     std::function<void(bool)> onChanged) {
  const bool active = onChanged != nullptr;
  switch_ = new AppSwitch(label, value, std::move(onChanged));
  const El words = column(2, {paragraph(label)}).expand().align(kFill, kCenter);
  if (!description.empty()) words.add(paragraph(description, "caption"));
  if (!description.empty()) switch_->root().description(description);
  setRoot(row(16, {words, switch_->root()}).css("settings-toggle").css("off", !active));
}

}  // namespace app
