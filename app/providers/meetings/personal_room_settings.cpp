/*
 * Holds the draft of the room's form and sends it in up to three requests: the id, the chat
 * permission, then everything else. save() checks the fields and guards against a second run,
 * while send() does the work. stored_ follows each of the first two steps as it succeeds, so a new
 * attempt after a failure skips what is done. Failures come back as a text, or as an error at the
 * id's field.
 */
#include "providers/meetings/personal_room_settings.h"

#include <algorithm>

#include "core/utils/digits.h"
#include "core/utils/json.h"
#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "l10n/texts.h"
#include "services/api_error_text.h"
#include "toolkit/async/keep_running.h"

namespace app {

namespace {

constexpr std::size_t kIdDigits = 16, kLeastPasscode = 4;

/// People type and paste it in groups.
std::string withoutSpaces(const std::string& typed) {
  // "1234 5678 9012 3456" becomes the 16 digits that isRoomId() expects.
  std::string text = plainDigits(typed);
  std::erase_if(text, [](unsigned char letter) { return g_ascii_isspace(letter); });
  return text;
}

bool isRoomId(const std::string& id) {
  // The length is compared first, so an empty id never reaches id[0].
  return id.size() == kIdDigits && id[0] != '0' &&
         std::ranges::all_of(id, [](char letter) { return letter >= '0' && letter <= '9'; });
}

/// Everything that shows the id follows, also after a restart, whether or not the profile can be fetched.
void giveToUser(const std::string& id) {
  const auto auth = authNotifierProvider();
  // Without a signed-in user there is no profile to change.
  if (!auth->state().user()) return;
  UserModel user = *auth->state().user();
  user.personalMeetingId = id;
  sessionProvider()->setUser(toJsonText(user.toJson()));
  auth->set({AuthState::Authenticated{user}});
}

}  // namespace

// opened_ copies the state that is set here, and isDirty() compares with that copy.
PersonalRoomSettings::PersonalRoomSettings(const MeetingModel& room)
    : StateNotifier({.room = room, .id = room.meetingUuid, .passcode = room.meetingPassword.value_or("")}),
      meetings_(meetingRepositoryProvider()),
      stored_(room) {}

bool PersonalRoomSettings::check() {
  edit([](PersonalRoomDraft& now) { now.idError = now.passcodeError = ""; });  // so that the same ones are shown anew
  edit([](PersonalRoomDraft& now) {
    // Counts characters and not bytes: "äöü" takes six bytes but has three characters, which is
    // too short.
    const auto length = g_utf8_strlen(trimmed(now.passcode).c_str(), -1);
    // The length matters only while the room asks for a passcode; otherwise even an empty one
    // passes.
    const bool isShort = now.room.isPasswordProtected && std::size_t(length) < kLeastPasscode;
    now.idError = isRoomId(withoutSpaces(now.id)) ? "" : texts.pmi_meetingIdInvalid;
    now.passcodeError = isShort ? texts.meeting_passwordMinChars : "";
  });
  return state().idError.empty() && state().passcodeError.empty();
}

bool PersonalRoomSettings::isDirty() const {
  const PersonalRoomDraft& now = state();
  // Compares values, so a change that was undone by hand doesn't count. The error texts are left
  // out, as they are nothing that the user could lose.
  return !now.saving && (now.room != opened_.room || now.id != opened_.id || now.passcode != opened_.passcode);
}

Task<std::optional<std::string>> PersonalRoomSettings::save() {
  if (state().saving || !check()) co_return "";
  // Keeps this object alive through the waits below, even if the form has dropped it by then.
  const auto self = shared_from_this();
  const KeepRunning untilDone;
  edit([](auto& now) { now.saving = true; });
  auto outcome = co_await send();
  edit([](auto& now) { now.saving = false; });
  co_return outcome;
}

Task<std::optional<std::string>> PersonalRoomSettings::send() {
  // A copy, because the state can change during the waits, and all requests have to describe the
  // same draft.
  const PersonalRoomDraft draft = state();
  const MeetingModel& room = draft.room;
  // Compared without spaces: the stored id typed in groups is no change, and nothing is sent for
  // it.
  if (const std::string id = withoutSpaces(draft.id); id != stored_.meetingUuid) {
    const auto changed = co_await meetings_->changePersonalMeetingId(id);
    if (!changed) {
      edit([&](auto& now) { now.idError = apiErrorText(changed.error()); });
      co_return "";
    }
    // The later requests address the room by this id, and a second attempt sees that it is already
    // changed.
    stored_.meetingUuid = changed->meetingUuid;
    giveToUser(changed->meetingUuid);
    // The result doesn't matter here, since giveToUser() has already put the new id into the
    // session.
    std::ignore = co_await authNotifierProvider()->refreshUserProfile();
  }
  // First, because whoever shows the room asks for it as soon as the rest has changed.
  if ((room.chatPermission == "NO_ONE") != (stored_.chatPermission == "NO_ONE")) {
    const auto allowed = co_await meetings_->setChatPermission({stored_.meetingUuid, ""}, room.chatPermission);
    if (!allowed) co_return apiErrorText(allowed.error());
    stored_.chatPermission = room.chatPermission;
  }
  MeetingUpdateRequest request{.title = trimmed(room.title),
                               .isPasswordProtected = room.isPasswordProtected,
                               .waitingRoomEnabled = room.waitingRoomEnabled,
                               .dialInEnabled = room.dialInEnabled,
                               .hostVideoOn = room.hostVideoOn,
                               .participantVideoOn = room.participantVideoOn,
                               .participantScreenShareOn = room.participantScreenShareOn,
                               .joinBeforeHost = room.joinBeforeHost,
                               .muteOnEntry = room.muteOnEntry,
                               .allowParticipantRename = room.allowParticipantRename,
                               .autoRecord = room.autoRecord,
                               .recordingLocation = room.recordingLocation};
  // The passcode is sent only for a protected room; otherwise the request doesn't mention it.
  if (room.isPasswordProtected) request.meetingPassword = plainDigits(trimmed(draft.passcode));
  const auto updated = co_await meetings_->updateMeeting(stored_.meetingUuid, request);
  if (!updated) co_return apiErrorText(updated.error());
  co_return std::nullopt;
}

}  // namespace app
