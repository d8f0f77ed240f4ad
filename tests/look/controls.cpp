/*
 * Builds two pages of widgets, one with the fields, pickers and choices of the meeting form and
 * one with settings rows, and lists the screens that draw them. A screen pairs a page with an
 * optional step that runs on the finished window, such as a click that leaves a picker open for
 * the picture. Those steps find their widgets by the ids which the page functions give out, so an
 * id and its step have to change together.
 */
#include "look/controls.h"

#include "l10n/dates.h"
#include "support/driver.h"
#include "ui/widgets/common/app_date_range_picker.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/meetings/schedule/time_zone_picker.h"
#include "ui/widgets/meetings/schedule/weekday_chips.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace app;
using namespace ui;
using namespace std::chrono;

namespace {

// A fixed day keeps the date fields the same whenever the program runs. It is a Thursday, so in
// English "EEE, MMM d, y" gives "Thu, Mar 18, 2027".
constexpr year_month_day kDay = 2027y / 3 / 18;

// One field for each state: empty with a hint, with an error, disabled with a value, then a short
// and a filled text area. The error and the disabled state are set after construction, so these
// fields need a name before their root() goes into the column.
El fields() {
  auto* wrong = new TextField({.label = texts.meeting_topicLabel});
  wrong->setError(texts.meeting_titleRequired);
  // The step of the screen "controls" looks for this id to give the field the focus.
  auto* topic = new TextField({.id = "topic", .label = texts.meeting_topicLabel, .hint = texts.meeting_topicHint});
  auto* off = new TextField({.label = texts.meeting_badgePassword, .value = "482913"});
  off->setEnabled(false);
  return column(
             16,
             {topic->root(), wrong->root(), off->root(),
              make<TextArea>(TextAreaOptions{.label = texts.meeting_agendaLabel, .hint = texts.meeting_agendaAddHint}),
              make<TextArea>(TextAreaOptions{.label = texts.meeting_agendaLabel,
                                             .value = "1. What went well\n2. What did not\n3. Who does what until "
                                                      "Thursday\n4. Holidays\n5. Everything else"})})
      .size(320, -1);
}

// Each button gets its first text from the same value that its picker starts from, except for the
// zone. A picker that is closed without a choice returns an empty optional, and the button then
// keeps its text.
El pickers() {
  auto* day = new FieldButton(texts.meeting_dateLabel, "calendar_month", nullptr);
  // A coroutine lambda reads its captures through the closure object. After the co_await `day` is
  // therefore readable just as long as the handler itself is kept.
  on(day->root(), "clicked", [day]() -> Task<void> {
    if (const auto chosen = co_await showDatePicker(day->root(), kDay)) day->show(formatDate(*chosen, "EEE, MMM d, y"));
  });
  day->show(formatDate(kDay, "EEE, MMM d, y"));
  auto* time = new FieldButton(texts.meeting_startTime, "schedule", nullptr);
  on(time->root(), "clicked", [time]() -> Task<void> {
    const auto chosen = co_await showTimePicker(time->root(), texts.meeting_startTime, 14h + 5min);
    // The chosen time is a duration since midnight. WallTime puts it on the clock's first day, and
    // the pattern shows hour and minute without that date: 14h + 5min is "2:05 PM" or "14:05", as
    // the language has it.
    if (chosen) time->show(formatDate(WallTime(*chosen), localPattern("jm")));
  });
  time->show(formatDate(WallTime(14h + 5min), localPattern("jm")));
  auto* length = new FieldButton(texts.meeting_duration, "keyboard_arrow_down", nullptr);
  on(length->root(), "clicked", [length]() -> Task<void> {
    // The chosen length is dropped, so the button goes on showing "1h 30m", which is the 90min
    // given here written out by hand.
    std::ignore = co_await showLengthPicker(length->root(), texts.meeting_duration, 90min, 12h);
  });
  length->show("1h 30m");
  auto* zone = new FieldButton(texts.meeting_timeZone, "keyboard_arrow_down", nullptr);
  const TimeZone berlin{"Europe/Berlin"};
  // Midnight of kDay in Berlin, as a point in time. The label needs one because a zone's offset
  // depends on the date: Berlin is at UTC+1 on 18 March 2027 and at UTC+2 from 28 March.
  const auto when = berlin.toTime(local_days(kDay));
  // Copies `berlin` and `when`, since the click comes after pickers() has returned and references
  // to its locals would dangle.
  on(zone->root(), "clicked", [=]() -> Task<void> {
    std::vector<TimeZone> choices = timeZoneOffsets();
    // The offsets have no named zone in front, so the one that the button shows is added as the
    // first choice.
    choices.insert(choices.begin(), berlin);
    const auto chosen = co_await showTimeZonePicker(zone->root(), choices, {.offset = 330min}, when);
    if (chosen) zone->show(timeZoneLabel(*chosen, when));
  });
  zone->show(timeZoneLabel(berlin, when));
  auto* off = new FieldButton(texts.meeting_timeZone, "keyboard_arrow_down", nullptr);
  off->show(timeZoneLabel(berlin, when));
  // opened() and range() find the buttons by these ids. The second zone button has none, as it
  // just shows the disabled state.
  return column(16, {row(8, {day->root().id("day").expand(), time->root().id("time")}), length->root().id("length"),
                     zone->root().id("zone"), off->root().enabled(false),
                     make<AppDropdown<int>>(texts.meeting_repeatEvery, AppDropdown<int>::Options{{1, "1"}, {2, "2"}}, 2,
                                            [](int) {})})
      .size(320, -1);
}

/// What a series is described with.
El repeating() {
  auto* days = new WeekdayChips(texts.meeting_occursOn, [](weekday) {});
  days->show({Monday, Thursday});
  auto* until = new FieldButton(texts.meeting_endDate, "calendar_month", nullptr);
  until->show(formatDate(kDay, "EEE, MMM d, y"));
  // The caption is left out because the radio option that holds this dropdown already carries the
  // same label.
  const El times = make<AppDropdown<int>>(
      texts.meeting_endAfter, AppDropdown<int>::Options{{10, "10"}}, 10, [](int) {}, AppDropdown<int>::Caption::none);
  // Option 1 is chosen, the one with the date button beside it. Option 2 shows a whole row beside
  // its label, a dropdown and the word for the occurrences.
  const El end = make<SettingsRadioGroup<int>>(
      texts.meeting_endDate,
      std::vector<SettingsRadioGroup<int>::Option>{{0, texts.meeting_endNoEnd},
                                                   {.value = 1, .label = texts.meeting_endBy, .beside = until->root()},
                                                   {.value = 2,
                                                    .label = texts.meeting_endAfter,
                                                    .beside = row(8, {times, text(texts.meeting_occurrences(10))})}},
      1, [](int) {});
  return column(16, {make<AppCheckbox>(texts.meeting_recurringMeeting, true), days->root(), end});
}

El choices() {
  using Radio = SettingsRadioGroup<int>;
  // `value` may be empty, which leaves the group without a chosen option. `local` enables or
  // disables the second option.
  const auto group = [](const std::optional<int>& value, bool local) {
    return make<Radio>(texts.settings_recordingLocation,
                       std::vector<Radio::Option>{{1, texts.settings_recordingCloud},
                                                  {2, texts.settings_recordingLocal, local, texts.meeting_disabled}},
                       value, [](int) {});
  };
  // With a maximum of 12, the values 0, 5 and 12 below show the stepper at zero, in between and at
  // its upper limit.
  const auto stepper = [](int value) { return make<Stepper>(StepperOptions{.label = "h", .value = value, .max = 12}); };
  return column(16, {group(1, true), group(2, true), group(std::nullopt, true), group(1, false),
                     row(24, {stepper(0), stepper(5), stepper(12)}), repeating()});
}

El controls() { return scroll(flow(40, {fields(), pickers(), choices()}).css("compact").margin(32, 32)).css("page"); }

El settings() {
  using Language = std::optional<std::string>;
  // Here an empty optional is a value like others: it belongs to the entry for the system's
  // language, which is thereby the chosen one.
  const El language = make<SettingsSelect<Language>>(
      texts.settings_language,
      AppDropdown<Language>::Options{{std::nullopt, texts.settingsLanguageSystem}, {"fr", "Français"}}, std::nullopt,
      [](const Language&) {});
  const El place = make<SettingsRadioGroup<int>>(
      texts.settings_recordingLocation,
      std::vector<SettingsRadioGroup<int>::Option>{{1, texts.settings_recordingCloud},
                                                   {2, texts.settings_recordingLocal, false, texts.meeting_disabled}},
      1, [](int) {}, kEnd);
  // `onChanged` may be nullptr, which becomes an empty std::function. The last of the three rows
  // shows a toggle that is on but has no handler.
  const auto toggle = [](const char* description, bool on, std::function<void(bool)> onChanged) {
    return make<SettingsToggleRow>(texts.settings_autoRecord, description, on, std::move(onChanged));
  };
  const El rows = settingsGroup(
      texts.meeting_settings,
      {settingsRow(texts.settings_language, language, 178), settingsRow(texts.settings_recordingLocation, place, 206),
       toggle("", true, [](bool) {}), toggle(texts.profileMeetingRemindersSubtitle, false, [](bool) {}),
       toggle(texts.profileMeetingRemindersSubtitle, true, nullptr)});
  const El audio = settingsRadioRow(
      texts.meeting_participantAudio,
      make<SettingsRadioGroup<bool>>(
          texts.meeting_participantAudio,
          std::vector<SettingsRadioGroup<bool>::Option>{{true, texts.meeting_on}, {false, texts.meeting_off}}, false,
          [](bool) {}));
  const El box = settingsBoxGroup(texts.meeting_settings, text(texts.settings_autoRecord, "secondary"));
  const El button = settingsOutlineButton("add", texts.commonEdit, [] {}).align(kStart);
  return scroll(column(0, {settingsCard(582, {rows, audio, box, button})}).margin(32, 32)).css("page");
}

/// The range that is being chosen, of last month.
Screen range(const char* name, std::vector<const char*> presses) {
  // The step runs long after this call, so `presses` is copied into it. The copy holds bare
  // pointers, which is why the ids have to be string literals.
  return {name, controls, [presses](GtkWidget* window) {
            const DateRange initial{2027y / 3 / 9, 2027y / 3 / 24};
            // The picker isn't awaited: the step has to return while it is still open, or there
            // would be nothing to draw.
            std::ignore = showAppDateRangePicker(driver::find(window, "day"), {.initial = initial});
            // Lets the picker appear before its own buttons are looked up. With no presses it
            // stays as it opened, on 9 to 24 March.
            driver::settle();
            for (const char* id : presses) driver::click(driver::find(window, id));
          }};
}

// `button` is the id of a control on the page. The pointer is kept until the step runs, so it must
// be a literal too.
Screen opened(const char* name, const char* button) {
  return {name, controls, [button](GtkWidget* window) { driver::click(driver::find(window, button)); }};
}

}  // namespace

std::vector<Screen> controlScreens() {
  return {{"controls", controls, [](GtkWidget* window) { gtk_widget_grab_focus(driver::find(window, "topic")); }},
          opened("controls-day", "day"),
          opened("controls-time", "time"),
          opened("controls-length", "length"),
          opened("controls-zone", "zone"),
          {"controls-settings", settings},
          range("controls-range", {}),
          range("controls-range-open", {"next-month"})};
}
