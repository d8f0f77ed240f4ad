/*
 * Drives pickers, steppers, selects, radio groups and text fields with key presses and clicks, and
 * checks their values, their callbacks and where the keyboard is. Each window test begins with a
 * window that holds one button, "Field", from which pickers can open; a test of a single control
 * may destroy that window and show its own. A picker answers later: the test opens it, lets the
 * window settle, sends keys, and only then waits for the answer. The names of days and months
 * depend on a language that is shared by the tests, so it is set anew after each.
 */
#include "look/screens.h"
#include "support/driver.h"
#include "support/in_window.h"
#include "toolkit/widgets/fitting.h"
#include "ui/pages/settings/settings_choices.h"
#include "ui/widgets/common/app_date_range_picker.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/meetings/schedule/time_zone_picker.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace app;
using namespace driver;
using namespace ui;
using namespace std::chrono;

namespace {

struct FormControls : UiTest {
  static void SetUpTestSuite() {
    gtk_init(nullptr, nullptr);
    setUpScreens("en");
  }
  void SetUp() override {
    show(column(0, {button("Field", "", [] {}).id("field")}).align(kStart, kStart));
  }
  void TearDown() override {
    UiTest::TearDown();
    // Two tests switch to French or Russian. Without this, a later one would look in vain for
    // "Sunday, April 4, 2027" or "PM".
    setUpScreens("en");
  }
  void keys(std::initializer_list<guint> keyvals) {
    for (const guint key : keyvals) press(window, key);
  }
  // The accessible name of the widget that has the keyboard, not its id; empty if nothing has it
  // or it has no name.
  std::string focused() {
    GtkWidget* focus = focusOf(window);
    const char* name = focus ? atk_object_get_name(gtk_widget_get_accessible(focus)) : nullptr;
    return name ? name : "";
  }
  /// What a picker answers after these keys, or nothing.
  template <class Answer, class Picker>
  std::optional<Answer> answer(Picker picker, std::initializer_list<guint> keyvals) {
    // The outer optional tells whether the picker has ended, the inner one what it answered, which
    // is nothing after a cancel. It is shared because the coroutine may still write to it when the
    // wait below has run out.
    auto result = std::make_shared<std::optional<std::optional<Answer>>>();
    // It captures nothing: parameters live on in the coroutine's frame, while captures would go
    // with the lambda when this function returns.
    auto keep = [](Picker picker, auto result) -> Task<void> { *result = co_await picker; };
    spawn(keep(std::move(picker), result));
    settle();
    keys(keyvals);
    EXPECT_TRUE(waitFor([&] { return result->has_value(); }));
    // A cancelled picker and one that never ended both give nothing here; only the expectation
    // above tells them apart.
    return result->value_or(std::nullopt);
  }
};

TEST_F(FormControls, ADayIsChosenWithTheKeyboard) {
  // Down adds 7 days, so March 28 leads to April 4. Page Down goes on by a month and takes its
  // last day if the same day is lacking: January 31 becomes February 28. A step beyond the limits
  // stops at them, as December 30 plus 7 does at December 31.
  const struct {
    const char* what;
    year_month_day from;
    std::vector<guint> keys;
    std::string lands;
  } cases[] = {
      {"a week on, over the end of the month", 2027y / 3 / 28, {GDK_KEY_Down}, "Sunday, April 4, 2027"},
      {"the day before the first", 2027y / 1 / 1, {GDK_KEY_Left}, "Thursday, December 31, 2026"},
      {"a shorter month", 2027y / 1 / 31, {GDK_KEY_Page_Down}, "Sunday, February 28, 2027"},
      {"not beyond the last day", 2027y / 12 / 30, {GDK_KEY_Down}, "Friday, December 31, 2027"},
      {"not before the first", 2026y / 1 / 2, {GDK_KEY_Page_Up}, "Thursday, January 1, 2026"},
  };
  for (const auto& [what, from, keyvals, lands] : cases) {
    std::optional<std::string> there;
    auto open = [](GtkWidget* field, year_month_day day) -> Task<void> {
      std::ignore = co_await showDatePicker(field, day, {.first = 2026y / 1 / 1, .last = 2027y / 12 / 31});
    };
    spawn(open(find("field"), from));
    settle();
    for (const guint key : keyvals) press(window, key);
    EXPECT_EQ(focused(), lands) << what;
    // Ends this picker, so that the next round opens its own and reads the focus there.
    press(window, GDK_KEY_Escape);
    settle();
  }
  // 28 + 1 + 1 - 7 = 23: the arrows only move, and Return answers with the day they have reached.
  const auto day = answer<year_month_day>(showDatePicker(find("field"), 2027y / 3 / 28),
                                          {GDK_KEY_Right, GDK_KEY_Right, GDK_KEY_Up, GDK_KEY_Return});
  EXPECT_EQ(day, 2027y / 3 / 23);
}

TEST_F(FormControls, ATimeHasAmAndPmWhereTheLanguageDoes) {
  const auto choose = [&](minutes from, std::initializer_list<guint> keyvals) {
    return answer<minutes>(showTimePicker(window, "Start", from), keyvals);
  };
  EXPECT_EQ(choose(0min, {GDK_KEY_Return}), 0min);  // 12 AM
  EXPECT_EQ(choose(12h + 5min, {GDK_KEY_Return}), 12h + 5min);
  // The minutes go from 59 to 0 without adding an hour. If they did, the answer would be 1h.
  EXPECT_EQ(choose(23h + 59min, {GDK_KEY_Up, GDK_KEY_Tab, GDK_KEY_Up, GDK_KEY_Return}), 0h);  // both begin anew
  // Arrows step through the hours of the day, not the twelve numbers on show: 11 AM goes up to 12
  // PM, and 12 PM down to 11 AM.
  EXPECT_EQ(choose(11h, {GDK_KEY_Up, GDK_KEY_Return}), 12h);
  EXPECT_EQ(choose(12h, {GDK_KEY_Up, GDK_KEY_Return}), 13h);
  EXPECT_EQ(choose(12h, {GDK_KEY_Down, GDK_KEY_Return}), 11h);
  // A typed number that only a 24-hour clock has decides the half of the day itself: 14 is 2 PM
  // although it was AM, and 0 below is midnight although it was PM. A 4 fits both halves, so it
  // keeps the PM and gives 16h.
  EXPECT_EQ(choose(9h, {GDK_KEY_1, GDK_KEY_4, GDK_KEY_Return}), 14h);
  EXPECT_EQ(choose(15h, {GDK_KEY_0, GDK_KEY_Tab, GDK_KEY_Return}), 0h);
  EXPECT_EQ(choose(15h, {GDK_KEY_4, GDK_KEY_Return}), 16h);
  // Two Tabs pass the minutes and reach AM and PM, where Right makes 9h into 21h.
  EXPECT_EQ(choose(9h, {GDK_KEY_Tab, GDK_KEY_Tab, GDK_KEY_Right, GDK_KEY_Tab, GDK_KEY_Tab, GDK_KEY_Return}), 21h);
  setUpScreens("fr");
  EXPECT_EQ(choose(13h, {GDK_KEY_2, GDK_KEY_3, GDK_KEY_Return}), 23h);
}

TEST_F(FormControls, ATimeIsChosenWithTheMouseAndTyping) {
  // The picker opens with this call, before anybody waits for its answer, so the clicks below
  // already find it.
  const auto time = showTimePicker(window, "Start", 3h + 15min);
  settle();
  click(find("hours"));  // which have the keyboard already
  keys({GDK_KEY_1, GDK_KEY_0});
  // The second round presses on minutes that read 25 and must select them again, or 45 would not
  // replace them. With the 10 typed above and PM, that makes 22h + 45min.
  for (const guint digit : {GDK_KEY_2, GDK_KEY_4}) {
    click(find("minutes"));
    keys({digit, GDK_KEY_5});
    letPass(500ms);  // or GTK takes the next press for a double click
  }
  click(gtk_test_find_label(window, "PM"));
  keys({GDK_KEY_Return});
  EXPECT_EQ(await(time), 22h + 45min);
  ASSERT_TRUE(gone("minutes"));  // it fades out, and has an "AM", too

  const auto night = showTimePicker(window, "Start", 15h);
  settle();
  // 14 is taken as 2 PM, so the press on AM leaves 2h.
  keys({GDK_KEY_1, GDK_KEY_4});
  click(gtk_test_find_label(window, "AM"));
  keys({GDK_KEY_Return});
  EXPECT_EQ(await(night), 2h);
}

TEST_F(FormControls, APressOrAnArrowKeySelectsTheNumber) {
  gtk_widget_destroy(window);
  auto *hours = new Stepper({.id = "hours", .value = 120, .max = 999}), *minutes = new Stepper({.max = 59});
  show(column(0, {minutes->root(), hours->root()}));
  const auto pause = [] { letPass(500ms); };  // or GTK takes several presses for a double click
  click(find("hours"));
  // Had the press only placed the cursor, the 7 would join the digits of 120 instead of replacing
  // them.
  keys({GDK_KEY_7});
  EXPECT_EQ(hours->value(), 7);
  pause();
  click(find("hours"));
  keys({GDK_KEY_1});
  EXPECT_EQ(hours->value(), 1);
  pause();
  doubleClick(find("hours"));
  keys({GDK_KEY_5});
  EXPECT_EQ(hours->value(), 5);
  // Up makes the 5 a 6 and selects it, so the 1 replaces it rather than making 61 or 16.
  keys({GDK_KEY_Up, GDK_KEY_1});
  EXPECT_EQ(hours->value(), 1);
  pause();
  hours->setValue(120);
  const Rect place = *anchorRectOf(find("hours"));
  const std::pair<double, double> middle(place.x + place.width / 2, place.y + place.height / 2);
  // A swipe that ends where it began has to select the number as a press does.
  swipe(window, middle, middle, nextPress());
  keys({GDK_KEY_8});
  EXPECT_EQ(hours->value(), 8);
}

TEST_F(FormControls, APressOnABoxOrSwitchLeavesTheKeyboardWhereItIs) {
  gtk_widget_destroy(window);
  auto* field = new TextField({.id = "field"});
  auto* box = new AppCheckbox("Box");
  // Turning the switch on hides the field, and with it the widget that has the keyboard.
  auto* toggle = new AppSwitch("Switch", false, [field](bool on) { field->root().visible(!on); });
  auto* row = new SettingsToggleRow("Row", "", false, [](bool) {});
  show(dismissKeyboardOnTapOutside(column(0, {field->root(), toggle->root(), box->root(), row->root()})));
  field->focus();
  click(box->root());
  EXPECT_TRUE(box->value());
  click(gtk_test_find_label(window, "Row"));
  EXPECT_EQ(focusOf(window), find("field"));
  click(toggle->root());
  EXPECT_EQ(focused(), "Switch") << "or Tab would begin at the top";
  // From the switch, Tab leads to the box, and the space bar takes away the tick that the click
  // has set.
  keys({GDK_KEY_Tab, GDK_KEY_space});
  EXPECT_FALSE(box->value());
}

TEST_F(FormControls, WhatADropdownOffersCanBeReadWhole) {
  // Both widths are too narrow to be a measure for the menu: its rows have to show the label uncut
  // all the same.
  const std::pair<int, const char*> cases[] = {{74, "26"}, {178, "Device time zone — (GMT+5:30) New Delhi/Mumbai"}};
  for (const auto& [width, label] : cases) {
    const El select = make<SettingsSelect<int>>("Choice", Choices<int>{{1, label}}, 1, [](int) {});
    show(column(0, {limitWidth(width, select.id("select")).align(kStart, kStart)}));
    click(select);
    ASSERT_TRUE(waitFor([&] { return focused() == label; }));
    settle();
    // Searched for inside the focused row, since the closed select bears the same text.
    auto* item = GTK_LABEL(gtk_test_find_label(focusOf(window), label));
    EXPECT_FALSE(pango_layout_is_ellipsized(gtk_label_get_layout(item))) << label;
  }
}

TEST_F(FormControls, ALongSheetKeepsItsTitleAndShowsWhatFollowsTheChoice) {
  AppDropdown<int>::Options days;
  for (int day = 1; day <= 31; ++day) days.emplace_back(day, std::to_string(day));
  auto* day = new AppDropdown<int>("Day", days, 26, [](int) {});
  day->useSheet();
  show(column(0, {day->root()}));
  resize({720, 540});
  click(gtk_test_find_label(window, "26"));
  ASSERT_TRUE(waitFor([&] { return find("close-mark") && focused() == "26"; }));
  settle();
  // The row of 26 could have the focus at the very edge. That 28 is visible, too, shows that the
  // list has scrolled further than it had to.
  EXPECT_TRUE(waitFor([&] { return isInWindow(gtk_test_find_label(window, "28")); }));
  EXPECT_TRUE(isInWindow(find("close-mark")));
}

TEST_F(FormControls, AMonthIsHeadedByItsNameAsItStandsAlone) {
  setUpScreens("ru");
  // Russian has two forms: "декабрь" for the month alone, and "декабря" within a date. The heading
  // needs the first.
  std::ignore = start(showDatePicker(find("field"), 2026y / December / 26));
  EXPECT_TRUE(waitFor([&] { return gtk_test_find_label(window, "декабрь 2026") != nullptr; }));
}

TEST_F(FormControls, AStepperHoldsANumberWithinItsLimitsWhateverOneTypes) {
  gtk_widget_destroy(window);
  auto* stepper = new Stepper({.id = "minutes", .label = "minute", .value = 30, .max = 59});
  show(column(0, {stepper->root(), button("Next", "", [] {}).id("next")}));
  const auto shown = [&] { return std::string(gtk_entry_get_text(GTK_ENTRY(find("minutes")))); };
  // The rounds share one stepper, so their order matters: "" and "-" hold no number and leave the
  // value of the round before, 59 and 45. 75 is cut to the maximum, and digits of other scripts
  // count.
  const struct {
    const char *typed, *shown;
    int value;
  } cases[] = {{"75", "59", 59}, {"", "59", 59}, {"07", "7", 7}, {"a3 b", "3", 3}, {"٤٥", "45", 45}, {"-", "45", 45}};
  for (const auto& [typed, expected, value] : cases) {
    gtk_widget_grab_focus(find("minutes"));
    type("minutes", "");
    int at = 0;
    // Puts the text in as a whole, as pasting does, so letters and signs arrive together with the
    // digits.
    gtk_editable_insert_text(GTK_EDITABLE(find("minutes")), typed, -1, &at);
    EXPECT_EQ(stepper->value(), value) << typed;
    // The value is right while one types, but the text is compared only once the field has lost
    // the keyboard: "07" then reads "7".
    gtk_widget_grab_focus(find("next"));
    EXPECT_EQ(shown(), expected) << typed;
  }
}

TEST_F(FormControls, ARadioGroupCallsBackOnlyForTheUser) {
  gtk_widget_destroy(window);
  std::string calls;
  auto* group = new SettingsRadioGroup<int>("Place", {{1, "One"}, {2, "Two"}, {3, "Three", false, "Not yours"}},
                                            std::nullopt, [&](int value) { calls += std::to_string(value); });
  show(column(0, {button("Before", "", [] {}).id("before"), group->root()}));
  gtk_widget_grab_focus(find("before"));
  // A value set by the program moves the mark without a call, and Tab then enters the group at
  // "One".
  group->setValue(1);
  EXPECT_EQ(calls, "");
  keys({GDK_KEY_Tab, GDK_KEY_Right});
  EXPECT_EQ(calls, "2");
  EXPECT_EQ(focused(), "Two");
  keys({GDK_KEY_Right});  // the last one is disabled
  EXPECT_EQ(calls, "2");
  keys({GDK_KEY_Left});
  EXPECT_EQ(calls, "21");
  // The click adds a 2 and the arrow back a 1, so "21" becomes "2121".
  click(gtk_test_find_label(window, "Two"));
  keys({GDK_KEY_Left});
  EXPECT_EQ(calls, "2121");
}

TEST_F(FormControls, WhatBelongsToAnOptionIsInUseWhileItIsChosen) {
  gtk_widget_destroy(window);
  auto* group = new SettingsRadioGroup<int>("End",
                                            {{.value = 0, .label = "Never", .beside = nullptr},
                                             {.value = 1, .label = "By", .beside = button("Day", "", [] {}).id("day")}},
                                            0, [](int) {});
  show(column(0, {group->root()}));
  EXPECT_FALSE(gtk_widget_is_sensitive(find("day")));
  // Down chooses "By", which makes its button usable; otherwise the second Tab would pass it by.
  keys({GDK_KEY_Tab, GDK_KEY_Down, GDK_KEY_Tab});
  EXPECT_EQ(focusOf(window), find("day"));
  // No callback comes from this, yet the button beside the option has to follow.
  group->setValue(0);
  EXPECT_FALSE(gtk_widget_is_sensitive(find("day")));
}

TEST_F(FormControls, TheArrowsChooseAmongLinesOfADialog) {
  std::string calls;
  auto build = [&](Close<int>) {
    const auto other = [](const char* name) { return button(name, "", [] {}); };
    return make<SettingsRadioGroup<int>>(
        "End",
        std::vector<SettingsRadioGroup<int>::Option>{{.value = 0, .label = "Never", .beside = other("No day")},
                                                     {.value = 1, .label = "By", .beside = other("Day")},
                                                     {.value = 2, .label = "After", .beside = other("Times")}},
        0, [&](int value) { calls += std::to_string(value); });
  };
  const auto dialog = showAppModal<int>(find("field"), build);
  settle();
  // The label itself can't take the keyboard; the radio button around it can.
  gtk_widget_grab_focus(gtk_widget_get_ancestor(gtk_test_find_label(window, "Never"), GTK_TYPE_RADIO_BUTTON));
  keys({GDK_KEY_Down, GDK_KEY_Down, GDK_KEY_Up});
  // Down, down and up choose 1, 2 and 1. The buttons beside the options lie in between, and the
  // arrows must not stop at them.
  EXPECT_EQ(calls, "121");
}

TEST_F(FormControls, NoneOfTheValuesCanBeAChoice) {
  gtk_widget_destroy(window);
  // A list, because a single optional could not tell a call with "For ever", which is nullopt,
  // from no call at all.
  std::vector<std::optional<int>> calls;
  auto* days =
      new SettingsSelect<std::optional<int>>("Keep", {{std::nullopt, "For ever"}, {7, "7 days"}, {30, "30 days"}}, 30,
                                             [&](std::optional<int> chosen) { calls.push_back(chosen); });
  show(column(0, {days->root()}));
  press(window, GDK_KEY_Tab);
  press(window, GDK_KEY_Return);
  settle();
  EXPECT_EQ(focused(), "30 days");  // the menu opens at the one that holds
  keys({GDK_KEY_Up, GDK_KEY_Up, GDK_KEY_Return});
  EXPECT_TRUE(waitFor([&] { return !calls.empty(); }));
  EXPECT_EQ(calls, std::vector<std::optional<int>>{std::nullopt});
}

TEST_F(FormControls, AZoneThatIsChosenIsInSight) {
  const TimeZone india{.offset = 330min};
  std::ignore = showTimeZonePicker(window, timeZoneOffsets(), india, system_clock::now());
  settle();
  EXPECT_EQ(focused(), timeZoneLabel(india));
  GtkWidget* row = focusOf(window);
  const auto place = anchorRectOf(row), list = anchorRectOf(gtk_widget_get_ancestor(row, GTK_TYPE_SCROLLED_WINDOW));
  // A row can have the focus while it is scrolled out of sight, so its edges are compared with
  // those of the list.
  EXPECT_GE(place->y, list->y);
  EXPECT_LE(place->bottom(), list->bottom());
}

TEST(DateRange, NamesMeanWholeDays) {
  using Preset = AppDatePreset;
  // Both ends belong to the range, and today counts: the last 7 days on March 30 begin on the
  // 24th, and the last 30 on March 1 begin on January 31, as 1 + 28 + 1 days.
  const struct {
    Preset preset;
    year_month_day today, start, end;
  } cases[] = {
      {Preset::yesterday, 2027y / 1 / 1, 2026y / 12 / 31, 2026y / 12 / 31},
      {Preset::last7, 2027y / 3 / 30, 2027y / 3 / 24, 2027y / 3 / 30},  // over the change of the clocks
      {Preset::last30, 2027y / 3 / 1, 2027y / 1 / 31, 2027y / 3 / 1},
      {Preset::thisMonth, 2027y / 3 / 1, 2027y / 3 / 1, 2027y / 3 / 1},
      {Preset::lastMonth, 2027y / 1 / 15, 2026y / 12 / 1, 2026y / 12 / 31},
      {Preset::next7, 2027y / 10 / 28, 2027y / 10 / 28, 2027y / 11 / 3},
  };
  for (const auto& [preset, today, start, end] : cases) {
    EXPECT_EQ(resolveRange(preset, today), (DateRange{start, end})) << presetLabel(preset);
  }
  // All time has no first or last day, so there is no range to give.
  EXPECT_FALSE(resolveRange(Preset::allTime, 2027y / 3 / 1));
}

TEST_F(FormControls, ARangeTakesTwoDaysOrAName) {
  const auto choose = [&](std::initializer_list<guint> keyvals) {
    const DateRange initial{2027y / 3 / 9, 2027y / 3 / 24};
    return answer<AppDateRangeResult>(showAppDateRangePicker(find("field"), {.initial = initial}), keyvals);
  };
  const auto range = [](year_month_day start, year_month_day end) { return AppDateRangeResult{DateRange{start, end}}; };
  // From the 9th: Tab leads to Cancel, then to Apply.
  EXPECT_EQ(choose({GDK_KEY_Tab, GDK_KEY_Tab, GDK_KEY_Return}), range(2027y / 3 / 9, 2027y / 3 / 24));
  // The first Return begins a new range at the 9th and drops the old end, the 24th. Down moves to
  // the 16th, and the second Return ends the range there.
  EXPECT_EQ(choose({GDK_KEY_Return, GDK_KEY_Down, GDK_KEY_Return, GDK_KEY_Tab, GDK_KEY_Tab, GDK_KEY_Return}),
            range(2027y / 3 / 9, 2027y / 3 / 16));
  // An earlier day begins anew, and one day alone can't be applied.
  EXPECT_EQ(choose({GDK_KEY_Return, GDK_KEY_Up, GDK_KEY_Return, GDK_KEY_Right, GDK_KEY_Return, GDK_KEY_Tab, GDK_KEY_Tab,
                    GDK_KEY_Return}),
            range(2027y / 3 / 2, 2027y / 3 / 3));
  // A single Tab stops at Cancel, so the day just picked is given up and nothing is answered.
  EXPECT_EQ(choose({GDK_KEY_Return, GDK_KEY_Tab, GDK_KEY_Return}), std::nullopt);
  EXPECT_EQ(choose({GDK_KEY_Escape}), std::nullopt);
}

TEST_F(FormControls, TabLeavesATextArea) {
  gtk_widget_destroy(window);
  auto* agenda = new TextArea({.id = "agenda", .label = "Agenda", .value = "One\nTwo"});
  show(column(0, {agenda->root(), button("Next", "", [] {}).id("next")}));
  gtk_widget_grab_focus(find("agenda"));
  // GTK's text view would by itself write a tab into the text, and the keyboard could never leave
  // it this way.
  press(window, GDK_KEY_Tab);
  EXPECT_EQ(focusOf(window), find("next"));
  EXPECT_EQ(agenda->value(), "One\nTwo");
}

}  // namespace
