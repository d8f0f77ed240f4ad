/*
 * Lets the user choose a span of days in a dialog and hands the answer back through a future. A
 * tap in the calendar or a press on a preset changes one shared choice, and refresh() then carries
 * it to the day labels, the grid, the ticked buttons and "Apply". Cancel and the close mark answer
 * with nothing, while "Apply" answers with a result whose range may be empty. The card's place is
 * worked out apart from its content, from the window, the layout and the opener's rectangle.
 */
#include "ui/widgets/common/app_date_range_picker.h"

#include <algorithm>

#include "core/utils/date_time_utils.h"
#include "l10n/texts.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/month_grid.h"

using namespace ui;
using namespace std::chrono;

namespace app {

namespace {

constexpr int kWide = 620, kRail = 168, kChips = 58;
constexpr int kGap = 8, kEdge = 12;  // from the opener, and from the window's edges

using Answer = Close<AppDateRangeResult>;

class DateRangeDialog : public Component {
 public:
  // `wide` settles the layout once. The month grid must exist before a body is built around it,
  // and the preset buttons before refresh() ticks them.
  DateRangeDialog(DateRangePickerOptions options, bool wide, Answer close)
      : presets_(std::move(options.presets)), close_(std::move(close)) {
    if (options.initial) choice_ = {.start = options.initial->start, .end = options.initial->end};
    // Without limits the grid covers whole years: opened in 2024, from 1 January 2019 to 31
    // December 2029.
    month_ = new MonthGrid({.first = options.first.value_or((today_.year() - years(5)) / 1 / 1),
                            .last = options.last.value_or((today_.year() + years(5)) / 12 / 31),
                            .onChosen = [this](year_month_day day) { choice_.tap(day), refresh(); },
                            .weekBegins = Sunday});
    month_->show(choice_.start.value_or(today_));
    month_->focus();

    const El close_mark =
        iconButton("close", texts.commonClose, "", [this] { close_(std::nullopt); }, 18).id("close-mark");
    const El header = row(8, {text(texts.dateRange_title, "subtitle").expand(), close_mark}).css("range-header");
    const El footer =
        row(8, {button(texts.commonCancel, "quiet", [this] { close_(std::nullopt); }).id("cancel"), apply_.id("apply")})
            .css("range-footer")
            .align(kEnd);
    setRoot(column(0, {header, divider()})
                .add(wide ? wideBody() : narrowBody())
                .add({divider(), footer})
                .css("date-range")
                .role(ATK_ROLE_DIALOG)
                .label(texts.dateRange_title));
    refresh();
  }

 private:
  /// It shrinks and scrolls in a low window.
  static El body(El content) {
    const El area = scroll(content);
    // Lets placeRange() measure the whole content; a scrolled window by itself would ask for far
    // less height.
    gtk_scrolled_window_set_propagate_natural_height(area.as<GtkScrolledWindow>(), TRUE);
    gtk_scrolled_window_set_overlay_scrolling(area.as<GtkScrolledWindow>(), FALSE);  // else a cut month looks whole
    return area;
  }
  El wideBody() {
    custom_ = pressable(text(texts.dateRange_custom), texts.dateRange_custom, "range-preset", nullptr);
    gtk_widget_set_can_focus(custom_, FALSE);  // it only tells that no name fits
    const El rail = column(2, {custom_}).css("range-rail").size(kRail, -1);
    return body(row(0, {rail.add(presetButtons("range-preset")), divider(), calendar().expand()}));
  }
  El narrowBody() {
    const El chips = scroll(row(8, presetButtons("range-chip")).css("range-chips"));
    gtk_scrolled_window_set_policy(chips.as<GtkScrolledWindow>(), GTK_POLICY_ALWAYS, GTK_POLICY_NEVER);
    gtk_scrolled_window_set_overlay_scrolling(chips.as<GtkScrolledWindow>(), FALSE);  // the bar tells of the rest
    return column(0, {chips.expand(true, false).size(-1, kChips), divider(), body(calendar())}).expand(true, true);
  }
  // Fills buttons_ in the order of presets_, so that an index means the same preset in both;
  // refresh() relies on this. It appends, so a dialog may call it only once.
  std::vector<El> presetButtons(const char* look) {
    for (const AppDatePreset preset : presets_) {
      const std::string label = presetLabel(preset);
      const El name = gtk_label_new(label.c_str());
      gtk_label_set_xalign(name.as<GtkLabel>(), 0);
      buttons_.push_back(pressable(name, label, look, [this, preset] { apply(preset); }));
    }
    return buttons_;
  }
  El calendar() {
    const auto box = [](const char* caption, El day) {
      return column(2, {paragraph(caption, "caption"), day}).css("range-day").expand();
    };
    const El start = box(texts.dateRange_startDate, start_), end = box(texts.dateRange_endDate, end_);
    // The group gives both boxes the width of the wider one, whatever dates they show. Its widgets
    // hold references to it, so the first one can be dropped here.
    GtkSizeGroup* same = gtk_size_group_new(GTK_SIZE_GROUP_HORIZONTAL);
    for (const El day : {start, end}) gtk_size_group_add_widget(same, day);
    g_object_unref(same);
    return column(12, {row(8, {start, text("–"), end}), month_->root()}).css("range-calendar");
  }

  void apply(AppDatePreset preset) {
    choice_.apply(preset, today_);
    // A preset without a start leaves the calendar at the month it shows.
    if (choice_.start) month_->show(*choice_.start);
    refresh();
  }
  void refresh() {
    const auto dayText = [](const std::optional<year_month_day>& day) {
      // Read from left to right in Arabic, too: the mark keeps the year from going before the month.
      return day ? "\u202A" + formatDate(*day, "d MMM\u200E yyyy") + "\u202C" : "—";
    };
    start_.text(dayText(choice_.start));
    end_.text(dayText(choice_.end));
    month_->mark(choice_.start, choice_.end);
    for (std::size_t i = 0; i < buttons_.size(); ++i) setChecked(buttons_[i], presets_[i] == choice_.preset);
    if (custom_) setChecked(custom_, !choice_.preset);
    apply_.enabled(choice_.isComplete());
  }
  // A result with an empty range is an answer of its own, "All time"; closing with std::nullopt
  // means that nothing was chosen.
  void finish() {
    AppDateRangeResult result;
    if (choice_.start && choice_.end) result.range = DateRange{*choice_.start, *choice_.end};
    close_(result);
  }

  const std::vector<AppDatePreset> presets_;
  const Answer close_;
  // Read once, so that presets count from the same day even if midnight passes while the dialog is
  // open.
  const year_month_day today_ = DateTimeUtils::localDay(system_clock::now());
  DateRangeChoice choice_;
  MonthGrid* month_;
  std::vector<El> buttons_;
  El custom_, start_ = paragraph("", "strong"), end_ = paragraph("", "strong");
  El apply_ = button(texts.dateRange_apply, "filled", [this] { finish(); });
};

Rect placeRange(Size window, El card, const std::optional<Rect>& anchor) {
  const bool wide = isWideLayout();
  const int width = wide ? kWide : std::clamp(window.width - 32, 280, 380);
  const int wanted = measure(card.size(width, -1), width).height;
  if (!wide || !anchor) {
    const int height = std::min(wanted, std::max(280, window.height - 48));
    return {(window.width - width) / 2, (window.height - height) / 2, width, height};
  }
  const int below = window.height - anchor->bottom() - kGap - kEdge, above = anchor->y - kGap - kEdge;
  // Below wins with 360 of room, or with no less than above. In a window 800 high with the opener
  // from 460 to 500, below has 280 and above 440, so the card goes above and is at most 440 high.
  const bool goesBelow = below >= 360 || below >= above;
  const int height = std::min(wanted, std::clamp(goesBelow ? below : above, 240, 620));
  const bool rtl = gtk_widget_get_direction(card) == GTK_TEXT_DIR_RTL;
  // Lines up with the opener's leading edge, then moves back into the window: in one 1000 wide, an
  // opener at 700 gives 368. The inner max keeps the upper bound from falling below kEdge, which
  // std::clamp does not allow.
  const int x =
      std::clamp(rtl ? anchor->right() - width : anchor->x, kEdge, std::max(kEdge, window.width - width - kEdge));
  return {x, goesBelow ? anchor->bottom() + kGap : anchor->y - kGap - height, width, height};
}

}  // namespace

Future<std::optional<AppDateRangeResult>> showAppDateRangePicker(GtkWidget* opener, DateRangePickerOptions options) {
  // The options are moved into the dialog, so this can run only once.
  const auto build = [&](Answer close) {
    return make<DateRangeDialog>(std::move(options), isWideLayout(), std::move(close));
  };
  const auto place = [anchor = anchorRectOf(opener)](Size window, El card) { return placeRange(window, card, anchor); };
  return ask<AppDateRangeResult>(opener, build, {.place = place, .barrier = "faint", .isAnchored = true});
}

}  // namespace app
