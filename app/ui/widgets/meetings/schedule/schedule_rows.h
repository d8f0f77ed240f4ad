// What the rows of the form for a meeting are made of.
#pragma once

#include "providers/scheduling/schedule_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

using SchedulePtr = std::shared_ptr<ScheduleNotifier>;

/// Calls show() with a part of the form, now and whenever it has changed. `part` is a member or a function.
template <class Part, class Show>
void follow(GtkWidget* widget, const SchedulePtr& schedule, Part part, Show show) {
  ui::watch(
      widget, schedule, [part](const ScheduleState& now) { return std::invoke(part, now.form); }, std::move(show));
}

/// Ties a TextField or a TextArea to a text of the form.
template <class Field>
void tie(Field* field, const SchedulePtr& schedule, std::string ScheduleForm::* part) {
  field->onChange([=] { schedule->edit([&](ScheduleForm& form) { form.*part = field->value(); }); });
  follow(field->root(), schedule, part, [field](std::string text) {  // a copy: filling it in changes the form
    if (field->value() != text) field->setValue(text);
  });
}

/// A control with its caption above it.
ui::El captioned(const std::string& caption, ui::El control);
ui::El captionedOptional(const std::string& caption, ui::El control);
/// A control with its caption at the start of the line. In all such rows the controls begin at the same place.
ui::El labelled(const std::string& caption, ui::El control, const std::string& addition = "");

/// One part of the form; in a narrow window a card with its name above.
ui::El section(const std::string& name, const std::vector<ui::El>& rows);
/// For a narrow window: the caption fills the line, up to the control at its end.
ui::El atEnd(const std::string& caption, ui::El control);
/// For a row that looks different in a narrow window.
ui::El wideOrNarrow(ui::El wide, ui::El narrow);

}  // namespace app
