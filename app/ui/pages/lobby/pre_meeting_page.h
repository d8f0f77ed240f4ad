// The lobby: a look at oneself before the others see it.
#pragma once

#include "core/router/navigation.h"
#include "data/models/meeting_model.h"
#include "providers/room/room_provider.h"
#include "toolkit/widgets/ui.h"
#include "ui/pages/lobby/camera_preview.h"

namespace app {

class MeetingRepository;

class PreMeetingPage : public ui::Component {
 public:
  /// Opens after `patience` if the service doesn't answer.
  PreMeetingPage(std::string meetingId, bool starting, PageExtra typed,
                 std::chrono::milliseconds patience = std::chrono::seconds(10));

 private:
  Task<void> prepare(std::chrono::milliseconds patience);
  Task<void> leaveOtherRoom();
  void showRefusal(const std::string& reason);
  void showLobby();
  void showForm(bool isWide);
  ui::El wideForm(ui::El enter, ui::El cancel);
  ui::El narrowForm(ui::El enter, ui::El cancel);
  void prewarm();

  bool isStarted() const { return meeting_ && meeting_->meetingStatus == MeetingStatus::started; }
  bool mayUse(bool MeetingModel::* policy) const { return isHost_ || !meeting_ || (*meeting_).*policy; }

  Task<void> toggleMicrophone();
  Task<void> toggleCamera();
  Task<void> useMatchedAudioPair();
  void openDeviceSettings();
  Task<void> join();
  void refresh();

  const std::string id_;
  const bool starting_;
  ValueMap typed_;
  std::optional<MeetingModel> meeting_;  // once the service has sent it
  bool isHost_ = false;
  bool cameraFailed_ = false;  // when the user last turned it on

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> wishes_ = preMeetingPreferencesProvider();
  const std::shared_ptr<DeviceLists> devices_ = deviceListsProvider();
  const std::shared_ptr<MeetingRepository> meetings_;
  Subscription capturing_;

  CameraPreview* preview_ = nullptr;
  ui::El notice_;
  ui::El splitNotice_, usePair_;  // only in the wide form
};

}  // namespace app
