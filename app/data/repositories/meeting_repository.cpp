/*
 * Sends the requests about planning, listing, starting, ending and exporting meetings, and turns
 * the replies into models. A method typically awaits one call of client_, reads the part it needs
 * from the reply and lets worded() put a failure into words. Results that alter what a list of
 * meetings shows also pass through changed(), which raises `changes` on success only. The methods
 * are coroutines or hand on the task of one, so they take their parameters by value: a reference
 * could be dead by the time the reply comes.
 */
#include "data/repositories/meeting_repository.h"

#include <algorithm>
#include <ctime>
#include <filesystem>

#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "data/datasources/replies.h"

namespace app {
namespace {

// Failures of the call and of reading the record both come out worded, so callers need no check
// between the two.
Result<MeetingModel> meetingIn(const Result<Value>& reply, const RefusalTexts& texts) {
  return worded(recordIn<MeetingModel>(reply, "meeting"), texts);
}

/// The service takes the times of a plan without fractions and zone, in UTC.
Value withWholeSeconds(Value plan) {
  // The plan must be an object, and a time that is present must be a string, since std::get throws
  // on anything else. A missing time is skipped, so an update may leave it out.
  auto& fields = std::get<ValueMap>(plan);
  for (const char* key : {"scheduledStartTime", "scheduledEndTime"}) {
    const auto found = fields.find(key);
    if (found == fields.end()) continue;
    auto& time = std::get<std::string>(found->second);
    // Cuts at the dot, which drops the zone behind it as well: "2025-03-01T09:30:00.000Z" has its
    // dot at 19 and becomes "2025-03-01T09:30:00". Without a dot, find() gives npos and min()
    // keeps the whole length.
    time.resize(std::min(time.size(), time.find('.')));
  }
  return plan;
}

/// What the export of a chat shows: times by the clock of this device, and no comings and goings.
ApiClient::Options exportOptions() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  // tm_gmtoff is in seconds east of UTC: 19800 gives 330 minutes for UTC+5:30, and -18000 gives
  // -300. It is the offset in force now, summer time included.
  return {.query = {{"tzOffsetMinutes", std::to_string(local.tm_gmtoff / 60)}, {"includeEvents", "false"}}};
}

}  // namespace

Task<Result<>> MeetingRepository::act(Call call, ApiPath path, std::string chatToken, Value body, RefusalTexts words) {
  // std::shared_ptr has no ->* operator, so the client is dereferenced before the member pointer
  // is applied. The methods passed as `call` must all have the signature of Call.
  const auto reply = co_await ((*client_).*call)(std::move(path), std::move(body), {.chatToken = std::move(chatToken)});
  co_return worded(done(reply), words);
}

Task<Result<std::vector<MeetingModel>>> MeetingRepository::getMeetings() {
  // Both requests are handed to start() before either reply is awaited, so the second need not
  // wait for the first.
  const std::vector calls = {start(client_->get("/meetings/host/my-meetings")),
                             start(client_->get("/meetings/participant/my-meetings"))};
  // Keyed by id, so a meeting found in both lists is kept once. The participant list is read last,
  // and its entry replaces that of the host list.
  std::map<std::string, MeetingModel> byId;
  for (const auto& call : calls) {
    auto some =
        worded(recordsIn<MeetingModel>(co_await call, "meetings"), {"Failed to fetch meetings", "fetching meetings"});
    // One failed list fails the whole, so a caller never takes half of the meetings for all of
    // them.
    if (!some) co_return some;
    for (auto& meeting : *some) byId[meeting.meetingUuid] = std::move(meeting);
  }
  std::vector<MeetingModel> meetings;
  for (auto& [id, meeting] : byId) meetings.push_back(std::move(meeting));
  // The map left them in the order of their ids. The sort is not stable, so meetings with equal
  // start times may come in any order.
  std::ranges::sort(meetings, std::greater(), &MeetingModel::scheduledStartTime);
  co_return meetings;
}

Task<Result<MeetingModel>> MeetingRepository::getMeetingById(std::string meetingId) {
  auto reply = co_await client_->get({"/meetings/{}", meetingId});
  const int refusal = reply ? 0 : reply.error().status;
  // Only a lack of rights leads to the public view; a 404 or a 500 is reported as it is. The
  // second reply replaces the first, so a failure then tells of the public request.
  if (refusal == 401 || refusal == 403) reply = co_await client_->get({"/meetings/public/{}", meetingId});
  co_return meetingIn(reply, {"Failed to fetch meeting details", "fetching meeting"});
}

Task<Result<MeetingModel>> MeetingRepository::validateJoinToken(std::string meetingId) {
  co_return meetingIn(co_await client_->get({"/meetings/public/{}", meetingId}),
                      {"Invalid or expired meeting link", "validating meeting link"});
}

Task<Result<MeetingModel>> MeetingRepository::validateMeetingLink(std::string link) {
  // Stays as the id if the text turns out not to be a full link, so a typed "abc" is looked up as
  // "abc".
  std::string id = trimmed(link);
  const auto uri = Uri::parse(id);
  // Scheme and host are both asked for, so that a plain id that happens to parse as a path is not
  // cut up. The test for segments keeps back() from reading an empty list.
  if (uri && !uri->scheme.empty() && !uri->host.empty() && !uri->segments.empty()) {
    // The path /join/abc gives "abc"; a path without "join", such as /room/xyz, gives its last
    // part, "xyz".
    id = uri->segmentAfter("join").value_or(uri->segments.back());
  }
  // Not a coroutine: the text is dealt with at once, and the caller awaits the task of
  // validateJoinToken(), which owns the id.
  return validateJoinToken(std::move(id));
}

Task<std::optional<std::string>> MeetingRepository::checkJoinability(std::string meetingId) {
  const auto reply = co_await client_->get({"/meetings/public/{}/joinability", meetingId});
  if (!reply) co_return std::nullopt;
  const bool* canJoin = reply->get<bool>("canJoin");
  const auto* reason = reply->get<std::string>("reason");
  // A reason counts unless canJoin is true; a missing canJoin is treated like false. A refusal
  // without a reason gives none, as there is nothing to tell.
  co_return reason && !(canJoin && *canJoin) ? std::optional(*reason) : std::nullopt;
}

Task<Result<MeetingModel>> MeetingRepository::createMeeting(MeetingCreateRequest request) {
  const auto reply = co_await client_->post("/meetings", withWholeSeconds(request.toJson()));
  // isTranslated says that the failure text is in the user's language already, so worded() uses it
  // without passing it through inEnglish().
  co_return changed(
      meetingIn(reply, {.failed = texts.meeting_createFailed, .unexpected = "creating meeting", .isTranslated = true}));
}

Task<Result<MeetingModel>> MeetingRepository::updateMeeting(std::string meetingId, MeetingUpdateRequest request) {
  const auto reply = co_await client_->put({"/meetings/{}", meetingId}, withWholeSeconds(request.toJson()));
  co_return changed(
      meetingIn(reply, {.failed = texts.meeting_updateFailed, .unexpected = "updating meeting", .isTranslated = true}));
}

Task<Result<>> MeetingRepository::deleteMeeting(std::string meetingId) {
  const auto reply = co_await client_->remove({"/meetings/{}", meetingId});
  const auto gone = removed(reply);
  // Has to stay ahead of changed() below, or listeners would hear of the change before they know
  // which meeting is gone. A failed deletion sets neither.
  if (gone) deleted.set(meetingId);
  co_return changed(worded(gone, {"Failed to delete meeting", "deleting meeting"}));
}

Task<Result<MeetingModel>> MeetingRepository::startMeeting(std::string meetingId) {
  const auto reply = co_await client_->post({"/meetings/{}/start", meetingId});
  co_return changed(meetingIn(reply, {"Failed to start meeting", "starting meeting"}));
}

Task<Result<MeetingModel>> MeetingRepository::stopMeeting(std::string meetingId) {
  const auto reply = co_await client_->post({"/meetings/{}/end", meetingId});
  co_return changed(meetingIn(reply, {"Failed to stop meeting", "stopping meeting"}));
}

Task<Result<MeetingModel>> MeetingRepository::startPersonalMeeting() {
  co_return meetingIn(co_await client_->post("/meetings/personal/start"),
                      {"Failed to start personal room", "starting personal room"});
}

Task<Result<MeetingModel>> MeetingRepository::changePersonalMeetingId(std::string newId) {
  co_return meetingIn(co_await client_->put("/meetings/personal/meeting-id", ValueMap{{"meetingId", newId}}),
                      {"Failed to change the personal meeting ID", "changing the meeting ID"});
}

Task<Result<MeetingModel>> MeetingRepository::regenerateDialInPin(std::string meetingId) {
  co_return meetingIn(co_await client_->post({"/meetings/{}/dial-in-pin/regenerate", meetingId}),
                      {"Failed to regenerate the dial-in PIN", "regenerating the dial-in PIN"});
}

Task<Result<std::vector<ParticipantResponse>>> MeetingRepository::getParticipants(std::string meetingId) {
  const auto reply = co_await client_->get({"/meetings/{}/participants", meetingId});
  const int refusal = reply ? 0 : reply.error().status;
  // Having no right to see the list is no failure here but an empty success; other refusals still
  // reach the caller.
  if (refusal == 401 || refusal == 403) co_return std::vector<ParticipantResponse>();
  co_return worded(recordsIn<ParticipantResponse>(reply, "participants"),
                   {"Failed to fetch participants", "fetching participants"});
}

Task<Result<>> MeetingRepository::removeParticipant(std::string meetingId, std::int64_t participantId) {
  const auto reply = co_await client_->remove({"/meetings/{}/participants/{}", meetingId, participantId});
  co_return changed(worded(removed(reply), {"Failed to remove participant", "removing participant"}));
}

Task<Result<std::string>> MeetingRepository::sendInvitations(std::string meetingId, std::vector<std::string> emails) {
  // The range constructor turns each address into a value of the list. An empty `emails` is sent
  // as an empty list, as nothing here checks it.
  const ValueMap invitation{{"emails", ValueList(emails.begin(), emails.end())}, {"sendImmediately", true}};
  const auto reply = co_await client_->post({"/meetings/{}/invitations/send", meetingId}, invitation);
  // "Invitations sent" stands in if the reply has no message of its own. changed() hands the text
  // on untouched.
  co_return changed(
      worded(textIn(reply, "message", "Invitations sent"), {"Failed to send invitations", "sending invitations"}));
}

Task<Result<std::vector<MeetingModel>>> MeetingRepository::getPreviousSessions(int limit) {
  // Not const, so that it can be moved into the lambda below instead of being copied with all its
  // sessions. It is empty after that and must not be read again.
  auto reply = co_await client_->get("/meetings/previous-sessions", {.query = {{"limit", std::to_string(limit)}}});
  // There may be a thousand sessions.
  auto sessions =
      co_await inBackground([reply = std::move(reply)] { return recordsIn<MeetingModel>(reply, "meetings"); });
  co_return worded(std::move(sessions), {"Failed to load previous meetings", "loading previous meetings"});
}

Task<Result<std::vector<MeetingSessionInfo>>> MeetingRepository::listSessions(std::string meetingId) {
  const auto reply = co_await client_->get({"/meetings/{}/sessions", meetingId});
  // With no text for `unexpected`, worded() leaves an unreadable reply the message it came with.
  // The same holds for the calls below that give one text only.
  co_return worded(recordsIn<MeetingSessionInfo>(reply, "sessions"), {"Failed to load sessions"});
}

Task<Result<std::vector<ChatMessageModel>>> MeetingRepository::sessionChat(std::string meetingId,
                                                                           std::int64_t sessionId) {
  const auto reply = co_await client_->get({"/meetings/{}/sessions/{}/chat", meetingId, sessionId});
  co_return worded(recordsIn<ChatMessageModel>(reply, "messages"), {"Failed to load session chat"});
}

Task<Result<std::string>> MeetingRepository::exportMeetingChat(std::string meetingId) {
  // The options are made anew for each export, so the offset follows a device that has changed its
  // zone.
  const auto reply = co_await client_->get({"/meetings/{}/chat/export", meetingId}, exportOptions());
  co_return worded(textIn(reply, "transcript"), {"Failed to export chat"});
}

Task<Result<std::string>> MeetingRepository::exportSessionChat(std::string meetingId, std::int64_t sessionId) {
  const auto reply =
      co_await client_->get({"/meetings/{}/sessions/{}/chat/export", meetingId, sessionId}, exportOptions());
  co_return worded(textIn(reply, "transcript"), {"Failed to export session chat"});
}

Task<Result<std::vector<Recording>>> MeetingRepository::listRecordings(std::string meetingId) {
  const auto reply = co_await client_->get({"/meetings/{}/livekit/recording", meetingId});
  co_return worded(recordsIn<Recording>(reply, "recordings"), {"Failed to load recordings"});
}

Task<Result<>> MeetingRepository::downloadRecording(std::string meetingId, std::int64_t recordingId, std::string file) {
  const RefusalTexts words{"Failed to download recording"};
  const auto saved =
      co_await client_->downloadTo(file, {"/meetings/{}/livekit/recording/{}/download", meetingId, recordingId});
  std::error_code error;
  // An empty file counts as a failed download even though the call succeeded. The overload with an
  // error code doesn't throw; if the size can't be read it gives the largest value, not 0, and the
  // download stands.
  if (saved && std::filesystem::file_size(file, error) == 0) {
    // Removed so that no empty recording is left for the user to find. Whether that works doesn't
    // alter the result, so the error is not looked at.
    std::filesystem::remove(file, error);
    co_return std::unexpected(ApiException{.message = words.failed});
  }
  co_return worded(saved, words);
}

}  // namespace app
