#include "ui/widgets/meetings/schedule/recurrence_editor.h"

#include "l10n/dates.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/reveal.h"

using namespace ui;

namespace app {

using std::chrono::weekday;

namespace {

AppDropdown<int>::Options numbersTo(int last) {
  AppDropdown<int>::Options numbers;
  for (int number = 1; number <= last; ++number) numbers.emplace_back(number, std::to_string(number));
  return numbers;
}

template <class T>
AppDropdown<T>* dropdown(const std::string& name, typename AppDropdown<T>::Options options, T value, int width,
                         std::function<void(T)> onChanged) {
  auto* field =
      new AppDropdown<T>(name, std::move(options), value, std::move(onChanged), TextFieldOptions::Caption::none);
  field->root().size(width, -1).align(kStart, kCenter);
  field->useSheet();
  return field;
}

}  // namespace

RecurrenceEditor::RecurrenceEditor(SchedulePtr schedule) : schedule_(std::move(schedule)) {
  const ScheduleForm& form = schedule_->state().form;
  const auto repeat = [this](bool on) {
    edit([&](Recurrence& now) { now.on = on; });
    if (on) spawn(reveal(*this));
  };
  repeats_ = new AppCheckbox(texts.meeting_recurringMeeting, false, repeat);
  repeatsNarrow_ = new AppSwitch(texts.meeting_recurringMeeting, false, repeat);
  days_ = new WeekdayChips(texts.meeting_occursOn,
                           [this](weekday day) { edit([&](Recurrence& now) { now.toggleDay(day); }); });

  AppDropdown<RepeatUnit>::Options units;
  for (const RepeatUnit unit : form.repeatUnits()) units.emplace_back(unit, repeatUnitText(unit));
  unit_ = dropdown<RepeatUnit>(texts.meeting_recurrence, units, form.recurrence.unit, 170, [this](RepeatUnit unit) {
    edit([&](Recurrence& now) {
      now.unit = unit;
      if (isWideLayout()) return;
      now.interval = 1;
      now.end = RepeatEnd::never;
    });
  });
  interval_ = numbers(texts.meeting_repeatEvery, 30, &Recurrence::interval);
  noun_ = text("");
  weekly_ = labelled(texts.meeting_occursOn, days_->root());
  monthly_ = captioned(texts.meeting_occursOn, monthlyPattern());
  fixed_ = column(16, {labelled(texts.meeting_repeatEvery, row(8, {interval_->root(), noun_})), weekly_, monthly_,
                       labelled(texts.meeting_endDate, ending())});
  details_ = column(16, {labelled(texts.meeting_recurrence, unit_->root().id("repeat-unit")), fixed_});
  const El repeats = wideOrNarrow(repeats_->root().id("repeats"),
                                  atEnd(texts.meeting_recurringMeeting, repeatsNarrow_->root().id("repeats")));
  setRoot(column(16, {repeats.visible(!form.meeting), details_}));
  follow(root(), schedule_, &ScheduleForm::recurrence, [this](Recurrence now) { show(now); });
}

RecurrenceEditor::Numbers* RecurrenceEditor::numbers(const std::string& name, int last, int Recurrence::* part) {
  return dropdown<int>(name, numbersTo(last), 1, 74,
                       [this, part](int number) { edit([&](Recurrence& now) { now.*part = number; }); });
}

El RecurrenceEditor::monthlyPattern() {
  const auto change = [this](auto set) {
    return [this, set](int number) { edit([&](Recurrence& now) { set(now.monthly, number); }); };
  };
  dayOfMonth_ = dropdown<int>(texts.meeting_monthlyDayPrefix, numbersTo(31), 1, 74,
                              change([](MonthlyPattern& now, int day) { now.dayOfMonth = day; }));
  nth_ = dropdown<int>(texts.meeting_occursOn, {}, 1, 130, change([](MonthlyPattern& now, int nth) { now.nth = nth; }));
  AppDropdown<int>::Options weekdays;
  for (int day = 1; day <= 7; ++day) weekdays.emplace_back(day, formatNthWeekday(weekday(unsigned(day))));
  nthDay_ = dropdown<int>(texts.meeting_occursOn, weekdays, 1, 150,
                          change([](MonthlyPattern& now, int day) { now.nthDay = weekday(unsigned(day)); }));
  const El byDay = row(8, {dayOfMonth_->root(), text(texts.meeting_ofTheMonth)}).align(kStart);
  const El byWeekday = row(8, {nth_->root(), nthDay_->root(), text(texts.meeting_ofTheMonth)}).align(kStart);
  pattern_ = new SettingsRadioGroup<bool>(
      texts.meeting_occursOn,
      {{.value = false, .label = texts.meeting_monthlyDayPrefix, .beside = byDay},
       {.value = true, .label = "", .beside = byWeekday, .name = texts.meeting_occursOn}},
      false, [this](bool chosen) { edit([&](Recurrence& now) { now.monthly.byWeekday = chosen; }); });
  return pattern_->root().enabled(schedule_->state().form.canChooseMonthlyPattern());
}

El RecurrenceEditor::ending() {
  endDate_ = new FieldButton(texts.meeting_endDate, "calendar_month", [this] { return chooseEndDate(); });
  times_ = numbers(texts.meeting_endAfter, 50, &Recurrence::occurrences);
  timesNoun_ = text("");
  end_ = new SettingsRadioGroup<RepeatEnd>(
      texts.meeting_endDate,
      {{.value = RepeatEnd::never, .label = texts.meeting_endNoEnd},
       {.value = RepeatEnd::byDate, .label = texts.meeting_endBy, .beside = endDate_->root()},
       {.value = RepeatEnd::afterOccurrences,
        .label = texts.meeting_endAfter,
        .beside = row(8, {times_->root(), timesNoun_}).align(kStart)}},
      RepeatEnd::never, [this](RepeatEnd end) { edit([&](Recurrence& now) { now.end = end; }); });
  return end_->root();
}

Task<void> RecurrenceEditor::chooseEndDate() {
  const ScheduleForm& form = schedule_->state().form;
  const auto day = co_await showDatePicker(endDate_->root(), form.recurrence.endDate, {.first = form.startDay()});
  if (day) edit([&](Recurrence& now) { now.endDate = *day; });
}

void RecurrenceEditor::show(const Recurrence& now) {
  const MonthlyPattern& monthly = now.monthly;
  repeats_->setValue(now.on);
  repeatsNarrow_->setValue(now.on);
  details_.visible(now.on);
  if (!now.on) return;
  fixed_.visible(now.unit != RepeatUnit::noFixedTime);
  weekly_.visible(now.unit == RepeatUnit::week);
  monthly_.visible(now.unit == RepeatUnit::month);
  unit_->setValue(now.unit);
  interval_->setValue(now.interval);
  noun_.text(repeatUnitNoun(now.unit, now.interval));
  days_->show(now.days);

  AppDropdown<int>::Options ordinals;  // they agree with the weekday
  for (const int nth : {1, 2, 3, 4, -1}) ordinals.emplace_back(nth, nthText(nth, monthly.nthDay));
  nth_->setOptions(ordinals);
  nth_->setValue(monthly.nth);
  nthDay_->setValue(int(monthly.nthDay.iso_encoding()));
  dayOfMonth_->setValue(monthly.dayOfMonth);
  pattern_->setValue(monthly.byWeekday);
  end_->setValue(now.end);
  endDate_->show(formatDate(now.endDate, localPattern("yMMMEd", "EEE, MMM dd, y")));
  times_->setValue(now.occurrences);
  timesNoun_.text(texts.meeting_occurrences(now.occurrences));
}

}  // namespace app
