// The realtime channel: what the meeting service tells without being asked, and what participants
// tell each other.
//
//   subscription_ = webSocketNotifierProvider()->subscribe(
//       WsDestinations::meetingParticipants(id), [this](const StompFrame& frame) { ... });
#pragma once

#include <map>

#include "core/network/session.h"
#include "services/realtime/stomp_connection.h"

namespace app {

struct WebSocketState {
  enum class Phase { disconnected, connecting, connected, error };
  Phase phase = Phase::disconnected;
  std::string message;       ///< of an error
  bool isAuthError = false;  ///< the server doesn't believe who we say we are

  bool isConnected() const { return phase == Phase::connected; }
  bool operator==(const WebSocketState&) const = default;
};

/// Keeps one connection for as long as somebody is there: after every loss it tries again, in
/// growing intervals. Each time the state becomes connected, features may have missed something.
class WebSocketNotifier : public StateNotifier<WebSocketState> {
 public:
  explicit WebSocketNotifier(std::string url = EnvConfig::current().wsBaseUrl,
                             std::shared_ptr<Session> session = sessionProvider(),
                             std::chrono::milliseconds patience = std::chrono::seconds(30));
  ~WebSocketNotifier() override;

  /// What a meeting's media token says of us. Guests are known by it; of a signed-in user only the
  /// chat token counts, which belongs to the meeting.
  struct Identity {
    std::string chatToken, guestName, meetingId, participantId;
  };
  /// Does nothing if the channel is open or opening, unless the chat token is a new one.
  void connect(Identity who = {});
  /// A guest's new name counts from the next time that the channel has to open.
  void rename(std::string guestName) { who_.guestName = std::move(guestName); }
  /// When somebody signs out, or a guest leaves. A user who leaves a meeting stays connected.
  void disconnect();

  /// Lasts as long as the result, over every loss and change of the connection. The service ends the connection with
  /// each refusal, so a refused destination isn't asked for again until we are signed in as somebody else or have
  /// another chat token.
  Subscription subscribe(std::string destination, std::function<void(const StompFrame&)> receive);
  /// False if the channel is closed at the moment: nothing is then sent, now or later.
  bool send(const std::string& destination, const Value& body);

 private:
  struct Listener {
    std::string destination;
    std::function<void(const StompFrame&)> receive;
    bool isRefused = false;
  };

  Task<void> keepConnected(int run, std::chrono::milliseconds pause);
  Task<ApiException> holdConnection(int run);
  void ask(const std::string& id);
  void deliver(const StompFrame& frame);
  void hangUp();

  const std::string url_;
  const std::shared_ptr<Session> session_;
  const std::chrono::milliseconds patience_;
  Identity who_;
  int sessionNumber_ = 0;
  int run_ = 0;  // which call of connect() the present connection belongs to
  std::shared_ptr<StompConnection> connection_;
  std::map<std::string, Listener> listeners_;  // by subscription id
  int lastListener_ = 0;
};

inline Provider<WebSocketNotifier> webSocketNotifierProvider{Keep::always};

}  // namespace app
