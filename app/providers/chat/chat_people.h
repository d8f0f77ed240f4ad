// Whom the user can write to in a meeting, and where the host lets them write.
//
//   watch(root(), chatPeopleProvider(meetingId), [this](const ChatPeople& now) { ... });
#pragma once

#include "providers/chat/chat_provider.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/hands_and_co_hosts.h"

namespace app {

struct ChatPerson {
  std::string chatId, name;
  bool isModerator = false;  ///< host or co-host, and there at the moment
  bool operator==(const ChatPerson&) const = default;
};

struct ChatPeople {
  std::vector<ChatPerson> all;  ///< the latest private conversation first; also people who have left
  bool isModerator = false;     ///< the user is one, and may write to everybody, pin, and change the permission
  std::string permission = "EVERYONE";

  const ChatPerson* find(const std::string& chatId) const;
  /// Whether the user may write to a person or, with an empty id, to everyone.
  bool mayWriteTo(const std::string& chatId) const;
  /// Whether new private chats are allowed, even if there is nobody to write to.
  bool offersNewChat() const;
  /// Whom a new conversation can be begun with.
  std::vector<ChatPerson> offered() const;
  /// The text that tells the user why they may not write.
  std::string blockedNote() const;
  bool operator==(const ChatPeople&) const = default;
};

std::vector<ChatPerson> chatPeople(const ChatState& chat, const RoomState& room, const std::set<std::string>& coHosts);

class ChatPeopleNotifier : public StateNotifier<ChatPeople> {
 public:
  explicit ChatPeopleNotifier(std::string meetingId);

  /// Sets what everybody but the hosts may do. Fails with a text for people.
  Task<Result<>> setPermission(std::string permission);

 private:
  void refresh();

  const std::string meetingId_;
  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  const std::shared_ptr<MeetingRepository> meetings_;
  std::vector<Subscription> subscriptions_;
};
inline Provider<ChatPeopleNotifier, std::string> chatPeopleProvider;

}  // namespace app
