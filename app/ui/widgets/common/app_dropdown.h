// One of several values, chosen from a menu that is at least as wide as the field.
//
//   make<AppDropdown<int>>(texts.room_maxTilesPerScreen, AppDropdown<int>::Options{{9, "9"}, {16,
//   "16"}},
//                          size, [this](int size) { ... })
#pragma once

#include "ui/theme/app_theme.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/field_button.h"

namespace app {

// Shows the chosen value's label in a field and lets the user pick another, from a menu or, in a
// narrow window after useSheet(), from a sheet. Options and value are set apart from each other,
// and either change ends in refresh(), which finds the label to show. A press runs open(), which
// waits for the answer, stores it and then calls back; closing without a choice, or choosing the
// same value again, changes nothing.
template <class T>
class AppDropdown : public ui::Component {
 public:
  using Options = std::vector<std::pair<T, std::string>>;
  using Caption = ui::TextFieldOptions::Caption;

  AppDropdown(const std::string& label, Options options, T value, std::function<void(T)> onChanged,
              Caption caption = Caption::above)
      : label_(label),
        value_(std::move(value)),
        onChanged_(std::move(onChanged)),
        field_(new FieldButton(label, "keyboard_arrow_down", [this] { return open(); })) {
    const ui::El field = ui::column(6);
    if (caption == Caption::above) field.add(ui::text(label, "field-label"));
    setRoot(field.add(field_->root().role(ATK_ROLE_COMBO_BOX)).css("field"));
    setOptions(std::move(options));
  }

  const T& value() const { return value_; }
  /// Shows another value, without calling back.
  void setValue(T value) {
    value_ = std::move(value);
    refresh();
  }
  /// Without any, the field is disabled.
  void setOptions(Options options) {
    options_ = std::move(options);
    refresh();
  }
  /// A narrow window shows them in a sheet.
  void useSheet() { hasSheet_ = true; }

 private:
  void refresh() {
    std::string name;
    for (const auto& [value, label] : options_) {
      // A value that no option has leaves the name empty; among equal values the last label wins.
      if (value == value_) name = label;
    }
    field_->show(name);
    field_->root().enabled(!options_.empty());
  }

  app::Task<void> open() {
    const auto choice = hasSheet_ && !isWideLayout() ? co_await askInSheet() : co_await askInMenu();
    if (!choice || *choice == value_) co_return;
    // The new value is in place before the callback runs, so value() is already right when read
    // there.
    setValue(*choice);
    onChanged_(*choice);
  }

  app::Task<std::optional<T>> askInSheet() {
    auto build = [this](ui::Close<T> close) {
      const ui::El list = ui::column(0);
      ui::El current = nullptr;
      for (const auto& [value, label] : options_) {
        const bool selected = value == value_;
        // Each row holds its own copy of the value, so the answer does not depend on options_
        // staying unchanged while the sheet is open.
        const ui::El item =
            detail::menuRow(label, "", {.selected = selected}, [close, chosen = value] { close(chosen); });
        if (selected) current = item;
        list.add(item);
      }
      return appModal({.title = label_, .content = list, .focus = current});
    };
    co_return co_await showAppModal<T>(root(), build);
  }

  app::Task<std::optional<T>> askInMenu() {
    std::vector<MenuItem<T>> items;
    for (const auto& [value, label] : options_) {
      items.push_back({value, label, "", {.selected = value == value_, .first = value == value_}});
    }
    // The menu is never narrower than the field. A field wider than the default maximum raises
    // that too, so the two limits cannot cross.
    const int width = gtk_widget_get_allocated_width(field_->root());
    co_return co_await showAnchoredMenu(
        field_->root(), std::move(items),
        {.minWidth = width, .maxWidth = std::max(width, MenuOptions().maxWidth), .maxHeight = 320});
  }

  const std::string label_;
  bool hasSheet_ = false;
  T value_;
  std::function<void(T)> onChanged_;
  Options options_;
  FieldButton* const field_;
};

}  // namespace app
