/*
 * Keeps one shared video in step with the service. Starting, stopping and reporting a position
 * each send a whole session through publish(), and receive() takes over what the service tells
 * everybody, the user's own start included. A start shows in the state only then, while stop()
 * clears it at once. startingSince_ spans the time between a start and its announcement.
 */
#include "providers/room/shared_media_provider.h"

#include "providers/room/participant_actions.h"

using namespace std::chrono_literals;

namespace app {

std::int64_t nowMs() { return g_get_real_time() / 1000; }

/// The session comes from other people, and its id goes into addresses.
static bool isPlayable(const SharedMediaSession& session) {
  // A YouTube id has to parse to itself, so a link around an id is refused, as is an unknown
  // provider.
  const bool isVideo = session.provider == "youtube"
                           ? SharedMediaSession::parseYoutubeId(session.sourceId) == session.sourceId
                           : session.provider == "file";
  return isVideo && session.isActive();
}

SharedMediaController::SharedMediaController(std::string meetingId)
    : StateNotifier({}), meetingId_(std::move(meetingId)) {
  subscriptions_.push_back(
      events_->on(WsEventType::sharedMedia, [this](const MeetingEvent& event) { receive(event); }));
  const auto syncIdentity = [this](const RoomState& room) {
    const std::string me = room.token ? room.token->chatParticipantId.value_or("") : "";
    // An empty id leaves the former one in place, so a lost token doesn't cost the user the
    // controller's role.
    if (!me.empty()) update([&](auto& now) { now.myChatId = me; });
  };
  subscriptions_.push_back(room_->listen(syncIdentity));
  syncIdentity(room_->state());
}

/// If no answer comes, there is no video any more: its end may have been told while the channel was down.
void SharedMediaController::askForSession() {
  // If the question can't be sent, no timer is started, and the session stays as it is.
  if (!channel_->send("/app/meeting/" + meetingId_ + "/shared-media/sync", ValueMap())) return;
  answer_.start(10s, [this] { update([](auto& now) { now.session.reset(); }); });
}

void SharedMediaController::receive(const MeetingEvent& event) {
  const Value* told = event.data.at("session");
  if (!told || !told->as<ValueMap>()) return;
  auto session = SharedMediaSession::fromJson(*told);
  if (!session) return g_warning("Failed to parse shared-media frame: %s", session.error().message.c_str());
  answer_.stop();
  // start() put the same time into both, so an equal anchor marks the user's own start.
  const bool isOwnStart = startingSince_ == session->anchorTsMs;
  if (isOwnStart) startingSince_.reset();
  update([&](auto& now) {
    now.session = isPlayable(*session) ? std::optional(std::move(*session)) : std::nullopt;
    now.starts += isOwnStart;
  });
}

bool SharedMediaController::publish(const SharedMediaSession& session) {
  const ValueMap frame{{"type", "SHARED_MEDIA"}, {"session", session.toJson()}};
  return channel_->send("/app/meeting/" + meetingId_ + "/shared-media", frame);
}

bool SharedMediaController::start(SharedMediaSession session) {
  startingSince_ = session.anchorTsMs = nowMs();
  session.state = "playing";
  return publish(session);
}

bool SharedMediaController::startYoutube(const std::string& videoId) {
  return start({.provider = "youtube", .sourceId = videoId});
}

bool SharedMediaController::startFile(const std::string& key, const std::string& title) {
  return start({.provider = "file", .sourceId = key, .title = title});
}

void SharedMediaController::publishState(std::chrono::milliseconds position, const std::string& playing, double rate) {
  // Until the announcement comes, the state still holds the video before, and sending its position
  // would put that one back. The wait is limited: 2000 ms after the start nothing is sent, from
  // 5000 ms on it is.
  const bool wouldUndoStart = startingSince_ && nowMs() - *startingSince_ < 5000;
  if (!state().isLocalController() || wouldUndoStart) return;
  SharedMediaSession session = *state().session;
  session.state = playing;
  session.positionMs = position.count();
  session.rate = rate;
  session.anchorTsMs = nowMs();
  publish(session);
}

bool SharedMediaController::stop() {
  // If this can't be sent, the others go on watching, so the state keeps the video.
  if (!publish({})) return false;
  update([](auto& now) { now.session.reset(); });
  return true;
}

bool mayStop(const SharedMediaState& media, const RoomState& room, const std::set<std::string>& coHosts) {
  // False without a session, true for the controller.
  if (!media.session || media.isLocalController()) return media.session.has_value();
  const auto controls = [&](const auto& who) { return chatIdOf(*who) == media.session->controllerChatId; };
  // Anybody else has to be host, and the controller must be gone from the participants.
  return isEffectiveHost(room, coHosts) && std::ranges::none_of(room.participants, controls);
}

}  // namespace app
