// What lets a participant into the media session of a meeting.
#pragma once

#include "core/network/api_client.h"
#include "data/models/livekit_models.h"

namespace app {

enum class PasscodeCheck { ok, incorrect, lockedOut };

class LiveKitRepository : public Lifetime {
 public:
  explicit LiveKitRepository(std::shared_ptr<ApiClient> client = apiClientProvider()) : client_(std::move(client)) {}

  /// The code of a refusal tells what to do about it:
  ///   passcode_required, passcode_locked_out, waiting_room_required, authentication_required
  ///   already_joined       fields: deviceLabel ("unknown" if it is), joinedAt (maybe empty)
  ///   not_in_schedule      fields: maybe nextOccurrence
  ///   meeting_not_started, meeting_link_expired, meeting_ended_by_host, removed_from_meeting_by_host
  ///   plan_limit           see PlanLimitRefusal::from()
  /// With any other code, the message is fit to be shown.
  Task<Result<LiveKitTokenResponse>> generateToken(std::string meetingId, LiveKitTokenRequest request,
                                                   std::string chatToken = "");

  /// `ok` also if it cannot be checked: a wrong passcode is refused again by generateToken().
  Task<PasscodeCheck> verifyPasscode(std::string meetingId, std::string passcode);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<LiveKitRepository> liveKitRepositoryProvider{Keep::always};

}  // namespace app
