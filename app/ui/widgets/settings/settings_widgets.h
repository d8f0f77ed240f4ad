// What the tabs of the settings are made of. A choice of few is a SettingsRadioGroup, one of many a SettingsSelect.
//
//   settingsCard(582, {settingsGroup(texts.settings_recording, {
//       settingsRow(texts.settings_language, make<SettingsSelect<Language>>(texts.settings_language, ...), 178),
//       autoRecord_->root()})})
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// All that a tab shows; as wide as there is room, but no wider than this.
ui::El settingsCard(int maxWidth, const std::vector<ui::El>& children);
/// Two equal columns of the same height; one below the other where there is less room than 760. `lastOnTop` is for a
/// picture: it then stands above the other column, and not below it.
ui::El settingsColumns(ui::El first, ui::El last, bool lastOnTop = false);
/// Rows that belong together, below their title.
ui::El settingsGroup(const std::string& title, const std::vector<ui::El>& rows);
/// The same for one thing, such as a picture. A narrow window shows it filled instead of outlined.
ui::El settingsBoxGroup(const std::string& title, ui::El child);

/// A label, and a control of exactly this width at the end; wider where text is larger.
ui::El settingsRow(const std::string& label, ui::El control, int width);
/// A label above its options.
ui::El settingsRadioRow(const std::string& label, ui::El radioGroup);
/// The caption of a button. It is never cut: what stands beside it gives way.
ui::El wholeCaption(const std::string& caption);
ui::El settingsOutlineButton(const std::string& icon, const std::string& label, ui::Action onTap);

/// On or off. Without `onChanged` the row is disabled.
class SettingsToggleRow : public ui::Component {
 public:
  SettingsToggleRow(const std::string& label, const std::string& description, bool value,
                    std::function<void(bool)> onChanged);
  void setEnabled(bool enabled);
  /// Shows another value, without calling back.
  void setValue(bool value) { switch_->setValue(value); }

 private:
  AppSwitch* switch_;
};

/// One of many values, chosen from a menu; std::optional<T> where one of them is "none".
template <class T>
class SettingsSelect : public AppDropdown<T> {
 public:
  SettingsSelect(const std::string& name, typename AppDropdown<T>::Options options, T value,
                 std::function<void(T)> onChanged)
      : AppDropdown<T>(name, std::move(options), std::move(value), std::move(onChanged),
                       AppDropdown<T>::Caption::none) {
    this->root().css("compact");
  }
};

/// In place of a width: the label stands above the field, and a narrow window shows the values in a sheet.
constexpr int kBelowLabel = -1;

template <class T>
ui::El settingsSelectRow(const std::string& label, SettingsSelect<T>* select, int width) {
  if (width != kBelowLabel) return settingsRow(label, select->root(), width);
  select->useSheet();
  return ui::column(6, {ui::text(label, "field-label"), select->root().css("compact", false)});
}

}  // namespace app
