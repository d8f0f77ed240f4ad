#include "ui/widgets/meetings/schedule/schedule_fields.h"

#include "l10n/dates.h"
#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/common/reveal.h"
#include "ui/widgets/meetings/schedule/recurrence_editor.h"
#include "ui/widgets/meetings/schedule/schedule_options.h"
#include "ui/widgets/meetings/schedule/schedule_participants.h"
#include "ui/widgets/meetings/schedule/time_zone_picker.h"

using namespace ui;

namespace app {

using std::chrono::floor;
using Caption = TextFieldOptions::Caption;

ScheduleFields::ScheduleFields(SchedulePtr schedule)
    : schedule_(std::move(schedule)),
      title_(new TextField({.id = "field-title",
                            .label = texts.meeting_topicLabel,
                            .hint = texts.meeting_topicHint,
                            .caption = Caption::none})),
      passcode_(new TextField(
          {.id = "field-passcode", .label = texts.meeting_badgePassword, .hint = "123456", .caption = Caption::none})) {
  auto* agenda =
      new TextArea({.id = "field-agenda", .label = texts.meeting_agendaLabel, .hint = texts.meeting_agendaAddHint});
  tie(title_, schedule_, &ScheduleForm::title);
  tie(agenda, schedule_, &ScheduleForm::agenda);
  tie(passcode_, schedule_, &ScheduleForm::passcode);
  const El passcode = passcode_->root().size(168, -1).align(kStart);
  const El details =
      section(texts.meeting_detailsSection, {captioned(texts.meeting_topicLabel, title_->root()),
                                             captionedOptional(texts.meeting_agendaLabel, agenda->root())});
  std::vector<El> when = {times()};
  if (schedule_->state().form.canRepeat()) when.push_back(make<RecurrenceEditor>(schedule_));
  const El who = section(texts.room_participants,
                         {people(), planOptions(schedule_), captionedOptional(texts.meeting_badgePassword, passcode)});
  const El rights = section(texts.meeting_permissionsSection, {mediaOptions(schedule_)});
  setRoot(column(16, {details, section(texts.meeting_scheduleSection, when), who, rights})
              .css("compact schedule-fields sections"));
  followLayout(root(), [=, this](bool wide) {
    title_->setHint(wide ? texts.meeting_topicHint : texts.meeting_nameConference);
    agenda->setHint(wide ? texts.meeting_agendaAddHint : texts.meeting_agendaHint);
    wide ? agenda->setHeight(96, 0) : agenda->setHeight(-1, 3);
  });
  followMinutes(root(), [this](auto) { schedule_->followClock(); });
  if (!schedule_->state().form.meeting) title_->focus();  // else a slip would overwrite it
}

El ScheduleFields::times() {
  day_ = new FieldButton(texts.meeting_dateLabel, "calendar_month", [this] { return chooseDay(); });
  time_ = new FieldButton(texts.meeting_startTime, "schedule", [this] { return chooseTime(); });
  length_ = new FieldButton(texts.meeting_duration, "keyboard_arrow_down", [this] { return chooseLength(); });
  zone_ = new FieldButton(texts.meeting_timeZone, "keyboard_arrow_down", [this] { return chooseZone(); });
  const El day = day_->root().id("start-day").expand(), time = time_->root().id("start-time");
  const El boxes = row(8), dayPill = row(0), timePill = row(0);
  const El start = wideOrNarrow(boxes, halves(8, dayPill, timePill, 70, false));
  followLayout(start, [=](bool wide) {
    moveTo(wide ? boxes : dayPill, {day});
    moveTo(wide ? boxes : timePill, {time});
  });
  const El length = length_->root().id("length").size(123, -1);
  const El line =
      row(16, {captioned(texts.meeting_startDateTime, start).expand(), captioned(texts.meeting_duration, length)});
  followLayout(line, [line](bool wide) {
    gtk_orientable_set_orientation(line.as<GtkOrientable>(),
                                   wide ? GTK_ORIENTATION_HORIZONTAL : GTK_ORIENTATION_VERTICAL);
  });
  const El all = column(16, {line, captioned(texts.meeting_timeZone, zone_->root().id("zone"))});
  follow(all, schedule_, &ScheduleForm::start, [this](WallTime start) {
    day_->show(formatDate(start, localPattern("yMMMEd", "EEE, MMM dd, y")));
    time_->show(formatDate(start, localPattern("jm")));
  });
  const auto showLength = [this](auto&&...) {
    const auto length = schedule_->state().form.length;
    length_->show(isWideLayout() ? lengthInWords(length) : shortLengthText(length));
  };
  follow(all, schedule_, &ScheduleForm::length, showLength);
  followLayout(all, showLength);
  // The start decides whether the zone shows its offset in summer or in winter.
  follow(
      all, schedule_, [](const ScheduleForm& form) { return timeZoneLabel(form.zone, form.startTime()); },
      [this](const std::string& label) { zone_->show(label); });
  return all;
}

/// For a planned meeting, its participants stand in place of the field that invites people. A series in a wide window
/// still has that field.
El ScheduleFields::people() {
  const ScheduleForm& form = schedule_->state().form;
  if (!form.canRepeat() || (form.meeting && !isWideLayout()))
    return make<ScheduleParticipants>(schedule_, *form.meeting);
  invite_ = new InviteField(schedule_);
  return captioned(texts.meeting_inviteLabel, invite_->root());
}

Task<void> ScheduleFields::chooseDay() {
  const auto day = co_await showDatePicker(day_->root(), schedule_->state().form.startDay());
  if (day) schedule_->edit([&](ScheduleForm& form) { form.setStartDay(*day); });
}

Task<void> ScheduleFields::chooseTime() {
  const WallTime start = schedule_->state().form.start;
  const auto sinceMidnight = floor<std::chrono::minutes>(start - floor<std::chrono::days>(start));
  const auto time = co_await showTimePicker(time_->root(), texts.meeting_startTime, sinceMidnight);
  if (time) schedule_->edit([&](ScheduleForm& form) { form.setStartTime(*time); });
}

Task<void> ScheduleFields::chooseLength() {
  const auto length = co_await showLengthPicker(length_->root(), texts.meeting_duration, schedule_->state().form.length,
                                                longestMeeting(schedule_->plan()));
  if (length) schedule_->edit([&](ScheduleForm& form) { form.setLength(*length, schedule_->plan()); });
}

Task<void> ScheduleFields::chooseZone() {
  const ScheduleForm form = schedule_->state().form;
  const auto zone = co_await showTimeZonePicker(zone_->root(), form.zoneChoices(), form.zone, form.startTime());
  if (zone) schedule_->edit([&](ScheduleForm& form) { form.setZone(*zone); });
}

void ScheduleFields::showFaults() {
  const ScheduleFaults faults = schedule_->state().faults;
  passcode_->setError(faults.passcode);
  title_->setError(faults.title);
  if (!faults.title.empty()) {
    title_->focus();
    spawn(reveal(*title_));
  } else if (!faults.invitees.empty() && invite_) {
    invite_->focus();
  } else if (!faults.passcode.empty()) {
    passcode_->focus();
    spawn(reveal(*passcode_));
  }
}

}  // namespace app
