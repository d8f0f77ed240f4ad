// Rows for what the service keeps for the user. Until that has come they can't be used; a change that the service
// refuses is taken back, and the user is told.
//
//   make<AccountToggle>(texts.settings_autoRecord, texts.settings_autoRecordDesc, &UserSettings::autoRecord,
//                       &UserSettingsNotifier::setAutoRecord)
#pragma once

#include "providers/preferences/user_settings_provider.h"
#include "ui/widgets/settings/settings_widgets.h"

namespace app {

/// Says why the settings couldn't be loaded, and offers "Retry". Hidden otherwise.
ui::El accountSettingsFailure();

class AccountSetting : public ui::Component {
 protected:
  Task<void> save(Task<bool> change) {
    const bool saved = co_await std::move(change);
    if (!saved && gtk_widget_get_mapped(root())) showAppToast(root(), texts.settings_saveFailed);
  }
  const std::shared_ptr<UserSettingsNotifier> settings_ = userSettingsProvider();
};

class AccountToggle : public AccountSetting {
 public:
  using Change = Task<bool> (UserSettingsNotifier::*)(bool);
  AccountToggle(const std::string& label, const std::string& description, bool UserSettings::* part, Change change) {
    auto* row = new SettingsToggleRow(label, description, UserSettings().*part,
                                      [=, this](bool on) { spawn(save((settings_.get()->*change)(on))); });
    setRoot(row->root());
    watch(root(), settings_, [=](const AccountData<UserSettings>& settings) {
      row->setValue(settings.value.value_or(UserSettings()).*part);
      row->setEnabled(settings.value.has_value());
    });
  }
};

/// One of several values. `optionsFor` is asked anew whenever the settings change, so that what is stored can always
/// be among them.
template <class T>
class AccountSelect : public AccountSetting {
 public:
  using Change = Task<bool> (UserSettingsNotifier::*)(T);
  using Options = typename SettingsSelect<T>::Options;
  AccountSelect(const std::string& label, int width, T UserSettings::* part, Change change,
                std::function<Options(const T& stored)> optionsFor)
      : part_(part), optionsFor_(std::move(optionsFor)) {
    select_ = new SettingsSelect<T>(label, {}, UserSettings().*part,
                                    [=, this](const T& value) { spawn(save((settings_.get()->*change)(value))); });
    setRoot(settingsSelectRow(label, select_, width));
    watch(root(), settings_, [this](const auto&) { refresh(); });
  }
  void refresh() {
    const auto& settings = settings_->state().value;
    const T value = settings.value_or(UserSettings()).*part_;
    select_->setOptions(optionsFor_(value));
    select_->setValue(value);
    select_->root().enabled(settings.has_value());
  }

 private:
  T UserSettings::* const part_;
  const std::function<Options(const T& stored)> optionsFor_;
  SettingsSelect<T>* select_;
};

}  // namespace app
