// Destinations of the realtime channel that more than one feature uses.
#pragma once

#include <string>

namespace app {

struct WsDestinations {
  /// The meeting as a whole: changes, warnings, its end.
  static std::string meetingEvents(const std::string& id) { return "/topic/meeting/" + id; }
  /// Its people: muted, hands, roles, recording.
  static std::string meetingParticipants(const std::string& id) { return "/topic/meeting/" + id + "/participants"; }
  /// For hosts only: who waits to be let in, and who was called.
  static std::string meetingHosts(const std::string& id) { return "/topic/meeting/" + id + "/hosts"; }
  /// What is said to everybody.
  static std::string meetingChat(const std::string& id) { return "/topic/meeting/" + id + "/chat"; }
  /// What is said between the user and one other.
  static std::string ownChat(const std::string& id) { return "/user/queue/meeting/" + id + "/chat"; }
  /// The answer to somebody who waits to be let in, by chat id.
  static std::string participantQueue(const std::string& chatId) { return "/queue/participant/" + chatId; }
  /// Where the client sends its own messages.
  static std::string sendChat(const std::string& id) { return "/app/meeting/" + id + "/chat"; }
  static std::string handRaise(const std::string& id) { return "/app/meeting/" + id + "/participant/hand-raise"; }
  static std::string userSession(std::int64_t userId) { return user(userId) + "/session"; }
  static std::string userProfile(std::int64_t userId) { return user(userId) + "/profile"; }

 private:
  static std::string user(std::int64_t id) { return "/topic/user/" + std::to_string(id); }
};

}  // namespace app
