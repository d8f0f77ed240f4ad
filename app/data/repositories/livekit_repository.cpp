/*
 * Fetches the token that opens a meeting's media session, and turns each refusal into a code the
 * caller can act on. generateToken() hands a failure to tokenRefusal(), which first lets worded()
 * set the message and then lets codeFor() pick the code from the status, the message and the
 * fields. The order counts, because codeFor() compares the very message that worded() leaves
 * behind. verifyPasscode() takes a shorter way and judges by the status alone.
 */
#include "data/repositories/livekit_repository.h"

#include "core/utils/text.h"
#include "data/datasources/replies.h"
#include "data/repositories/refusals.h"

namespace app {
namespace {

constexpr RefusalTexts kTokenTexts{.failed = "Failed to generate LiveKit access token",
                                   .unexpected = "generating LiveKit token",
                                   .invalid = "Invalid token request.",
                                   .forbidden = "Access denied.",
                                   .conflict = "Meeting is not ready to start.",
                                   .rejected = "Failed to generate LiveKit access token"};

/// The service tells most refusals apart only by their texts.
std::string codeFor(const ApiException& refusal) {
  const std::string& says = refusal.message;
  // Only the reply is lowered, so the words looked for must be given in lower case.
  const auto speaksOf = [lower = lowerCase(says)](const char* words) { return lower.contains(words); };
  // These two texts are codes themselves and count under any status, so they are tested before the
  // switch.
  if (says == "meeting_ended_by_host" || says == "removed_from_meeting_by_host") return says;
  const bool* waitingRoom = refusal.fields.get<bool>("waitingRoom");
  switch (refusal.status) {
    case 403:
      // The waiting room is tested before the passcode, so a refusal that shows both becomes
      // waiting_room_required.
      if ((waitingRoom && *waitingRoom) || says.contains("waiting_room_required")) return "waiting_room_required";
      if (speaksOf("meeting password")) return "passcode_required";
      return says == "authentication_required" ? says : refusal.code;
    case 409:
      if (says.starts_with("Meeting is not currently active") || says.contains("has not been created yet")) {
        return "meeting_not_started";
      }
      return says == "already_joined" || says == "not_in_schedule" || says == "meeting_link_expired" ? says
                                                                                                     : refusal.code;
    case 429:
      // "Too many password attempts" gives passcode_locked_out; a 429 that doesn't mention a
      // password keeps its code.
      return speaksOf("password") ? "passcode_locked_out" : refusal.code;
    default:
      // The "plan_limit" that worded() sets for a 402 passes through here unchanged.
      return refusal.code;
  }
}

ApiException tokenRefusal(ApiException refusal) {
  refusal = worded(std::move(refusal), kTokenTexts);
  refusal.code = codeFor(refusal);
  if (refusal.code == "already_joined") {
    const auto* device = refusal.fields.get<std::string>("deviceLabel");
    const auto* since = refusal.fields.get<std::string>("joinedAt");
    // Both pointers lead into refusal.fields, so the new map copies the strings before the
    // assignment replaces what they point to. Afterwards both keys are there, and other fields are
    // gone.
    refusal.fields = ValueMap{{"deviceLabel", device ? *device : "unknown"}, {"joinedAt", since ? *since : ""}};
  }
  return refusal;
}

}  // namespace

Task<Result<LiveKitTokenResponse>> LiveKitRepository::generateToken(std::string meetingId, LiveKitTokenRequest request,
                                                                    std::string chatToken) {
  // Replaces whatever label the caller has set.
  request.deviceLabel = "linux";
  const auto reply = co_await client_->post({"/meetings/{}/livekit/token", meetingId}, request.toJson(),
                                            {.chatToken = std::move(chatToken)});
  auto token = recordIn<LiveKitTokenResponse>(reply, "token");
  if (!token) co_return std::unexpected(tokenRefusal(std::move(token.error())));
  co_return token;
}

Task<PasscodeCheck> LiveKitRepository::verifyPasscode(std::string meetingId, std::string passcode) {
  const auto reply = co_await client_->post({"/meetings/{}/livekit/verify-passcode", meetingId},
                                            ValueMap{{"meetingPassword", passcode}});
  const int refusal = reply ? 0 : reply.error().status;
  // Anything but 429 and 403 counts as ok: a 500 gives the same result as a success.
  co_return refusal == 429 ? PasscodeCheck::lockedOut : refusal == 403 ? PasscodeCheck::incorrect : PasscodeCheck::ok;
}

}  // namespace app
