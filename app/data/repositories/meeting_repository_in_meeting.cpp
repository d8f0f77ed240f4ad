// Coming into a meeting, and what is done in one while it runs.
#include "data/datasources/replies.h"
#include "data/repositories/meeting_repository.h"

namespace app {
namespace {

// Part of a request body that says which guest is asking. Without an id the map is empty, and the
// key is left out rather than sent as null.
ValueMap guest(const std::optional<std::string>& participantId) {
  if (!participantId) return {};
  return {{"guestParticipantId", *participantId}};
}

// Shared by grantCoHost() and permitLocalRecording(). The key is targetCanonicalId here, while the
// calls that revoke send the same id as canonicalId; the two must not be mixed up.
ValueMap grantFor(const MeetingMember& member) {
  return {{"targetCanonicalId", member.canonicalId},
          {"livekitIdentity", member.livekitIdentity},
          {"displayName", member.displayName}};
}

}  // namespace

Task<Result<JoinReadiness>> MeetingRepository::getJoinReadiness(std::string meetingId,
                                                                std::optional<std::string> guestParticipantId) {
  ApiClient::Options options;
  // A GET has no body here, so the guest's id goes into the query instead of through guest().
  if (guestParticipantId) options.query.emplace_back("guestParticipantId", *guestParticipantId);
  const auto reply = co_await client_->get({"/meetings/{}/livekit/join-readiness", meetingId}, options);
  // A reply that doesn't tell the readiness is taken as "NOT_STARTED", so the caller has a state
  // to show in any case.
  const auto readiness = worded(textIn(reply, "readiness", "NOT_STARTED"), {"Failed to get join readiness"});
  // The error has to be wrapped anew because the two results hold different types. Past this line
  // the reply is known to have a value, which the next line relies on.
  if (!readiness) co_return std::unexpected(readiness.error());
  const bool* canStart = reply->get<bool>("canStart");
  // A missing canStart counts as false: nobody is offered to start a meeting unless the service
  // says so.
  co_return JoinReadiness{canStart && *canStart, *readiness};
}

Task<Result<std::string>> MeetingRepository::requestWaitingRoomEntry(std::string meetingId, std::string participantName,
                                                                     std::optional<std::string> guestParticipantId) {
  // Starts with the guest's id, if there is one, and gets the name added; someone without a guest
  // id sends the name alone.
  ValueMap request = guest(guestParticipantId);
  request["participantName"] = participantName;
  const auto reply = co_await client_->post({"/meetings/{}/waiting-room/request", meetingId}, request);
  // A success without a status is taken as "WAITING".
  co_return worded(textIn(reply, "status", "WAITING"), {"Failed to request entry"});
}

Task<void> MeetingRepository::leaveWaitingRoom(std::string meetingId, std::optional<std::string> guestParticipantId) {
  // std::ignore drops the result on purpose, so a failure goes no further. The task still ends
  // only when the call has, so a caller who awaits it waits for the reply.
  std::ignore = co_await client_->post({"/meetings/{}/waiting-room/leave", meetingId}, guest(guestParticipantId));
}

Task<Result<std::vector<LiveParticipant>>> MeetingRepository::getLiveRoster(std::string meetingId) {
  const auto reply = co_await client_->get({"/meetings/{}/livekit/participants", meetingId});
  const int refusal = reply ? 0 : reply.error().status;
  // More statuses count as an empty roster than in getParticipants(): 404 and 409 join 401 and
  // 403. A 500 is still a failure, so the caller can tell "nobody to be seen" from "could not
  // ask".
  if (refusal == 401 || refusal == 403 || refusal == 404 || refusal == 409) co_return std::vector<LiveParticipant>();
  co_return worded(recordsIn<LiveParticipant>(reply, "roster"),
                   {"Failed to fetch the participant list", "fetching the participant list"});
}

Task<Result<std::vector<WaitingParticipant>>> MeetingRepository::getWaitingRoomList(MeetingPass pass) {
  // Goes to client_ itself rather than through act(), which would drop the list in the reply.
  const auto reply =
      co_await client_->get({"/meetings/{}/waiting-room", pass.meetingId}, {.chatToken = pass.chatToken});
  co_return worded(recordsIn<WaitingParticipant>(reply, "waitingParticipants"), {"Failed to load waiting list"});
}

Task<Result<>> MeetingRepository::admitWaitingParticipant(MeetingPass pass, std::string participantKey) {
  // This method and those like it are no coroutines: they return the task of act() and are done.
  // Their parameters are gone before the reply comes, so act() takes token, body and texts by
  // value and keeps them itself.
  return act(&ApiClient::post, {"/meetings/{}/waiting-room/admit", pass.meetingId}, pass.chatToken,
             ValueMap{{"participantKey", participantKey}}, {"Failed to admit participant"});
}

Task<Result<>> MeetingRepository::denyWaitingParticipant(MeetingPass pass, std::string participantKey) {
  return act(&ApiClient::post, {"/meetings/{}/waiting-room/deny", pass.meetingId}, pass.chatToken,
             ValueMap{{"participantKey", participantKey}}, {"Failed to deny participant"});
}

Task<Result<>> MeetingRepository::grantCoHost(std::string meetingId, MeetingMember member) {
  // No MeetingPass is taken, so there is no chat token to send along; the same goes for
  // revokeCoHost().
  return act(&ApiClient::post, {"/meetings/{}/co-hosts", meetingId}, "", grantFor(member), {"Failed to grant co-host"});
}

Task<Result<>> MeetingRepository::revokeCoHost(std::string meetingId, std::string canonicalId) {
  return act(&ApiClient::post, {"/meetings/{}/co-hosts/revoke", meetingId}, "", ValueMap{{"canonicalId", canonicalId}},
             {"Failed to revoke co-host"});
}

Task<Result<>> MeetingRepository::muteParticipant(MeetingPass pass, std::string identity, bool muted,
                                                  std::string kind) {
  // One path serves both directions: `muted` in the body says which, so false with the kind
  // "audio" lifts the mute of the microphone. `kind` is sent as given and not checked here.
  return act(&ApiClient::post, {"/meetings/{}/livekit/participants/{}/mute", pass.meetingId, identity}, pass.chatToken,
             ValueMap{{"muted", muted}, {"kind", kind}}, {"Failed to mute participant", "muting participant"});
}

Task<Result<>> MeetingRepository::muteAllParticipants(MeetingPass pass) {
  // The text comes from the translations, and isTranslated keeps worded() from treating it as an
  // English one.
  return act(&ApiClient::post, {"/meetings/{}/livekit/participants/mute-all", pass.meetingId}, pass.chatToken, {},
             {.failed = texts.room_failedToMuteAll, .unexpected = "muting all participants", .isTranslated = true});
}

Task<Result<>> MeetingRepository::kickParticipant(MeetingPass pass, std::string identity) {
  // remove() has to fit Call like post() and put(), so it takes a body as well; {} leaves that
  // empty, as the path says it all.
  return act(&ApiClient::remove, {"/meetings/{}/livekit/participants/{}", pass.meetingId, identity}, pass.chatToken, {},
             {"Failed to kick participant", "kicking participant"});
}

Task<Result<>> MeetingRepository::renameParticipant(MeetingPass pass, std::string identity, std::string name) {
  // The identity in the path says who is renamed, and the body holds only the new name. The name
  // is not checked here, not even for being empty.
  return act(&ApiClient::post, {"/meetings/{}/livekit/participants/{}/rename", pass.meetingId, identity},
             pass.chatToken, ValueMap{{"name", name}}, {"Failed to rename participant", "renaming participant"});
}

Task<Result<>> MeetingRepository::stopParticipantScreenShare(MeetingPass pass, std::string identity) {
  return act(&ApiClient::post, {"/meetings/{}/livekit/participants/{}/stop-screen-share", pass.meetingId, identity},
             pass.chatToken, {}, {"Failed to stop participant screen share", "stopping screen share"});
}

Task<Result<Recording>> MeetingRepository::startRecording(MeetingPass pass) {
  // Awaited here instead of through act(), because the caller needs the recording that the reply
  // describes.
  const auto reply = co_await client_->post({"/meetings/{}/livekit/recording/start", pass.meetingId}, {},
                                            {.chatToken = pass.chatToken});
  co_return worded(recordIn<Recording>(reply, "recording"), {"Failed to start recording"});
}

Task<Result<>> MeetingRepository::stopRecording(MeetingPass pass) {
  // Names no recording: the meeting in the path is all the service is told.
  return act(&ApiClient::post, {"/meetings/{}/livekit/recording/stop", pass.meetingId}, pass.chatToken, {},
             {"Failed to stop recording"});
}

Task<Result<LocalRecordingState>> MeetingRepository::localRecordingState(MeetingPass pass) {
  const auto reply =
      co_await client_->get({"/meetings/{}/local-recording", pass.meetingId}, {.chatToken = pass.chatToken});
  // The state is the reply's object itself and not a record under a key. andThen() reads it only
  // if objectIn() succeeds, and a failure of either step gets the same words.
  co_return worded(andThen(objectIn(reply), LocalRecordingState::fromJson), {"Failed to load local recording state"});
}

Task<Result<>> MeetingRepository::startLocalRecording(MeetingPass pass, std::string identity, std::string displayName) {
  // The identity goes into the body, under the same key that grantFor() uses. stopLocalRecording()
  // has to be given the same identity to name the same participant.
  return act(&ApiClient::post, {"/meetings/{}/local-recording/start", pass.meetingId}, pass.chatToken,
             ValueMap{{"livekitIdentity", identity}, {"displayName", displayName}},
             {"Failed to start local recording"});
}

Task<Result<>> MeetingRepository::stopLocalRecording(MeetingPass pass, std::string identity) {
  return act(&ApiClient::post, {"/meetings/{}/local-recording/stop", pass.meetingId}, pass.chatToken,
             ValueMap{{"livekitIdentity", identity}}, {"Failed to stop local recording"});
}

Task<Result<>> MeetingRepository::permitLocalRecording(MeetingPass pass, MeetingMember member) {
  // Sends all three names of the member, while taking the permission back needs the canonical id
  // alone.
  return act(&ApiClient::post, {"/meetings/{}/local-recording/permissions", pass.meetingId}, pass.chatToken,
             grantFor(member), {"Failed to permit local recording"});
}

Task<Result<>> MeetingRepository::revokeLocalRecording(MeetingPass pass, std::string canonicalId) {
  return act(&ApiClient::post, {"/meetings/{}/local-recording/permissions/revoke", pass.meetingId}, pass.chatToken,
             ValueMap{{"canonicalId", canonicalId}}, {"Failed to revoke local recording"});
}

Task<Result<>> MeetingRepository::setChatPermission(MeetingPass pass, std::string permission) {
  // The permission goes out as given; nothing here holds it against the four values named in the
  // header.
  return act(&ApiClient::put, {"/meetings/{}/chat/permission", pass.meetingId}, pass.chatToken,
             ValueMap{{"chatPermission", permission}},
             {"Failed to update chat restriction", "updating chat restriction"});
}

Task<Result<>> MeetingRepository::pinChatMessage(MeetingPass pass, std::int64_t messageId, bool pinned) {
  // Pinning and unpinning share one path, and the method makes the difference: post() sets the
  // pin, remove() takes it away. Both branches must have the same type for the conditional to
  // compile, which Call demands anyway.
  return act(pinned ? &ApiClient::post : &ApiClient::remove, {"/meetings/{}/chat/{}/pin", pass.meetingId, messageId},
             pass.chatToken, {}, {"Failed to pin message", "pinning message"});
}

Task<Result<>> MeetingRepository::bookmarkMessage(MeetingPass pass, std::int64_t messageId, bool bookmarked) {
  // Works like pinChatMessage(): true posts the bookmark, false removes it.
  return act(bookmarked ? &ApiClient::post : &ApiClient::remove,
             {"/meetings/{}/chat/{}/bookmark", pass.meetingId, messageId}, pass.chatToken, {},
             {"Failed to bookmark message", "bookmarking message"});
}

}  // namespace app
