// A button that looks like a field. It shows a value, and opens a way to choose another: a date, a length, a time zone.
//
//   auto* day = new FieldButton(texts.meeting_dateLabel, "calendar_month", [this] { return chooseDay(); });
//   day->show(formatDate(start, "EEE, MMM d"));
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class FieldButton : public ui::Component {
 public:
  /// `name` is what a screen reader says before the value.
  FieldButton(const std::string& name, const std::string& icon, ui::Action open) : value_(ui::text("")) {
    const ui::El content = ui::row(8, {value_.expand(), ui::icon(icon, 18)});
    setRoot(ui::pressable(content, name, "field-box dropdown", std::move(open)));
  }
  void show(const std::string& value) {
    value_.text(value);
    root().description(value);
  }

 private:
  ui::El value_;
};

}  // namespace app
