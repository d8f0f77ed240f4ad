/*
 * Turns what hosts do and ask into messages over the meeting page, and carries out their mutes on
 * this device. Requests arrive as state that is shown once and then cleared, while mutes arrive as
 * events of the meeting. Messages about one device share a key, kMicrophone or kCamera, by which
 * they are hidden once that device is wanted on.
 */
#include "ui/pages/room/host_requests.h"

#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/room_action_toast.h"

using namespace ui;

namespace app {

constexpr const char *kMicrophone = "microphone", *kCamera = "camera";  // what a message is about

/// Mutes even a microphone that is just being turned on.
static void muteMyself() { localMediaProvider()->turnOffByOthers(Device::Kind::microphone); }

HostRequests::HostRequests(El page, const std::string& meetingId) : events_(meetingEventsProvider(meetingId)) {
  setRoot(page);
  watch(root(), requests_, [this](const std::optional<ParticipantRequest>& request) {
    if (request) ask(*request);
  });
  watch(root(), room_, [this](const RoomState& room) {
    if (room.self()) identity_ = room.self()->identity;
  });
  // The user may also turn a device on with another button than the message's.
  watch(root(), room_, &RoomState::microphoneWanted, [](bool on) {
    // Only turning on hides the message, because what it offers is to turn the device on.
    if (on) hideRoomActionToast(kMicrophone);
  });
  watch(root(), room_, &RoomState::cameraWanted, [](bool on) {
    if (on) hideRoomActionToast(kCamera);
  });
  muted_ = events_->on(WsEventType::participantMuted, [this](const MeetingEvent& event) {
    // The event also reports mutes of other people, which must not touch this microphone.
    if (!isAboutMe(event)) return;
    muteMyself();  // the media server can't tell somebody who has lost the connection to it
    // Without the right to publish sound the label is empty, as the button would offer what the
    // user may not do.
    const bool mayUnmute = room_->state().mayPublish(media::Source::microphone);
    showRoomActionToast(root(), {.message = texts.room_mutedByHostToast,
                                 .primaryLabel = mayUnmute ? texts.room_toastUnmute : "",
                                 .onPrimary = [this] { return turnOnMicrophone(*this); },
                                 .untilSeen = true,
                                 .about = kMicrophone});
  });
  // Needs no check of whom it is about, as it names nobody. The toast is a plain one with no
  // button to unmute.
  allMuted_ = events_->on(WsEventType::muteAllRequested, [this](const MeetingEvent&) {
    muteMyself();
    showAppToast(root(), texts.room_hostMutedAll);
  });
}

bool HostRequests::isAboutMe(const MeetingEvent& event) const { return identity_ == event.identity; }

void HostRequests::ask(const ParticipantRequest& request) {
  const bool isVideo = request.kind == ParticipantRequest::Kind::startVideo;
  const std::string& name = request.requester;
  // There are four texts: for each device one with the requester's name and one for an empty name.
  const std::string message =
      isVideo        ? name.empty() ? texts.room_startVideoRequestedNoName : texts.room_startVideoRequested(name)
             : name.empty() ? texts.room_unmuteRequestedNoName
                     : texts.room_unmuteRequested(name);
  showRoomActionToast(root(),
                      {.message = message,
                       .primaryLabel = isVideo ? texts.room_tileStartVideo : texts.room_unmute,
                       .onPrimary = [this, isVideo] { return isVideo ? turnOnCamera(*this) : turnOnMicrophone(*this); },
                       .secondaryLabel = texts.room_toastLater,
                       .onSecondary = [] {},
                       .about = isVideo ? kCamera : kMicrophone});
  // Cleared once shown, so that the same request can arrive as something new later. The watch then
  // gets an empty value, which it skips.
  requests_->clear();
}

}  // namespace app
