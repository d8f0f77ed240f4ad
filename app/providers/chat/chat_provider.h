// The chat of the meeting that the user is in: what was said, what is being written, who has read what.
//
//   chat_ = chatNotifierProvider(meetingId);
//   chat_->open(peer);                          another conversation; an empty text for everyone
//   chat_->write(text), chat_->submit();        what is in the field, and Enter
//   panel_ = chat_->showPanel();                for as long as the conversation is on screen
//
// The meeting's page holds it, so that drafts and uploads outlive the panel.
#pragma once

#include "core/network/api_client.h"
#include "core/utils/server_time.h"
#include "providers/chat/chat_state.h"
#include "providers/room/meeting_sync.h"

namespace app {

class ChatRemoteDatasource;
class MeetingRepository;

Task<Result<>> loadChatPermission(std::string meetingId);

/// What the notifier works with. Tests pass their own, to have several people in one program.
struct ChatDependencies {
  std::shared_ptr<StateNotifier<RoomState>> room = roomNotifierProvider();
  std::shared_ptr<WebSocketNotifier> channel = webSocketNotifierProvider();
  std::shared_ptr<ApiClient> client = apiClientProvider();
  Task<Result<>> (*loadPermission)(std::string meetingId) = loadChatPermission;  ///< null: it isn't asked for
};

/// Nothing is lost with the connection: after each new one the latest messages are read anew, and
/// what the server lacks is sent again.
class ChatNotifier : public StateNotifier<ChatState> {
 public:
  explicit ChatNotifier(std::string meetingId, ChatDependencies dependencies = {});
  ~ChatNotifier() override;

  // Conversations. All that follows is about the chosen one.
  void open(const std::string& peer);
  /// For as long as the result lives, the conversation is on screen, and nothing in it counts as unread. Not for the
  /// bookmarks, which are no conversation.
  Subscription showPanel();
  /// The end of the conversation is on screen. Others learn that it was read once the user has seen everything before
  /// it, too.
  void markRead();

  // Writing. Reply and edit choose the message's conversation; the row that it comes from may go by that.
  void write(std::string text);
  void startReply(ChatMessage message);
  void startEdit(ChatMessage message);  ///< only the user's own, once it has an id
  void cancelContext();                 ///< the edit, or else the reply
  /// Keeps files, to be sent with what is written. Does nothing while other files are on their way, or while a message
  /// is edited.
  void paste(std::vector<std::string> files);
  void takeBack(const std::string& file);
  /// Sends what is written, or the edited text, as soon as that is possible. False: the meeting isn't joined yet, and
  /// everything stays as it was. The user then reads "Connecting to realtime channel...".
  bool submit();
  /// Sends files with what is written and pasted now, whatever the user writes or opens meanwhile. Does nothing while
  /// other files of this conversation are on their way. See ChatState::failedUploads. `alone`: the rest stays unsent,
  /// for where the user doesn't see it.
  Task<void> sendFiles(std::vector<std::string> files, bool alone = false);

  /// Why the user may not write in a conversation; empty if they may.
  using Rule = std::function<std::string(const std::string& peer)>;
  /// Follows this rule from now on. Messages on their way that break it are shown as not sent, and stay on this device.
  void obey(Rule rule);

  // Messages. They need an id.
  bool deleteMessage(std::int64_t id);  ///< false: without the channel it can't be done at the moment
  Task<Result<>> togglePin(std::int64_t id, bool pin);
  Task<Result<>> toggleBookmark(std::int64_t id, bool bookmark);

 private:
  /// What the user wants from the server, until its answer shows that it is done.
  struct Wish {
    const char* what;         // "" for a new message, "/edit" or "/delete"
    ValueMap body;            // has the clientMessageId of a new message
    ChatMessage before = {};  // what is to be changed, as it was then
    ChatMessage after = {};   // as it is shown from now on
    int connection = 0;       // the connection over which it was last sent
  };

  struct Unfinished {
    std::map<std::string, ChatDraft> drafts;
    std::vector<Wish> wishes;
    ChatMessages messages;  // that are still being sent
    Time since = serverNow();
  };
  using UnfinishedChats = std::map<std::string, Unfinished>;  // by meeting and writer

  void follow(const RoomState& room);
  void resume();
  Task<Result<>> catchUp(MeetingSync::IsLatest isLatest);
  void takeHistory(const ChatHistoryResult& history, bool isAll);
  void receive(const StompFrame& frame);
  void hear(const ChatChange& change);
  void applyReader(ChatReader reader);
  void ask(Wish wish);
  std::map<std::int64_t, ChatMessage> edits() const;
  /// Whether to send it now: each goes only once over one connection.
  bool isDue(const Wish& wish) const { return wish.connection != sync_.connection(); }
  void sendWishes();
  void withhold();
  void settle(const ChatMessageModel& message);
  void post(const std::string& peer, const std::string& text, const ChatMessage& replyTo,
            const std::vector<ChatAttachmentDraft>& files = {});
  Task<std::optional<ChatAttachmentDraft>> upload(ChatUpload file);
  void reportRead();
  bool send(const char* what, ValueMap body);
  template <class Change>
  void updateDraft(const std::string& peer, Change change);

  const std::string meetingId_;
  const ChatDependencies dependencies_;
  const std::shared_ptr<ChatRemoteDatasource> chats_;
  const std::shared_ptr<MeetingRepository> meetings_;
  MeetingPass pass_;
  Rule rule_;
  /// Changes that were heard since the history was asked for: it may not have them yet.
  std::optional<std::vector<ChatChange>> meanwhile_;
  std::vector<Wish> wishes_;  // the oldest first
  int panels_ = 0;
  std::map<std::string, std::int64_t> seen_;  // the latest message that was on screen, by conversation
  std::int64_t reported_ = 0;                 // the message up to which others know that the user has read
  std::vector<Subscription> subscriptions_;
  MeetingSync sync_{meetingId_, [this](MeetingSync::IsLatest isLatest) { return catchUp(std::move(isLatest)); },
                    dependencies_.room, dependencies_.channel};
  inline static Provider<UnfinishedChats> unfinished_{Keep::always};
};
inline Provider<ChatNotifier, std::string> chatNotifierProvider;

// How all meetings' chats are shown.
inline Provider<ValueNotifier<bool>> chatShowJoinLeaveEventsProvider{Keep::always};
inline Provider<ValueNotifier<bool>> chatShowBookmarksOnlyProvider{Keep::always};

}  // namespace app
