#include "ui/widgets/meetings/schedule/schedule_options.h"

#include "providers/meetings/meeting_rights.h"
#include "providers/server_config_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"

using namespace ui;

namespace app {

namespace {

El optionRow(const std::string& caption, El control) {
  const El inWide = row(0), inNarrow = row(0);
  const El both = wideOrNarrow(labelled(caption, inWide), atEnd(caption, inNarrow));
  followLayout(both, [=](bool wide) { moveTo(wide ? inWide : inNarrow, {control}); });
  return both;
}

El switchOf(const std::string& caption, const SchedulePtr& schedule, bool ScheduleForm::* part) {
  auto* toggle =
      new AppSwitch(caption, false, [=](bool on) { schedule->edit([&](ScheduleForm& form) { form.*part = on; }); });
  follow(toggle->root(), schedule, part, [toggle](bool on) { toggle->setValue(on); });
  return toggle->root();
}
El switchRow(const char* id, const std::string& caption, const SchedulePtr& schedule, bool ScheduleForm::* part) {
  return optionRow(caption, switchOf(caption, schedule, part).id(id));
}

template <class T>
El radios(const std::string& caption, const std::vector<typename SettingsRadioGroup<T>::Option>& options,
          const SchedulePtr& schedule, T ScheduleForm::* part) {
  auto* group = new SettingsRadioGroup<T>(caption, options, schedule->state().form.*part, [=](const T& value) {
    schedule->edit([&](ScheduleForm& form) { form.*part = value; });
  });
  follow(group->root(), schedule, part, [group](const T& value) { group->setValue(value); });
  return group->root();
}

El onOffRow(const std::string& caption, const SchedulePtr& schedule, bool ScheduleForm::* part,
            const std::string& addition = "") {
  const El words = radios<bool>(caption, {{true, texts.meeting_on}, {false, texts.meeting_off}}, schedule, part);
  const std::string whole = addition.empty() ? caption : caption + (" " + addition);
  return wideOrNarrow(labelled(caption, words, addition), atEnd(whole, switchOf(whole, schedule, part)));
}

}  // namespace

El planOptions(const SchedulePtr& schedule) {
  const El waitingRoom = switchRow("waiting-room", texts.meeting_waitingRoom, schedule, &ScheduleForm::waitingRoom);
  const El dialIn = switchRow("dial-in", texts.meeting_dialInEnabled, schedule, &ScheduleForm::dialIn);
  const El record = switchRow("auto-record", texts.settings_autoRecord, schedule, &ScheduleForm::autoRecord);
  const El where = optionRow(
      texts.settings_recordingLocation,
      radios<std::string>(texts.settings_recordingLocation,
                          {{"CLOUD", texts.settings_recordingCloud}, {"LOCAL", texts.settings_recordingLocal}},
                          schedule, &ScheduleForm::recordingLocation));
  const El all = column(16, {waitingRoom, dialIn, record, where,
                             switchRow("ring", texts.ringMeetingRingAtStart, schedule, &ScheduleForm::ringAtStart)});

  const auto mayWait = waitingRoomUiEnabledProvider(), mayDialIn = planAllowsDialInProvider();
  const auto showOffered = [=](const auto&) {
    const auto& planned = schedule->state().form.meeting;
    const auto* meeting = planned ? &*planned : nullptr;
    waitingRoom.visible(isOffered(&MeetingModel::waitingRoomEnabled, mayWait->state(), meeting));
    dialIn.visible(isOffered(&MeetingModel::dialInEnabled, mayDialIn->state(), meeting));
  };
  watch(all, mayWait, showOffered);
  watch(all, mayDialIn, showOffered);
  watch(all, serverConfigProvider(), showOffered);
  follow(all, schedule, &ScheduleForm::meeting, showOffered);

  const auto cloud = canRecordProvider(), local = planAllowsLocalRecordingProvider();
  const auto showRecording = [=](bool) {
    record.visible(cloud->state() || local->state());
    where.visible(cloud->state() && local->state());
  };
  watch(all, cloud, showRecording);
  watch(all, local, showRecording);
  return all;
}

El mediaOptions(const SchedulePtr& schedule) {
  auto* chat = new SettingsRadioGroup<bool>(
      texts.pmi_participantChat, {{true, texts.meeting_on}, {false, texts.meeting_off}}, true,
      [=](bool on) { schedule->edit([&](ScheduleForm& form) { form.chatPermission = on ? "EVERYONE" : "NO_ONE"; }); });
  follow(chat->root(), schedule, &ScheduleForm::chatPermission,
         [chat](const std::string& permission) { chat->setValue(permission != "NO_ONE"); });
  const El chatRow = labelled(texts.pmi_participantChat, chat->root().id("participant-chat"));
  followLayout(chatRow, [chatRow](bool wide) { chatRow.visible(wide); });
  return column(
      16, {onOffRow(texts.meeting_participantAudio, schedule, &ScheduleForm::participantAudioOn),
           onOffRow(texts.meeting_video, schedule, &ScheduleForm::hostVideoOn, texts.meeting_hostParen),
           onOffRow(texts.meeting_participantScreenShare, schedule, &ScheduleForm::participantScreenShareOn), chatRow});
}

}  // namespace app
