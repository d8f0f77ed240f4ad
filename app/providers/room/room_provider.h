// The meeting's media session: joining, who is there, what is received, leaving. What the user sends is in
// room_sending.h.
//
//   room_ = roomNotifierProvider();
//   co_await room_->connect({.meetingUuid = id});      how it ended is in the state
//   co_await room_->disconnect();
//
// Camera and microphone are turned on and off with localMediaProvider; the room sends what they give.
#pragma once

#include <map>
#include <set>
#include <string>

#include "core/utils/absence.h"
#include "providers/room/camera_send_report.h"
#include "providers/room/room_sending.h"
#include "services/livekit_service.h"
#include "toolkit/async/backlog.h"
#include "toolkit/async/latest.h"

namespace app {

/// Letting go of the last reference leaves the room.
class RoomNotifier : public StateNotifier<RoomState> {
 public:
  explicit RoomNotifier(std::chrono::milliseconds longestAbsence = std::chrono::seconds(60));
  ~RoomNotifier() override;

  /// Gets the token early, so that joining is quick later. Fails silently.
  void prewarm(RoomTicket ticket);
  /// Ignored while another join is under way.
  Task<void> connect(RoomTicket ticket);
  // These join the last meeting again, after a refusal or a lost connection. Camera and microphone are as the user
  // wants them now.
  Task<void> retryJoinWithTakeover();
  Task<void> retryJoinWithPasscode(std::string passcode);
  Task<void> reconnectToLastMeeting();
  /// Whether it is long since the user was in the meeting or on the way there. Most often the computer slept.
  bool isLongAbsent() const { return absence_.isLong(); }
  /// Takes two seconds at most, also in the middle of a join. The devices are closed at once.
  Task<void> disconnect();

  /// Changes the user's name for everybody, and for the next time that they join.
  Task<Result<>> updateDisplayName(std::string name);

  /// Whose camera is on screen, by the participants' sids. Sound and shared screens always come.
  void updateVideoSubscriptions(std::set<std::string> participantSids);
  /// The people who are seen in a recording, perhaps without being on screen, by identity.
  void updateRecordedVideo(std::set<std::string> identities);

  /// Throws media::DeviceError or media::RoomError. If the user is sharing already, this screen takes the place of the
  /// other. Only one person shares at a time. `insteadOf` is the identity of somebody whose share this one replaces.
  /// The result is null, or else somebody who was faster: then the user shares nothing. The share goes on after a lost
  /// connection, unless somebody else has begun one by then.
  Task<media::ParticipantPtr> startScreenShare(media::Surface surface, std::string insteadOf = "") {
    return sending_.startScreenShare(std::move(surface), std::move(insteadOf));
  }
  /// The desktop asks the user what to share, in a dialog that belongs to the X11 window `parent`.
  Task<media::ParticipantPtr> startPickedScreenShare(unsigned long parent, std::string insteadOf = "") {
    return sending_.startPickedScreenShare(parent, std::move(insteadOf));
  }
  Task<void> stopScreenShare() { return sending_.stopScreenShare(); }
  /// Whether the mini window may open by itself. Not while the user shares a screen, or chooses one: all would see it.
  bool allowsAutoPip() const { return state().isLive() && !sending_.isShowingScreen(); }

  // Small messages between the clients in the meeting, up to media::kLargestPacket bytes, each of one topic. Listeners
  // stay when the meeting is joined again.

  /// To everybody else, or only to these identities. Without a room nothing happens. A `reliable` message arrives; any
  /// other is faster, but may be lost.
  void sendData(const std::string& topic, std::string data, bool reliable, const std::vector<std::string>& to = {});
  /// The sender is state().find(packet.sender).
  Subscription onData(const std::string& topic, std::function<void(const media::DataPacket&)> take);
  /// Calls back for everybody who comes later: they have missed what was sent so far, and can receive from now on.
  Subscription onNewcomer(std::function<void(const media::Participant&)> greet);

 private:
  Task<void> enter(LiveKitTokenResponse token);
  Task<void> comeUpToDate();
  media::Room::Events events();
  Task<Result<bool>> hasEnded();
  Task<void> leaveIfEnded();
  bool stayPresent();
  void everyFiveSeconds();
  void fail(ApiException failure);
  std::shared_ptr<media::Room> letGo();

  void refresh();
  void keepName(std::string name);
  void subscribe();

  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  const std::shared_ptr<LiveKitService> service_ = liveKitServiceProvider();
  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> preferences_ = preMeetingPreferencesProvider();

  Absence absence_;
  std::shared_ptr<RoomTicket> ticket_;  // of the last meeting, whose room has it, too
  bool wasInside_ = false;              // whether the user was in that one
  Latest joins_;                        // answers to an earlier one are ignored
  std::shared_ptr<media::Room> room_;
  Subscription capturing_;
  std::set<std::string> visible_, recorded_;
  RoomSending sending_{state(), [this](bool wanted) { update([&](auto& now) { now.screenWanted = wanted; }); }};
  std::unique_ptr<Backlog> packets_;  // a new one for each join
  std::unique_ptr<CameraSendReport> report_;
  std::map<std::string, ValueNotifier<std::shared_ptr<const media::DataPacket>>> data_;  // by topic
  ValueNotifier<media::ParticipantPtr> newcomer_;
  Timer pulse_;
  bool isReadmitted_ = false;  // with a token that may be out of date
  std::vector<Subscription> subscriptions_;
};
inline Provider<RoomNotifier> roomNotifierProvider;

}  // namespace app
