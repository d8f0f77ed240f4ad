// The meeting itself: joins when it opens, and leaves when it closes.
#pragma once

#include "providers/app_router.h"
#include "providers/local_recording_provider.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/local_recording_room_provider.h"
#include "providers/room/participants_provider.h"
#include "services/realtime/websocket_notifier.h"
#include "ui/widgets/room/meeting_controls_bar.h"
#include "ui/widgets/room/room_body.h"
#include "ui/widgets/room/room_header.h"

namespace app {

class MeetingRoomPage : public ui::Component {
 public:
  /// Whoever opens the page may pass on what was typed before: {"passcode": ..., "name": ...}.
  MeetingRoomPage(std::string meetingId, const PageExtra& extra);
  ~MeetingRoomPage() override;

 private:
  // What happens in the room.
  void follow(const RoomState& room);
  void onConnected(const RoomState& room);
  void onFailure(const ApiException& failure);
  bool isRecorded() const;
  void tellAboutRecordings();
  RecordingSceneInput recordingSceneInput() const;
  Task<void> learnWhoRecords();

  // What is asked of the user.
  Task<void> askForPasscode();
  Task<void> askToTakeOver(ApiException refusal);
  Task<bool> wantsToLeave(bool offersToEnd);

  Task<void> rejoin();
  void comeBack();
  Task<void> leave();
  Task<bool> mayLeave(std::string next);
  /// Leaves for good, and goes there or to where the user came from. The page is gone afterwards.
  void goAway(const std::string& next = "", const std::string& reason = "");

  void refresh();
  void refreshHeader();
  void tick();
  std::string elapsed() const;

  const std::string id_;
  const RoomTicket ticket_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<RoomReconnectController> reconnect_ = roomReconnectControllerProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(id_);
  const std::shared_ptr<LocalRecordingRoomNotifier> recorders_ = localRecordingRoomProvider();
  const std::shared_ptr<RoomViewPrefsNotifier> prefs_ = roomViewPrefsProvider();
  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  const std::shared_ptr<AppRouter> router_ = appRouterProvider();
  const std::shared_ptr<ValueNotifier<bool>> speakerView_ = std::make_shared<ValueNotifier<bool>>();

  RoomState former_;
  std::optional<Time> connectedAt_;
  bool recordingTold_ = false;
  bool asking_ = false, leaving_ = false;
  std::optional<int> secondsLeft_;
  std::string endReason_;

  RoomHeader* header_ = new RoomHeader;
  RoomBody* body_;
  EndingCountdownBanner* ending_ = new EndingCountdownBanner;
  MeetingControlsBar* controls_;
  ui::El offline_ = offlineBanner();
  guint awake_ = 0;
  Timer clock_;
  Subscription exit_, events_, filming_;
};

}  // namespace app
