// The chat of a meeting as this client knows it. A conversation is named by the chat id of the other
// one in it, and the one with everybody by an empty text.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "data/models/chat_models.h"

namespace app {

/// Never changed, and so shared: a new state costs no copies of what was said.
using ChatMessage = std::shared_ptr<const ChatMessageModel>;
using ChatMessages = std::vector<ChatMessage>;

/// A file that is to be sent.
struct ChatUpload {
  enum class Phase { pasted, waiting, done, failed };
  std::string file;  ///< its path
  std::string mimeType;
  Phase phase = Phase::waiting;
  bool operator==(const ChatUpload&) const = default;
};

/// What is being written in one conversation. Mentions stand in its texts as in a message.
struct ChatDraft {
  std::string text;
  ChatMessage replyTo;
  ChatMessage editing;              ///< a message that is being changed; text and reply wait meanwhile
  std::string editedText;           ///< its new text
  std::vector<std::string> pasted;  ///< files that go with the text
  std::vector<ChatUpload> uploads;
  std::string uploadText;  ///< goes with the uploads, as does the reply below
  ChatMessage uploadReply;

  /// Puts the text and the reply that should have gone with the uploads back, before what was written since.
  void dropUploads();
  void putBefore(const std::string& earlier);

  /// What the field shows.
  const std::string& shown() const { return editing ? editedText : text; }
  bool operator==(const ChatDraft&) const = default;
};

struct ChatState {
  bool loading = true;    ///< nothing is known yet
  std::string myChatId;   ///< empty until the meeting is joined
  ChatMessages messages;  ///< of all conversations, oldest first; with those that are still being sent
  std::map<std::int64_t, ChatMessage> edits;  ///< by id: the user's own changes, until the server has made them, too
  std::map<std::string, ChatReader> readers;  ///< by chat id

  std::string activePeer;                   ///< whose conversation is chosen, also while the panel is closed
  std::map<std::string, int> unread;        ///< by conversation; without zeros
  ChatMessage latestUnread;                 ///< the one that was counted last, for a notice
  std::map<std::string, ChatDraft> drafts;  ///< by conversation
  int failedUploads = 0;                    ///< rises with every file that couldn't be sent

  int unreadCount() const;
  int unreadFor(const std::string& peer) const;
  ChatDraft draft() const { return draftFor(activePeer); }
  ChatDraft draftFor(const std::string& peer) const;

  ChatMessages conversation(const std::string& peer) const;
  std::vector<std::string> directPeers() const;  ///< the latest conversation first
  /// The same, after the private conversations in which nothing was said yet: the open one, and those with a draft.
  std::vector<std::string> privateConversations() const;
  ChatMessages pinned() const;  ///< the latest pin first
  ChatMessages bookmarked() const;
  ChatMessage find(std::int64_t id) const;
  /// The message as the user sees it, with their own change if there is one.
  const ChatMessage& shown(const ChatMessage& message) const;
  std::string peerName(const std::string& chatId) const;
  /// Which others have read it.
  std::vector<ChatReader> readersOf(const ChatMessageModel& message) const;

  /// To which conversation a message belongs.
  std::string peerOf(const ChatMessageModel& message) const { return message.peerChatId(myChatId).value_or(""); }
  bool isMine(const ChatMessageModel& message) const { return message.senderChatId == myChatId; }
  bool operator==(const ChatState&) const = default;
};

/// Who came and went, and when the meeting ran: shown and saved only if the user wants it.
bool isHiddenSystemEvent(const ChatMessageModel& message);

/// What has happened to one message.
struct ChatChange {
  enum class Kind { said, edited, deleted, pinned, bookmarked };
  Kind kind = Kind::said;
  ChatMessageModel message;
};
/// Whether the message is a new one. Hearing of the same change twice does no harm.
bool apply(ChatMessages& messages, const ChatChange& change);

/// The messages after the server has sent its `latest`, perhaps all it has. Of the `held` ones that it lacks, those
/// without an id keep their place, and those that are still being sent stay at the end.
ChatMessages withHistory(const ChatMessages& held, const std::vector<ChatMessageModel>& latest, bool isAll);

/// Lets drafts answer and edit their messages as they are now. The new text of one that was deleted meanwhile is kept
/// as an ordinary draft.
void refreshDrafts(ChatState& chat);

/// The message up to which the user has seen everything, `before` or a later one. `seen` has the latest message that
/// was on screen in each conversation.
std::int64_t seenUpTo(const ChatState& chat, const std::map<std::string, std::int64_t>& seen, std::int64_t before);

}  // namespace app
