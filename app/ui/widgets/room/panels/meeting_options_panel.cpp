/*
 * Shows the meeting's switches to the host and sends each change to the service. Every switch is a
 * Line that points to one flag of the meeting; refresh() draws them all from the meeting details
 * and from changes still on their way. A press runs change(), which shows the wanted value at
 * once, awaits the answer and then falls back to what the details say.
 */
#include "ui/widgets/room/panels/meeting_options_panel.h"

#include "core/utils/text.h"
#include "providers/server_config_provider.h"

using namespace ui;

namespace app {

MeetingOptionsPanel::MeetingOptionsPanel(const RoomPanelPlace& place)
    : details_(meetingDetailsNotifierProvider(place.meetingId)) {
  const El waitingRoom =
      line(&MeetingModel::waitingRoomEnabled, texts.room_enableWaitingRoom, texts.room_enableWaitingRoomDesc);
  const El dialIn = line(&MeetingModel::dialInEnabled, texts.meeting_dialInEnabled, texts.room_allowDialInDesc);
  const El allowed = column(
      4, {line(&MeetingModel::participantAudioOn, texts.room_allowUnmute, texts.room_allowUnmuteDesc),
          line(&MeetingModel::participantVideoOn, texts.room_allowStartVideo, texts.room_allowStartVideoDesc),
          line(&MeetingModel::participantScreenShareOn, texts.room_allowScreenShare, texts.room_allowScreenShareDesc)});
  options_ =
      column(8, {column(0, {waitingRoom, dialIn}).css("option-group"),
                 roomPanelSectionLabel(texts.room_allowParticipantsTo), roomPanelCard(allowed).css("option-card")});
  loading_ = spinner().align(kCenter, kCenter);
  const El body = scroll(column(0, {loading_.expand(true, true), options_.css("panel-body")}));
  panel_ = new RoomSidePanel({.title = texts.room_meetingOption, .onClose = place.close, .body = body});
  setRoot(panel_->root().id("meeting-options"));

  watch(root(), hasWaitingRoom_, [waitingRoom](bool has) { waitingRoom.visible(has); });
  // Needs both the plan and at least one dial-in number, so it is asked again when either changes.
  const auto showDialIn = [this, dialIn](auto&&...) {
    dialIn.visible(hasDialIn_->state() && !serverConfigProvider()->state().dialInNumbers.empty());
  };
  watch(root(), hasDialIn_, showDialIn);
  watch(root(), serverConfigProvider(), showDialIn);
  watch(root(), details_, [this](const MeetingDetailsState&) { refresh(); });
}

El MeetingOptionsPanel::line(Option option, const char* title, const char* description) {
  // The press handler below keeps this reference, so a Line must not move once it is in lines_.
  Line& line = lines_.emplace_back(option);
  line.tick = row(0, {icon("check", 12)}).css("option-tick"), line.ring = spinner(16);
  const El words = column(2, {paragraph(title, "option-title"), paragraph(description, "caption")}).expand();
  // Tick and ring share a column 16 wide, so the words don't shift when one replaces the other.
  const El content = row(10, {column(0, {line.tick, line.ring}).size(16, -1).align(kStart, kStart), words});
  line.root = pressable(content, title, "option-line", [this, &line] { spawn(change(line)); })
                  .role(ATK_ROLE_CHECK_BOX)
                  .description(description);
  return line.root;
}

bool MeetingOptionsPanel::isOn(const Line& line) const {
  // The argument of value_or is evaluated even if wanted is set, so the meeting must be there in
  // either case.
  return line.wanted.value_or((*details_->state().meeting).*line.option);
}

void MeetingOptionsPanel::refresh() {
  const auto& meeting = details_->state().meeting;
  loading_.visible(!meeting);
  options_.visible(meeting.has_value());
  if (!meeting) return;
  panel_->setTitle(trimmed(meeting->title).empty() ? texts.room_meetingOption : meeting->title);
  for (const Line& line : lines_) {
    setChecked(line.root, isOn(line));
    line.tick.visible(!line.wanted);
    line.ring.visible(line.wanted.has_value());
  }
}

Task<void> MeetingOptionsPanel::change(Line& line) {
  if (!details_->state().meeting) co_return;
  const bool on = !isOn(line);
  // With the option off, a first press wants on and a second, before the answer, wants off. The
  // first answer is then no longer the latest and leaves wanted alone; the second clears it.
  const auto isLatest = line.change.next();
  line.wanted = on;
  refresh();
  const auto changed = co_await details_->changeOption(line.option, on);
  if (isLatest()) line.wanted.reset();
  // After a failure this shows the value from the details again, unless a later change is still
  // waiting.
  refresh();
  if (!changed) showAppToast(root(), texts.room_updateSettingsFailed);
}

}  // namespace app
