// Only gets the token that lets the user into a meeting, if possible before it is needed. RoomNotifier joins with it.
#pragma once

#include <optional>
#include <string>

#include "core/network/session.h"
#include "core/utils/sleepless_clock.h"
#include "data/models/livekit_models.h"
#include "services/storage_service.h"

namespace app {

class LiveKitRepository;

/// Who joins which meeting, and how.
struct RoomTicket {
  std::string meetingUuid;
  std::optional<std::string> passcode, participantName;
  bool isGuest = false;
  bool takeover = false;  ///< take the place of the same account on another device
  bool operator==(const RoomTicket&) const = default;
};

/// Media servers take names of up to 256 bytes: 85 letters in Thai.
std::string sendableName(const std::string& name);

class LiveKitService : public Lifetime {
 public:
  LiveKitService();

  /// Asks for the token early, and finds the way to the media server. Whether this has worked only shows on joining.
  void prewarm(RoomTicket ticket);
  /// A token that was asked for early serves one join, with the same ticket, within two minutes, and only the user who
  /// asked for it.
  Task<Result<LiveKitTokenResponse>> fetchToken(RoomTicket ticket);
  /// For somebody who has lost the connection: whether they may come back, and as whom. When a media server was away,
  /// everybody asks at the same time. So an answer that is no older than `age` serves again.
  Task<Result<LiveKitTokenResponse>> askToReturn(RoomTicket ticket, std::chrono::seconds age);
  void forgetReturn() { returning_.reset(); }
  void clearPrewarm() { early_.reset(); }
  /// Whether this token was asked for early, however long ago. The meeting was running then.
  bool wasPrewarmed(const RoomTicket& ticket) const { return early_ && early_->ticket == ticket; }

 private:
  using Answer = Result<LiveKitTokenResponse>;
  using Clock = SleeplessClock;
  struct Early {
    RoomTicket ticket;
    int session;  ///< the session that asked for it
    Clock::time_point askedAt;
    Future<Answer> answer;
  };
  /// Whether this token was asked for already, no longer than `age` ago.
  bool serves(const std::optional<Early>& asked, const RoomTicket& ticket, std::chrono::seconds age) const;
  Task<Answer> ask(RoomTicket ticket);
  Task<Answer> askEarly(RoomTicket ticket);

  const std::shared_ptr<LiveKitRepository> repository_;
  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  const std::shared_ptr<Session> session_ = sessionProvider();
  std::optional<Early> early_, returning_;
};
inline Provider<LiveKitService> liveKitServiceProvider{Keep::always};

}  // namespace app
