/*
 * Supplies the building blocks of settings pages: cards, titled groups, rows, buttons and
 * switches, and a pair of columns that stack when space is short. Most are functions that nest
 * boxes and leave the look to style classes. Columns measures and places its two children itself,
 * and SettingsToggleRow keeps its switch so that its state can be changed later.
 */
#include "ui/widgets/settings/settings_widgets.h"

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/switch_row.h"

using namespace ui;

namespace app {

namespace {

// Both heightFor() and layout() take the width from columnWidth(), so the height asked for matches
// the arrangement used. A column as wide as the whole area means that the children are stacked.
class Columns : public Custom {
 public:
  Columns(El first, El last, bool lastOnTop) : lastOnTop_(lastOnTop) { root().add({first, last}); }
  Size minimum() const override {
    const int width = Custom::minimum().width;
    return {width, heightFor(width)};
  }
  int heightFor(int width) const override {
    const int column = columnWidth(width);
    const int first = heightOf(children[0], column), last = heightOf(children[1], column);
    if (column == width) return first + kBetweenRows + last;
    return std::max(first, last);
  }
  void layout(const GtkAllocation& area) override {
    const int width = columnWidth(area.width);
    if (width < area.width) {
      const int other = area.x + area.width - width;
      // The second column is counted from the far edge, so an odd width leaves its spare pixel in
      // the gap. From right to left the two change places.
      place(0, {rtl() ? other : area.x, area.y, width, area.height});
      place(1, {rtl() ? area.x : other, area.y, width, area.height});
    } else {
      // The upper child gets its natural height and the lower one the rest, so extra height goes
      // to the lower. heightFor() need not know which is on top, as the sum is the same.
      const int top = lastOnTop_ ? 1 : 0, height = heightOf(children[top], width) + kBetweenRows;
      place(top, {area.x, area.y, width, height - kBetweenRows});
      place(1 - top, {area.x, area.y + height, width, area.height - height});
    }
  }

 private:
  static constexpr int kEnough = 760, kBetweenColumns = 24, kBetweenRows = 16;
  // If widthForText() gives 760, a width of 1000 makes two columns of (1000 - 24) / 2 = 488, while
  // 700 is returned whole and stacks them.
  static int columnWidth(int width) { return width < widthForText(kEnough) ? width : (width - kBetweenColumns) / 2; }
  static int heightOf(GtkWidget* child, int width) {
    int natural = 0;
    gtk_widget_get_preferred_height_for_width(child, width, nullptr, &natural);
    return natural;
  }
  // Takes the area by value because GTK wants a pointer to one that it may change.
  void place(int child, GtkAllocation area) { gtk_widget_size_allocate(children[child], &area); }
  const bool lastOnTop_;
};

}  // namespace

El settingsColumns(El first, El last, bool lastOnTop) {
  return make<Columns>(first, last, lastOnTop).expand(true, false);
}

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

El wholeCaption(const std::string& caption) {
  const El whole = text(caption);
  // Without an ellipsis the label asks for room for its whole text instead of being cut short.
  gtk_label_set_ellipsize(whole.as<GtkLabel>(), PANGO_ELLIPSIZE_NONE);
  return whole;
}

El settingsOutlineButton(const std::string& iconName, const std::string& label, Action onTap) {
  const El content = row(8, {icon(iconName, 18), wholeCaption(label)}).align(kCenter);
  return pressable(content, label, "settings-button", std::move(onTap));
}

SettingsToggleRow::SettingsToggleRow(const std::string& label, const std::string& description, bool value,
                                     std::function<void(bool)> onChanged) {
  // Must be read before onChanged is moved from, as its content is unspecified afterwards. A row
  // without a handler is shown as off.
  const bool active = onChanged != nullptr;
  switch_ = new AppSwitch(label, value, std::move(onChanged));
  const El words = column(2, {paragraph(label)}).expand().align(kFill, kCenter);
  if (!description.empty()) words.add(paragraph(description, "caption"));
  if (!description.empty()) switch_->root().description(description);
  setRoot(switchRow(row(16, {words, switch_->root()}), switch_->root()).css("settings-toggle").css("off", !active));
}

// Changes the switch and the style of the whole row together, so that the words fade or return
// with it; the value stays as it is.
void SettingsToggleRow::setEnabled(bool enabled) {
  switch_->root().enabled(enabled);
  root().css("off", !enabled);
}

}  // namespace app
