// The schedule form while it is open, and sending it. A form makes a notifier of its own:
//
//   std::shared_ptr<ScheduleNotifier> schedule_ = std::make_shared<ScheduleNotifier>(meeting);
//   schedule_->edit([&](ScheduleForm& form) { form.setStartDay(day); });
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/preferences/user_settings_provider.h"
#include "providers/scheduling/schedule_form.h"

namespace app {

struct ScheduleState {
  ScheduleForm form;
  ScheduleFaults faults;  ///< as of the last attempt to send it
  bool saving = false;    ///< something is being sent: the form can't be sent again or closed

  bool operator==(const ScheduleState&) const = default;
};

struct ScheduleOutcome {
  bool isDone = false;     ///< the form can close
  std::string message;     ///< what to tell the user, if anything
  std::string invitation;  ///< for the clipboard, if the user wants it there
};

class ScheduleNotifier : public StateNotifier<ScheduleState> {
 public:
  /// For a new meeting, or to change a planned one.
  explicit ScheduleNotifier(std::optional<MeetingModel> meeting = {});

  template <class Change>
  void edit(Change change) {
    update([&](ScheduleState& now) {
      const ScheduleForm before = now.form;
      change(now.form);
      chosen_.note(before, now.form);
    });
  }
  /// For somebody who comes back to the form after hours: moves a new meeting that would be over by now to the next
  /// full hour, unless the user has chosen its time.
  void followClock();
  bool isDirty() const { return state().form.isDirty(opened_); }
  /// The plan, for what the form offers; without limits as long as it isn't known.
  PlanLimits plan() const { return plan_->state().value.value_or(PlanLimits()); }

  // They finish also when the form is gone. What is wrong with the entries is in the state.
  Task<ScheduleOutcome> submit();
  /// Invites more people to the planned meeting at once.
  Task<ScheduleOutcome> invite(std::vector<Invitee> people);
  /// Takes somebody off the planned meeting at once.
  Task<ScheduleOutcome> remove(ParticipantResponse participant);

 private:
  using Operation = Task<ScheduleOutcome>;
  Operation whileSaving(Operation operation);
  Operation create(ScheduleForm form);
  /// Attempts that got no answer may have planned the meeting all the same: that one is deleted, or there would be two.
  /// What the user has planned elsewhere meanwhile stays.
  Task<Result<>> takeBackUnanswered();
  Operation save();
  Operation inviteNow(std::vector<std::string> emails);
  Operation removeNow(ParticipantResponse participant);
  /// The result is what to tell the user about it.
  Task<std::string> sendInvitations(std::string meetingId, std::vector<std::string> emails);

  bool isInvited(const Invitee& person) const;  ///< as far as is known
  void takePreferences();
  void takeDetails(const MeetingDetailsState& details);

  const std::shared_ptr<MeetingRepository> meetings_;
  const std::shared_ptr<UserSettingsNotifier> settings_ = userSettingsProvider();
  const std::shared_ptr<PlanLimitsNotifier> plan_ = planLimitsProvider();
  Subscription settingsCome_, planComes_;
  bool hasPreferences_ = false;
  ScheduleChoices chosen_;
  ScheduleForm opened_;  // as it was before anybody changed anything, and with what has been saved since
  struct Attempt {
    MeetingCreateRequest request;
    TimeZone::Time from, until{};
    bool mayHavePlanned(const MeetingModel& meeting) const;
  };
  std::vector<Attempt> unanswered_;

  // Of a planned meeting.
  std::shared_ptr<MeetingDetailsNotifier> details_;
  Subscription detailsCome_;
  std::optional<std::vector<ParticipantResponse>> invited_;  // when the form was opened, without the host
};

/// Whether it is the host, who can't be taken off the meeting.
bool isHost(const ParticipantResponse& participant, const MeetingModel& meeting);
/// The name, address or user name by which the form shows somebody.
std::string shownName(const ParticipantResponse& participant);

}  // namespace app
