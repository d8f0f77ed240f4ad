/*
 * Asks for a time of the day or a length in a dialog with two steppers, hours and minutes. Each
 * dialog makes its steppers and hands them to the shared build(), which ties Enter and Done to
 * value() and Cancel to an empty answer. Where the language has halves of the day, the time dialog
 * shows hours from 1 to 12 and keeps the half beside them; hourOf() puts the two together.
 */
#include "ui/widgets/common/time_pickers.h"

#include "l10n/dates.h"
#include "l10n/texts.h"
#include "l10n/time_zones.h"
#include "ui/widgets/common/radio_group.h"
#include "ui/widgets/common/stepper.h"

using namespace ui;
using std::chrono::minutes;

namespace app {

namespace {

constexpr int kHalfDay = 12 * 60;

std::string halfOfDay(bool afternoon) {
  return formatDate(WallTime(std::chrono::minutes(afternoon ? kHalfDay : 0)), "a");
}

El digits(const std::vector<El>& parts) {
  const El line = row(8, parts);
  gtk_widget_set_direction(line, GTK_TEXT_DIR_LTR);  // times read so in every language
  return line;
}

/// Done and Enter answer with value().
class ClockDialog : public Component {
 protected:
  // Runs in the constructors of the derived classes. The overridden value() is not called here,
  // only later from done, when the whole object exists.
  void build(const std::string& title, Close<minutes> close, const std::vector<Stepper*>& steppers, El clock) {
    const Action done = [this, close] { close(value()); };
    for (Stepper* stepper : steppers) stepper->onSubmit(done);
    setRoot(appModal({.title = title,
                      .content = clock.align(kCenter),
                      .actions = {appModalSecondaryButton([close] { close(std::nullopt); }).id("cancel"),
                                  appModalPrimaryButton(texts.commonDone, done).id("done")}}));
  }
  virtual minutes value() const = 0;
};

class TimeDialog : public ClockDialog {
 public:
  // The hours go up to 23 even where the day has halves, so that 0 and 14 can be typed;
  // stepHours() turns them into 1 to 12.
  TimeDialog(const std::string& title, minutes time, Close<minutes> close)
      : halves_(localPattern("jm").find('a') != std::string::npos),
        afternoon_(time.count() >= kHalfDay),
        hours_(new Stepper({.id = "hours",
                            .label = clockPartName(ClockPart::hour),
                            .value = shownHour(int(time.count() / 60)),
                            .max = 23,
                            .wraps = true,
                            .digits = halves_ ? 1 : 2,
                            .count = [this](int shown, int steps) { return stepHours(shown, steps); }})),
        minutes_(new Stepper({.id = "minutes",
                              .label = clockPartName(ClockPart::minute),
                              .value = int(time.count() % 60),
                              .max = 59,
                              .wraps = true,
                              .digits = 2})) {
    const El clock = row(20, {digits({hours_->root(), text(":", "subtitle"), minutes_->root()})});
    if (halves_) {
      half_ = new SettingsRadioGroup<bool>(clockPartName(ClockPart::halfOfDay),
                                           {{false, halfOfDay(false)}, {true, halfOfDay(true)}}, afternoon_,
                                           [this](bool afternoon) { chooseHalf(afternoon); });
      clock.add(half_->root().align(kCenter, kCenter));
    }
    build(title, std::move(close), {hours_, minutes_}, clock);
  }

 private:
  // With halves, hour 0 shows as 12 and 13 as 1. Numbers from 1 to 12 stay as they are, which
  // chooseHalf() relies on.
  int shownHour(int hour) const { return halves_ ? (hour + 11) % 12 + 1 : hour; }
  /// Somebody who types 0 or 14 has said which half of the day it is.
  int hourOf(int shown) const {
    // 12 counts as 0 before the half is added: 12 with AM is hour 0, 12 with PM is 12, 2 with PM
    // is 14.
    return halves_ && shown >= 1 && shown <= 12 ? shown % 12 + (afternoon_ ? 12 : 0) : shown;
  }
  // Stepper also calls this with 0 steps on Enter or when the focus leaves, so a typed 14 becomes
  // 2 in the afternoon. Adding 24 keeps the remainder from going negative: one step down from hour
  // 0 gives 23. hourOf() must be read before afternoon_ changes.
  int stepHours(int shown, int steps) {
    const int hour = (hourOf(shown) + steps + 24) % 24;
    afternoon_ = hour >= 12;
    if (half_) half_->setValue(afternoon_);
    return shownHour(hour);
  }
  void chooseHalf(bool afternoon) {
    hours_->setValue(shownHour(hours_->value()));  // this may still be a 14 that says another half
    afternoon_ = afternoon;
  }
  minutes value() const override { return minutes(hourOf(hours_->value()) * 60 + minutes_->value()); }
  // Stands before hours_ because members are set up in this order, and the first hour shown is
  // computed with halves_.
  const bool halves_;
  bool afternoon_;
  SettingsRadioGroup<bool>* half_ = nullptr;
  Stepper *const hours_, *const minutes_;
};

class LengthDialog : public ClockDialog {
 public:
  // Without wraps the buttons stop at the limits. Each stepper has a limit of its own: with a
  // longest of 90 minutes the hours end at 1 and the minutes at 59, so 1 h 59 can be entered.
  LengthDialog(const std::string& title, minutes length, minutes longest, Close<minutes> close)
      : hours_(new Stepper({.id = "hours",
                            .label = clockPartName(ClockPart::hour),
                            .value = int(length.count() / 60),
                            .max = int(longest.count() / 60)})),
        minutes_(new Stepper({.id = "minutes",
                              .label = clockPartName(ClockPart::minute),
                              .value = int(length.count() % 60),
                              .max = 59})) {
    build(title, std::move(close), {hours_, minutes_},
          digits({hours_->root(), text("h"), minutes_->root(), text("m")}));
  }

 private:
  minutes value() const override { return minutes(hours_->value() * 60 + minutes_->value()); }
  Stepper *const hours_, *const minutes_;
};

}  // namespace

Future<std::optional<minutes>> showTimePicker(GtkWidget* context, const std::string& title, minutes sinceMidnight) {
  return showAppModal<minutes>(
      context, [&](Close<minutes> close) { return make<TimeDialog>(title, sinceMidnight, std::move(close)); });
}

Future<std::optional<minutes>> showLengthPicker(GtkWidget* context, const std::string& title, minutes length,
                                                minutes longest) {
  return showAppModal<minutes>(
      context, [&](Close<minutes> close) { return make<LengthDialog>(title, length, longest, std::move(close)); });
}

}  // namespace app
