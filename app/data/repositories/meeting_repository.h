// Meetings, as the service keeps them, and what is done in one while it runs.
#pragma once

#include "core/network/api_client.h"
#include "data/models/chat_models.h"
#include "data/models/in_meeting_models.h"
#include "data/models/meeting_model.h"
#include "data/models/meeting_requests.h"
#include "data/models/session_models.h"
#include "data/repositories/refusals.h"

namespace app {

/// A failure says what went wrong in a text for people; a reached limit of the plan has the code
/// "plan_limit".
class MeetingRepository : public Lifetime {
 public:
  explicit MeetingRepository(std::shared_ptr<ApiClient> client = apiClientProvider()) : client_(std::move(client)) {}

  /// Counts what was planned, changed, started, ended or deleted here, and who was invited or removed: a new value is
  /// the time to ask for the meetings again.
  ValueNotifier<int> changes;
  /// The meeting that was deleted last: its rows go at once. Told before `changes`.
  ValueNotifier<std::string> deleted;

  /// Those the user hosts or is invited to, the latest first.
  Task<Result<std::vector<MeetingModel>>> getMeetings();
  /// Only a part of it, without passcode and participants, if the user has no right to see all.
  Task<Result<MeetingModel>> getMeetingById(std::string meetingId);
  Task<Result<MeetingModel>> validateJoinToken(std::string meetingId);
  /// The meeting of a link, or of an id, as the user typed it.
  Task<Result<MeetingModel>> validateMeetingLink(std::string link);
  /// Why nobody can join any more: "LINK_EXPIRED", "CANCELLED", "NOT_FOUND". None if one can, or if
  /// it cannot be told.
  Task<std::optional<std::string>> checkJoinability(std::string meetingId);

  Task<Result<MeetingModel>> createMeeting(MeetingCreateRequest request);
  Task<Result<MeetingModel>> updateMeeting(std::string meetingId, MeetingUpdateRequest request);
  Task<Result<>> deleteMeeting(std::string meetingId);
  Task<Result<MeetingModel>> startMeeting(std::string meetingId);
  /// Ends it for everyone.
  Task<Result<MeetingModel>> stopMeeting(std::string meetingId);
  Task<Result<MeetingModel>> startPersonalMeeting();
  Task<Result<MeetingModel>> changePersonalMeetingId(std::string newId);
  Task<Result<MeetingModel>> regenerateDialInPin(std::string meetingId);

  /// Who was invited or has been there; nobody if the user has no right to know.
  Task<Result<std::vector<ParticipantResponse>>> getParticipants(std::string meetingId);
  Task<Result<>> removeParticipant(std::string meetingId, std::int64_t participantId);
  /// The result is what the service says about it.
  Task<Result<std::string>> sendInvitations(std::string meetingId, std::vector<std::string> emails);

  /// The latest sessions of all the user's meetings.
  Task<Result<std::vector<MeetingModel>>> getPreviousSessions(int limit);
  Task<Result<std::vector<MeetingSessionInfo>>> listSessions(std::string meetingId);
  Task<Result<std::vector<ChatMessageModel>>> sessionChat(std::string meetingId, std::int64_t sessionId);
  /// The chat as a text to keep.
  Task<Result<std::string>> exportMeetingChat(std::string meetingId);
  Task<Result<std::string>> exportSessionChat(std::string meetingId, std::int64_t sessionId);
  Task<Result<std::vector<Recording>>> listRecordings(std::string meetingId);
  Task<Result<>> downloadRecording(std::string meetingId, std::int64_t recordingId, std::string file);

  // Coming in.

  Task<Result<JoinReadiness>> getJoinReadiness(std::string meetingId, std::optional<std::string> guestParticipantId);
  /// The status of the request: "WAITING".
  Task<Result<std::string>> requestWaitingRoomEntry(std::string meetingId, std::string participantName,
                                                    std::optional<std::string> guestParticipantId);
  /// Whether it succeeds doesn't matter.
  Task<void> leaveWaitingRoom(std::string meetingId, std::optional<std::string> guestParticipantId);
  /// Who is in it now; nobody if that cannot be seen from outside.
  Task<Result<std::vector<LiveParticipant>>> getLiveRoster(std::string meetingId);

  // In a running meeting.

  Task<Result<std::vector<WaitingParticipant>>> getWaitingRoomList(MeetingPass pass);
  Task<Result<>> admitWaitingParticipant(MeetingPass pass, std::string participantKey);
  Task<Result<>> denyWaitingParticipant(MeetingPass pass, std::string participantKey);

  Task<Result<>> grantCoHost(std::string meetingId, MeetingMember member);
  Task<Result<>> revokeCoHost(std::string meetingId, std::string canonicalId);

  /// `kind`: "audio" or "video".
  Task<Result<>> muteParticipant(MeetingPass pass, std::string identity, bool muted, std::string kind = "audio");
  Task<Result<>> muteAllParticipants(MeetingPass pass);
  Task<Result<>> kickParticipant(MeetingPass pass, std::string identity);
  Task<Result<>> renameParticipant(MeetingPass pass, std::string identity, std::string name);
  Task<Result<>> stopParticipantScreenShare(MeetingPass pass, std::string identity);

  Task<Result<Recording>> startRecording(MeetingPass pass);
  Task<Result<>> stopRecording(MeetingPass pass);
  Task<Result<LocalRecordingState>> localRecordingState(MeetingPass pass);
  Task<Result<>> startLocalRecording(MeetingPass pass, std::string identity, std::string displayName);
  Task<Result<>> stopLocalRecording(MeetingPass pass, std::string identity);
  Task<Result<>> permitLocalRecording(MeetingPass pass, MeetingMember member);
  Task<Result<>> revokeLocalRecording(MeetingPass pass, std::string canonicalId);

  /// "EVERYONE", "GROUP_ONLY", "HOSTS_ONLY" or "NO_ONE".
  Task<Result<>> setChatPermission(MeetingPass pass, std::string permission);
  Task<Result<>> pinChatMessage(MeetingPass pass, std::int64_t messageId, bool pinned);
  Task<Result<>> bookmarkMessage(MeetingPass pass, std::int64_t messageId, bool bookmarked);

 private:
  template <class T>
  Result<T> changed(Result<T> result) {
    if (result) changes.set(changes.state() + 1);
    return result;
  }
  using Call = Task<Result<Value>> (ApiClient::*)(ApiPath, Value, ApiClient::Options);
  /// A call of which only success or failure matters.
  Task<Result<>> act(Call call, ApiPath path, std::string chatToken, Value body, RefusalTexts texts);

  const std::shared_ptr<ApiClient> client_;
};

inline Provider<MeetingRepository> meetingRepositoryProvider{Keep::always};

}  // namespace app
