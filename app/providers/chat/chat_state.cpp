/*
 * Computes how a chat's messages change and what is derived from them, without any traffic of its
 * own. What the server tells comes in through apply(), one change at a time, or through
 * withHistory(), many messages at once, and both store it by way of kept(). Stored messages are
 * const and shared, so a change swaps the pointer for a new object and other holders keep the old
 * one. The order of the list matters: directPeers(), peerName() and seenUpTo() walk it and stop
 * at, or prefer, what they meet first.
 */
#include "providers/chat/chat_state.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <set>

#include "l10n/texts.h"
#include "toolkit/name.h"

namespace app {
namespace {

template <class Condition>
ChatMessages only(const ChatMessages& messages, Condition condition) {
  ChatMessages some;
  std::ranges::copy_if(messages, std::back_inserter(some), [&](const ChatMessage& one) { return condition(*one); });
  return some;
}

/// A message as it is kept: with plain names, and without its content if it was deleted for everyone.
ChatMessage kept(ChatMessageModel message) {
  // Whatever is stored has gone through here, so withHistory() can compare a held message with a
  // newly told one by value; otherwise a name that plainName() alters would make them differ each
  // time.
  message.senderName = plainName(message.senderName);
  if (message.replyTo) message.replyTo->senderName = plainName(message.replyTo->senderName);
  if (message.pinnedByName) message.pinnedByName = plainName(*message.pinnedByName);
  if (message.deleted) message.content.clear(), message.attachments.clear(), message.mentions.clear();
  if (message.replyTo && message.replyTo->deleted) message.replyTo->content.reset();
  return std::make_shared<const ChatMessageModel>(std::move(message));
}

template <class Change>
void replace(ChatMessage& message, Change change) {
  ChatMessageModel next = *message;
  change(next);
  message = kept(std::move(next));
}

/// If a message was sent twice, both copies have the id that the sender gave it.
bool isSame(const ChatMessageModel& a, const ChatMessageModel& b) {
  // Two empty ids compare equal, hence the test that there is one. The sender's own id counts only
  // together with the sender.
  if (a.id && a.id == b.id) return true;
  return a.clientMessageId && a.clientMessageId == b.clientMessageId && a.senderChatId == b.senderChatId;
}

bool add(ChatMessages& messages, const ChatMessageModel& message) {
  const auto same = std::ranges::find_if(messages, [&](const auto& held) { return isSame(*held, message); });
  if (same != messages.end()) {
    // The server's answer takes the place of the pending copy, where that stands. A copy that
    // isn't pending stays untouched, so a repeated message can't undo an edit made since.
    if ((*same)->pending && !message.pending) *same = kept(message);
    return false;
  }
  auto place = messages.end();
  // The search runs from the end, past messages on their way and higher ids. With 5, 8 and one on
  // its way, a new 7 goes between 5 and 8. A held message without an id that isn't on its way
  // stops the search, as an empty id is never greater.
  const auto isLater = [&](const ChatMessage& held) { return held->isOnItsWay() || held->id > message.id; };
  if (message.id) {
    while (place != messages.begin() && isLater(place[-1])) --place;
  }
  messages.insert(place, kept(message));
  return true;
}

}  // namespace

void ChatDraft::putBefore(const std::string& earlier) {
  // The line break comes only between two texts that aren't empty: "a" before "b" gives "a\nb",
  // "a" before nothing stays "a".
  text = earlier + (text.empty() || earlier.empty() ? "" : "\n") + text;
}

void ChatDraft::dropUploads() {
  uploads.clear();
  putBefore(std::exchange(uploadText, ""));
  const ChatMessage reply = std::exchange(uploadReply, nullptr);
  // A reply that was chosen after the upload began wins over the earlier one.
  if (!replyTo) replyTo = reply;
}

int ChatState::unreadCount() const {
  const auto counts = unread | std::views::values;
  return std::accumulate(counts.begin(), counts.end(), 0);
}

int ChatState::unreadFor(const std::string& peer) const {
  const auto found = unread.find(peer);
  return found == unread.end() ? 0 : found->second;
}

ChatDraft ChatState::draftFor(const std::string& peer) const {
  const auto found = drafts.find(peer);
  return found == drafts.end() ? ChatDraft() : found->second;
}

ChatMessages ChatState::conversation(const std::string& peer) const {
  return only(messages, [&](const ChatMessageModel& message) { return peerOf(message) == peer; });
}

std::vector<std::string> ChatState::directPeers() const {
  std::vector<std::string> peers;
  for (const ChatMessage& message : messages | std::views::reverse) {
    const std::string peer = peerOf(*message);
    if (!peer.empty() && !std::ranges::count(peers, peer)) peers.push_back(peer);
  }
  return peers;
}

std::vector<std::string> ChatState::privateConversations() const {
  auto peers = directPeers();
  const auto begun = [&](const std::string& peer) {
    if (!peer.empty() && !std::ranges::count(peers, peer)) peers.insert(peers.begin(), peer);
  };
  for (const std::string& peer : drafts | std::views::keys) begun(peer);
  // Comes last because each insertion goes to the front: the open conversation leads the list
  // unless it is in there already.
  begun(activePeer);
  return peers;
}

ChatMessages ChatState::pinned() const {
  // The test for pinnedAt is also what allows the sort below to dereference it.
  auto pins = only(messages, [](const auto& message) { return message.pinnedAt && !message.deleted; });
  std::ranges::sort(pins, std::greater(), [](const ChatMessage& message) { return *message->pinnedAt; });
  return pins;
}

ChatMessages ChatState::bookmarked() const {
  return only(messages, [](const auto& message) { return message.bookmarked && !message.deleted; });
}

ChatMessage ChatState::find(std::int64_t id) const {
  const auto found = std::ranges::find_if(messages, [&](const ChatMessage& message) { return message->id == id; });
  return found == messages.end() ? nullptr : *found;
}

// The result refers either to the argument or into edits, so it must not outlive them.
const ChatMessage& ChatState::shown(const ChatMessage& message) const {
  const auto edited = message->id ? edits.find(*message->id) : edits.end();
  return edited == edits.end() ? message : edited->second;
}

std::string ChatState::peerName(const std::string& chatId) const {
  // From the newest backwards, so that someone who changed their name appears under the latest
  // one.
  for (const ChatMessage& message : messages | std::views::reverse)
    if (message->senderChatId == chatId) return message->senderName;
  return texts.room_participant;
}

std::vector<ChatReader> ChatState::readersOf(const ChatMessageModel& message) const {
  std::vector<ChatReader> others;
  std::ranges::copy_if(readers | std::views::values, std::back_inserter(others), [&](const ChatReader& reader) {
    const bool isOther = reader.chatId != myChatId && reader.chatId != message.senderChatId;
    const bool canRead = !message.recipientChatId || reader.chatId == message.recipientChatId;
    // A reader who has got to 12 has read 9 and 12 but not 13. A message without an id has no
    // readers yet.
    return isOther && canRead && message.id && reader.lastReadMessageId >= *message.id;
  });
  return others;
}

bool isHiddenSystemEvent(const ChatMessageModel& message) {
  static const std::set<std::string> kinds = {"PARTICIPANT_JOINED", "PARTICIPANT_LEFT", "MEETING_STARTED",
                                              "MEETING_ENDED"};
  return message.isSystem() && kinds.contains(message.eventType.value_or(""));
}

bool apply(ChatMessages& messages, const ChatChange& change) {
  using enum ChatChange::Kind;
  const ChatMessageModel& told = change.message;
  if (change.kind == said) return add(messages, told);
  for (ChatMessage& message : messages) {
    // Quotes are separate copies inside the replies, so a deletion has to reach them as well as
    // the message itself.
    if (change.kind == deleted && told.id && message->replyTo && message->replyTo->id == told.id)
      replace(message, [](auto& reply) { reply.replyTo->deleted = true; });
    // Without the first test, a change without an id would match all messages that have none,
    // since empty optionals are equal.
    if (!told.id || message->id != told.id) continue;
    replace(message, [&](ChatMessageModel& now) {
      if (change.kind == pinned) {
        now.pinnedAt = told.pinnedAt, now.pinnedByName = told.pinnedByName;
      } else if (change.kind == bookmarked) {
        now.bookmarked = told.bookmarked;
      } else {
        const bool isBookmarked = now.bookmarked;  // the user's own: what everybody is told doesn't have it
        now = told;
        now.bookmarked = isBookmarked;
      }
    });
  }
  return false;
}

ChatMessages withHistory(const ChatMessages& held, const std::vector<ChatMessageModel>& latest, bool isAll) {
  ChatMessages now;
  std::map<std::int64_t, ChatMessage> known;
  for (const ChatMessage& message : held) {
    if (!message->id) continue;
    known[*message->id] = message;
    // Expects `latest` oldest first. Held 3, 7, 8 and latest 7, 9 give 3, 7, 9: 3 is older than
    // the answer reaches, while 8 lies within its range and so is gone on the server. With isAll,
    // 3 goes, too.
    if (!isAll && !latest.empty() && *message->id < latest.front().id) now.push_back(message);
  }
  std::set<std::string> arrived;
  for (const ChatMessageModel& message : latest) {
    const auto same = message.id ? known.find(*message.id) : known.end();
    ChatMessage next = kept(message);
    // Pointers are compared by address when states are, so an unchanged message must keep its old
    // pointer for the state to count as unchanged.
    now.push_back(same != known.end() && *same->second == *next ? same->second : std::move(next));
    if (message.clientMessageId) arrived.insert(*message.clientMessageId);
  }
  std::int64_t before = 0;
  for (const ChatMessage& message : held) {
    // The last id passed in the old list, which tells where a message without an id belongs.
    before = message->id.value_or(before);
    const auto isCopy = [&](const ChatMessageModel& told) {
      return told.senderChatId == message->senderChatId && told.content == message->content &&
             told.sentAt == message->sentAt;
    };
    if (message->id ||
        (message->clientMessageId ? arrived.contains(*message->clientMessageId) : std::ranges::any_of(latest, isCopy)))
      continue;
    // Held 5, a note without an id, 8, and latest 5, 6, 8: `before` is 5, so the note goes in
    // front of 6. Several notes in a row keep their order, each landing behind the previous one.
    // For a message on its way nothing is later, and it goes to the end.
    const auto isLater = [&](const ChatMessage& other) { return !message->isOnItsWay() && other->id > before; };
    now.insert(std::ranges::find_if(now, isLater), message);
  }
  return now;
}

void refreshDrafts(ChatState& chat) {
  const auto refresh = [&](ChatMessage& message) {
    // A message that isn't in the list stays in the draft as it was.
    const ChatMessage now = message && message->id ? chat.find(*message->id) : nullptr;
    if (now) message = now;
  };
  for (ChatDraft& draft : chat.drafts | std::views::values) {
    refresh(draft.replyTo);
    refresh(draft.editing);
    if (!draft.editing || !draft.editing->deleted) continue;
    draft.editing = nullptr;
    const std::string edited = std::exchange(draft.editedText, "");
    if (draft.text.empty()) draft.text = edited;
  }
}

std::int64_t seenUpTo(const ChatState& chat, const std::map<std::string, std::int64_t>& seen, std::int64_t before) {
  std::int64_t upTo = before;
  for (const ChatMessage& message : chat.messages) {
    if (!message->id || *message->id <= before) continue;
    const auto shown = seen.find(chat.peerOf(*message));
    const bool isSeen = shown != seen.end() && shown->second >= *message->id;
    // Stops at the first message from someone else that wasn't on screen. With `before` 4,
    // messages 5 and 7 to everyone and 6 from Ann, and everyone's chat seen up to 7, the result is
    // 5; once Ann's is seen up to 6, it is 7. The user's own, system and deleted messages don't
    // hold it up.
    if (!isSeen && !chat.isMine(*message) && !message->isSystem() && !message->deleted) break;
    upTo = std::max(upTo, *message->id);
  }
  return upTo;
}

}  // namespace app
