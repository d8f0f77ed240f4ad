#include "ui/pages/room/meeting_notices.h"

#include <cmath>

#include "providers/room/room_leave.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/room/screen_share/screen_sharing.h"

using namespace ui;

namespace app {

constexpr const char* kRights = "rights";  // what a message is about

static std::optional<MeetingEndReason> reasonNamed(const std::string& name) {
  if (name == "DURATION_EXPIRED") return MeetingEndReason::durationExpired;
  if (name == "HOST_ALONE") return MeetingEndReason::hostAlone;
  if (name == "MAX_RUNTIME") return MeetingEndReason::maxRuntime;
  return std::nullopt;
}

MeetingNotices::MeetingNotices(El page, const std::string& meetingId)
    : events_(meetingEventsProvider(meetingId)),
      details_(meetingDetailsNotifierProvider(meetingId)),
      sync_(meetingId, [this](const MeetingSync::IsLatest&) { return details_->load(); }) {
  setRoot(page);
  expiring_ = events_->on(WsEventType::meetingExpiring, [this](const MeetingEvent& event) { warnOfEnd(event); });
  updated_ = events_->on(WsEventType::meetingUpdated, [this](const MeetingEvent& event) { obey(event); });
  ended_ = events_->on(WsEventType::meetingEnded, [](const MeetingEvent& event) {
    meetingEndReasonProvider()->set(reasonNamed(event.text("reason")));
  });
  watch(root(), details_, [this](const MeetingDetailsState& details) {
    endWhatIsForbidden(details);
    tellWhatIsForbidden();
  });
  watch(root(), roomNotifierProvider(), [this](const RoomState&) { tellWhatIsForbidden(); });
}

/// The media server can't take a right from somebody who is cut off, and lets them back in with their former rights.
void MeetingNotices::endWhatIsForbidden(const MeetingDetailsState& details) {
  if (!details.meeting) return;
  const auto room = roomNotifierProvider();
  const auto coHosts = coHostProvider();
  // Only when it changes: a host may let somebody speak all the same.
  const bool endsAudio = std::exchange(audioOn_, details.meeting->participantAudioOn) && !audioOn_;
  const bool endsVideo = std::exchange(videoOn_, details.meeting->participantVideoOn) && !videoOn_;
  if (!room->state().self() || isEffectiveHost(room->state(), coHosts->state())) return;
  if (endsAudio) localMediaProvider()->turnOffByOthers(Device::Kind::microphone);
  if (endsVideo) localMediaProvider()->turnOffByOthers(Device::Kind::camera);
  if (room->state().screenWanted && !mayShareScreen(room->state(), coHosts->state(), details))
    spawn(room->stopScreenShare());
}

/// Somebody who talks and looks elsewhere wouldn't notice that nobody hears them any more.
void MeetingNotices::tellWhatIsForbidden() {
  const RoomState& room = roomNotifierProvider()->state();
  if (room.phase != RoomState::Phase::connected || !room.self() || !details_->state().meeting) return;
  // The right itself doesn't tell: it is also taken for a moment to stop a single share.
  const bool mayShare =
      details_->state().meeting->participantScreenShareOn || isEffectiveHost(room, coHostProvider()->state());
  const std::array now{room.mayPublish(media::Source::microphone), room.mayPublish(media::Source::camera), mayShare};
  const char* const words[] = {texts.room_audioDisabledByHost, texts.room_videoDisabledByHost,
                               texts.room_shareDisabledByHost};
  std::string lost;
  for (size_t i = 0; i < now.size(); ++i) {
    had_[i] |= now[i];
    if (had_[i] && !now[i]) lost += (lost.empty() ? "" : " ") + std::string(words[i]);
  }
  const std::string before = std::exchange(lost_, lost);
  if (lost.size() > before.size()) showRoomActionToast(root(), {.message = lost, .untilSeen = true, .about = kRights});
  if (lost.size() < before.size()) hideRoomActionToast(kRights);  // it would be wrong by now
}

/// The last minute has a banner of its own.
void MeetingNotices::warnOfEnd(const MeetingEvent& event) {
  const int minutes = int(std::lround(event.number("minutesRemaining").value_or(0)));
  const double seconds = event.number("secondsRemaining").value_or(60 * minutes);
  if (minutes > 0 && seconds > 60) showAppToast(root(), texts.room_meetingEndingSoon(minutes));
}

void MeetingNotices::obey(const MeetingEvent& event) {
  const auto allowed = [&](const char* what) {
    const bool* now = event.data.get<bool>(what);
    return now ? std::optional(*now) : std::nullopt;
  };
  details_->applyMediaPolicy(allowed("participantAudioOn"), allowed("participantVideoOn"),
                             allowed("participantScreenShareOn"));
  sync_.reload();
}

}  // namespace app
