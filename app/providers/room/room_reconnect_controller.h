// Joins a lost meeting again, for as long as that may help.
#pragma once

#include <chrono>

#include "providers/room/room_provider.h"
#include "services/connectivity.h"
#include "services/reachability_service.h"

namespace app {

struct RoomReconnectStatus {
  enum class Phase {
    idle,
    reconnecting,
    waitingForNetwork,  ///< offline, or the service doesn't answer
    exhausted,          ///< the time is over
  };
  Phase phase = Phase::idle;
  std::chrono::seconds remaining{0};
  int attempt = 0;
  bool operator==(const RoomReconnectStatus&) const = default;
};

/// The media client repairs a connection by itself for a while; this is for what it gives up. The
/// meeting's page starts it.
class RoomReconnectController : public StateNotifier<RoomReconnectStatus> {
 public:
  explicit RoomReconnectController(std::chrono::seconds window = std::chrono::seconds(60));

  /// Ignored while it runs, and once its time is over: nobody is put back on air after so long without being asked.
  void start();
  void stop();
  /// For when the user asks for it: begins anew, with all of its time.
  void restart();

 private:
  using Clock = SleeplessClock;
  bool isRunning() const { return deadline_.has_value(); }
  Task<void> run();
  /// Whether to go on.
  Task<bool> attempt();
  Future<void> pause(std::chrono::milliseconds time);
  Future<void> pauseLonger();
  std::chrono::milliseconds shortPause() const;
  void retrySoon();
  void tick();
  void setPhase(RoomReconnectStatus::Phase phase);
  void end(RoomReconnectStatus::Phase phase);

  const std::chrono::seconds window_;
  const std::shared_ptr<ReachabilityService> reachability_ = reachabilityServiceProvider();
  std::shared_ptr<RoomNotifier> room_;  // held while it runs
  std::optional<Clock::time_point> deadline_;
  Clock::time_point lastAttempt_;
  std::chrono::duration<double> backoff_{};
  int duplicates_ = 0;
  Connectivity network_ = connectivityProvider()->state();
  bool isWorthAnother_ = false;  // the network came back during an attempt, which may fail because it began before that
  Timer pause_, ticker_;
  std::optional<Completer<void>> pausing_;
  std::vector<Subscription> subscriptions_;
};
inline Provider<RoomReconnectController> roomReconnectControllerProvider{
    [] { return std::make_shared<RoomReconnectController>(); }, Keep::always};

}  // namespace app
