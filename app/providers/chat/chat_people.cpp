/*
 * Works out whom the user can write to in a meeting and what the permission allows. The notifier
 * listens to the chat, the meeting details, the room and the co-hosts, and a change in one of them
 * rebuilds the whole state in refresh(). That also hands the chat a rule made from the new state,
 * by which it refuses messages.
 */
#include "providers/chat/chat_people.h"

#include <algorithm>

#include "data/repositories/meeting_repository.h"
#include "l10n/texts.h"
#include "providers/chat/chat_files.h"
#include "providers/room/participant_actions.h"
#include "toolkit/name.h"

namespace app {

const ChatPerson* ChatPeople::find(const std::string& chatId) const {
  const auto found = std::ranges::find(all, chatId, &ChatPerson::chatId);
  return found == all.end() ? nullptr : &*found;
}

bool ChatPeople::mayWriteTo(const std::string& chatId) const {
  if (isModerator) return true;
  if (permission == "GROUP_ONLY") return chatId.empty();
  // Somebody who isn't in the list, or isn't a moderator at the moment, can't be written to. This
  // includes a host who has left, as chatPeople() marks only those in the room.
  if (permission == "HOSTS_ONLY") return find(chatId) && find(chatId)->isModerator;
  return permission != "NO_ONE";
}

bool ChatPeople::offersNewChat() const { return isModerator || permission == "EVERYONE" || permission == "HOSTS_ONLY"; }

std::vector<ChatPerson> ChatPeople::offered() const {
  std::vector<ChatPerson> people;
  if (offersNewChat())
    std::ranges::copy_if(all, std::back_inserter(people), [&](const auto& one) { return mayWriteTo(one.chatId); });
  return people;
}

// Each permission for which mayWriteTo() can return false needs a text here, as the chat takes an
// empty note as leave to send.
std::string ChatPeople::blockedNote() const {
  if (permission == "HOSTS_ONLY") return texts.chat_blockedHostsOnly;
  if (permission == "GROUP_ONLY") return texts.chat_blockedGroupOnly;
  return permission == "NO_ONE" ? std::string(texts.chat_blockedNoOne) : "";
}

std::vector<ChatPerson> chatPeople(const ChatState& chat, const RoomState& room, const std::set<std::string>& coHosts) {
  std::vector<ChatPerson> people;
  for (const std::string& peer : chat.directPeers()) people.push_back({.chatId = peer, .name = chat.peerName(peer)});
  for (const media::ParticipantPtr& there : room.participants) {
    const std::string chatId = toldChatIdOf(*there).value_or("");
    if (chatId.empty() || chatId == chat.myChatId) continue;
    auto known = std::ranges::find(people, chatId, &ChatPerson::chatId);
    // The insertion may move the list's memory, so the iterator is taken from its result. The
    // general name stays only if the participant's own is empty.
    if (known == people.end()) known = people.insert(people.end(), {.chatId = chatId, .name = texts.room_participant});
    if (const std::string name = plainName(there->name); !name.empty()) known->name = name;
    known->isModerator = isModerator(*there, coHosts);
  }
  return people;
}

ChatPeopleNotifier::ChatPeopleNotifier(std::string meetingId)
    : StateNotifier({}),
      meetingId_(std::move(meetingId)),
      chat_(chatNotifierProvider(meetingId_)),
      details_(meetingDetailsNotifierProvider(meetingId_)),
      meetings_(meetingRepositoryProvider()) {
  const auto changed = [this](auto&&) { refresh(); };
  subscriptions_.push_back(chat_->listen(changed));
  subscriptions_.push_back(details_->listen(changed));
  subscriptions_.push_back(room_->listen(changed));
  subscriptions_.push_back(coHosts_->listen(changed));
  refresh();
}

void ChatPeopleNotifier::refresh() {
  const auto& meeting = details_->state().meeting;
  const bool isIn = room_->state().token.has_value();  // whoever is disconnected stays what they were
  set({.all = chatPeople(chat_->state(), room_->state(), coHosts_->state()),
       .isModerator = isIn ? isEffectiveHost(room_->state(), coHosts_->state()) : state().isModerator,
       .permission = meeting ? meeting->chatPermission : "EVERYONE"});
  if (!room_->state().self()) return;  // while the meeting is joined again, nobody knows who is a host
  // The rule works on a copy of this state, so it has to be handed over again after each change.
  // obey() applies it at once to messages still on their way.
  chat_->obey(
      [people = state()](const std::string& peer) { return people.mayWriteTo(peer) ? "" : people.blockedNote(); });
}

Task<Result<>> ChatPeopleNotifier::setPermission(std::string permission) {
  const auto self = shared_from_this();
  const auto done = co_await meetings_->setChatPermission(chatPass(meetingId_), permission);
  // The new details come back through the listener. If the service refuses, the permission shown
  // stays as it was.
  if (done) co_await details_->refresh();
  co_return done;
}

}  // namespace app
