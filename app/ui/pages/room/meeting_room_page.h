// The meeting itself: what is seen of it, and one line for each thing that goes on in it.
//
// What has no place of its own on the screen is a component on the page's root: it lives as long as the page,
// and may show toasts and dialogs on it. docs/meeting-room.md tells how to add something.
#pragma once

#include "providers/room/meeting_clock.h"
#include "providers/whiteboard/whiteboard_provider.h"
#include "ui/pages/room/meeting_entry.h"
#include "ui/pages/room/meeting_recordings.h"
#include "ui/widgets/room/controls/meeting_controls_bar.h"
#include "ui/widgets/room/room_body.h"
#include "ui/widgets/room/room_header.h"
#include "ui/widgets/room/stay_awake.h"

namespace app {

class MeetingRoomPage : public ui::Component {
 public:
  /// Whoever opens the page may pass on what was typed before: {"passcode": ..., "name": ...}.
  MeetingRoomPage(std::string meetingId, const PageExtra& extra);
  ~MeetingRoomPage() override;

 private:
  void showHeader();
  void showBody();
  void showForm();

  const std::string id_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<RoomReconnectController> reconnect_ = roomReconnectControllerProvider();
  const std::shared_ptr<RoomViewPrefsNotifier> prefs_ = roomViewPrefsProvider();
  const std::shared_ptr<MeetingClock> clock_ = meetingClockProvider(id_);
  const std::shared_ptr<MeetingRecordingNotifier> recording_ = meetingRecordingProvider(id_);
  const std::shared_ptr<SharedMediaController> sharedMedia_ = sharedMediaNotifierProvider(id_);
  const std::shared_ptr<WhiteboardController> whiteboard_ = whiteboardNotifierProvider(id_);
  const std::shared_ptr<DesktopPip> pip_ = desktopPipProvider();
  const std::shared_ptr<FullscreenMode> fullscreen_ = fullscreenModeProvider();
  const std::shared_ptr<ValueNotifier<bool>> speakerView_ = std::make_shared<ValueNotifier<bool>>();

  RoomHeader* header_;
  RoomBody* body_;
  EndingCountdownBanner* ending_ = new EndingCountdownBanner;
  MeetingControlsBar* controls_;
  ui::El panels_, upload_;
  const ui::El miniTop_ = ui::column(0);
  ui::El miniControls_;
  // Shown where there is no header.
  const ui::El miniRecording_ = recordingBadge(), stageRecording_ = recordingBadge();
  const ui::El stageReconnecting_ = reconnectingBadge();
  MeetingExit* exit_;
  MeetingEntry* entry_;
  ui::WidgetMark formerFocus_;  // before the whole screen
  const StayAwake awake_{texts.room_untitledMeeting};
};

}  // namespace app
