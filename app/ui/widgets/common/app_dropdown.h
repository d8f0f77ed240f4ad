// One of several values, chosen from a menu as wide as the field.
//
//   make<AppDropdown<int>>(texts.room_maxTilesPerScreen, AppDropdown<int>::Options{{9, "9"}, {16,
//   "16"}},
//                          size, [this](int size) { ... })
#pragma once

#include "ui/widgets/common/anchored_menu.h"

namespace app {

template <class T>
class AppDropdown : public ui::Component {
 public:
  using Options = std::vector<std::pair<T, std::string>>;

  AppDropdown(const std::string& label, Options options, T value, std::function<void(T)> onChanged)
      : value_(std::move(value)),
        onChanged_(std::move(onChanged)),
        shown_(ui::text("")),
        field_(ui::pressable(ui::row(8, {shown_.expand(), ui::icon("keyboard_arrow_down", 20)}), label,
                             "field-box dropdown", [this] { return open(); })) {
    field_.role(ATK_ROLE_COMBO_BOX);
    setRoot(ui::column(6, {ui::text(label, "field-label"), field_}).css("field"));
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

 private:
  void refresh() {
    std::string name;
    for (const auto& [value, label] : options_) {
      if (value == value_) name = label;
    }
    shown_.text(name);
    field_.description(name).enabled(!options_.empty());
  }

  app::Task<void> open() {
    std::vector<MenuItem<T>> items;
    for (const auto& [value, label] : options_) {
      items.push_back({value, label, "", {.selected = value == value_}});
    }
    const int width = gtk_widget_get_allocated_width(field_);
    const auto choice =
        co_await showAnchoredMenu(field_, std::move(items), {.minWidth = width, .maxWidth = width, .maxHeight = 320});
    if (!choice || *choice == value_) co_return;
    setValue(*choice);
    onChanged_(*choice);
  }

  T value_;
  std::function<void(T)> onChanged_;
  Options options_;
  ui::El shown_, field_;
};

}  // namespace app
