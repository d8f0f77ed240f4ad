// One of a few values, all of them in sight. Tab leads to the chosen one, and the arrows to the others.
//
//   make<SettingsRadioGroup<bool>>(texts.meeting_participantAudio, {{true, texts.meeting_on}, {false,
//   texts.meeting_off}},
//                                  form.audio, [this](bool on) { ... })
#pragma once

#include <optional>

#include "toolkit/widgets/ui.h"

namespace app {

namespace detail {

struct RadioOption {
  std::string label;
  bool enabled;
  std::string disabledReason;
  ui::El beside;
  std::string name;
};

class RadioButtons : public ui::Component {
 public:
  RadioButtons(const std::string& name, const std::vector<RadioOption>& options, std::function<void(int)> onChosen,
               GtkAlign align);
  /// Without calling back; -1: none of them.
  void choose(int index);

 private:
  std::vector<ui::El> buttons_;
  ui::El none_;
  bool silent_ = false;
};

}  // namespace detail

template <class T>
class SettingsRadioGroup : public ui::Component {
 public:
  struct Option {
    T value;
    std::string label;
    bool enabled = true;
    std::string disabledReason = "";  // a tooltip
    /// Controls that belong to it: they can be used while it is chosen, and each option has a line of its own.
    ui::El beside = nullptr;
    std::string name = "";  // what a screen reader says, where there is no label
  };

  /// `name` is what a screen reader says. A value that no option has leaves all of them off.
  SettingsRadioGroup(const std::string& name, const std::vector<Option>& options, const std::optional<T>& value,
                     std::function<void(T)> onChanged, GtkAlign align = ui::kStart) {
    std::vector<detail::RadioOption> labels;
    for (const Option& option : options) {
      values_.push_back(option.value);
      labels.push_back({option.label, option.enabled, option.disabledReason, option.beside, option.name});
    }
    auto chosen = [values = values_, onChanged = std::move(onChanged)](int index) { onChanged(values[index]); };
    buttons_ = new detail::RadioButtons(name, labels, std::move(chosen), align);
    setRoot(buttons_->root());
    setValue(value);
  }
  /// Shows another value, without calling back.
  void setValue(const std::optional<T>& value) {
    int index = int(values_.size()) - 1;
    while (index >= 0 && !(value && values_[index] == *value)) --index;
    buttons_->choose(index);
  }

 private:
  std::vector<T> values_;
  detail::RadioButtons* buttons_;
};

}  // namespace app
