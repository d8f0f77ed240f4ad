/*
 * Shows how the meeting is being recorded and offers the buttons to start, stop, pause and resume.
 * There are two sources, the meeting's recording and the one on this device, and a change of
 * either leads to refresh(), which derives the whole page from a single RecordingLook. The main
 * button acts on the look kept in offered_, the pause button on the state at the moment of the
 * press.
 */
#include "ui/widgets/room/panels/recording_page.h"

#include "providers/room/room_panels.h"
#include "ui/widgets/room/panels/room_side_panel.h"

using namespace ui;

namespace app {

// The header declares symbol and words before root, so both are already initialised when root's
// row takes them in.
RecordingPage::Button::Button(const char* id, const char* look, Action onClick)
    : root(pressable(row(8, {symbol, words}).align(kCenter, kCenter), "", look, std::move(onClick))) {
  root.id(id).css("button record-button");
}

El RecordingPage::Button::show(const char* icon, const std::string& name) const {
  symbol.icon(icon);
  words.text(name);
  return root.label(name);
}

RecordingPage::RecordingPage(std::string meetingId) : meetingId_(std::move(meetingId)) {
  const El state = roomPanelCard(row(8, {symbol_, status_})).css("record-status");
  setRoot(column(12, {place_, state, toggle_.root, pause_.root, notice_}));
  watch(root(), recording_, [this](const auto&) { refresh(); });
  watch(root(), own_, [this](const auto&) { refresh(); });
}

void RecordingPage::refresh() {
  const RecordingLook look = recordingLook(recording_->state(), own_->state());
  // The timer lets refresh() finish first: with an empty start the dock clears the place in which
  // this page stands.
  if (look.control == RecordControl::hidden)
    goingBack_.start(0ms, [this] { roomPanelsProvider(meetingId_)->openBeside(RoomPanel::settings, ""); });
  if (look.enabled)
    offered_.show(look);
  else
    offered_ = {};  // nobody could press it, so the next press means what is offered then
  const bool onDevice = look.control == RecordControl::local;
  place_.text(onDevice ? texts.room_recordingToDevice : texts.room_recordingToCloud);
  symbol_.icon(look.isPaused ? "pause_circle" : "radio_button_checked").css("on", look.isOn);
  status_.text(look.status);
  const char* start = onDevice ? "save" : "radio_button_checked";
  toggle_.show(look.isOn ? "stop-fill" : start, look.name).css("danger", look.isOn).enabled(look.enabled);
  // A cloud recording has no pause button, and neither has a local one that isn't on.
  pause_
      .show(look.isPaused ? "play_arrow-fill" : "pause-fill",
            look.isPaused ? texts.room_resumeRecording : texts.room_pauseRecording)
      .visible(onDevice && look.isOn);
  notice_.visible(look.isOn);
}

Task<void> RecordingPage::pauseOrResume() {
  // Whatever is not paused at this moment gets a pause request.
  const auto done = co_await (own_->state() == LocalRecordingStatus::paused ? own_->resume() : own_->pause());
  if (!done) showAppToast(root(), recordingErrorText(done.error()));
}

}  // namespace app
