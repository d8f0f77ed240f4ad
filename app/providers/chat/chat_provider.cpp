/*
 * Keeps the live chat of one meeting, joining the server's history with the frames that arrive
 * over the channel. A message, edit or deletion by the user becomes a wish in wishes_, which is
 * sent when the channel allows it and stays until settle() finds it done, overtaken or refused.
 * After a new connection catchUp() loads the history first and only then sends the wishes that are
 * still due, so those that arrived aren't repeated. Pins, bookmarks and uploads are requests of
 * their own. Before follow() has learned the user's chat id, no frame is taken in and no message
 * goes out.
 */
#include "providers/chat/chat_provider.h"

#include <glib.h>

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "core/constants/ws_destinations.h"
#include "core/utils/json.h"
#include "core/utils/text.h"
#include "core/utils/uuid.h"
#include "data/datasources/chat_remote_datasource.h"
#include "data/repositories/meeting_repository.h"
#include "providers/chat/chat_files.h"
#include "providers/chat/mentions.h"
#include "providers/meetings/meeting_details_provider.h"
#include "toolkit/name.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Kind = ChatChange::Kind;

// The first limit for the history. catchUp() doubles it while replies are full.
constexpr int kLatest = 200;

Kind kindOf(const std::string& operation) {
  if (operation == "EDIT") return Kind::edited;
  if (operation == "DELETE") return Kind::deleted;
  if (operation == "PIN" || operation == "UNPIN") return Kind::pinned;
  // A frame without an operation, or with an unknown one, counts as a new message.
  return Kind::said;
}

ChatReplyPreview previewOf(const ChatMessageModel& message) {
  return {.id = message.id,
          .senderName = message.senderName,
          .content = message.deleted ? std::nullopt : std::optional(message.content),
          .contentType = message.contentType,
          .deleted = message.deleted};
}

}  // namespace

// The caller gets only success or failure. The permission itself takes effect through the details:
// a ChatPeopleNotifier listens to them and hands its rule to obey().
Task<Result<>> loadChatPermission(std::string meetingId) {
  const auto details = meetingDetailsNotifierProvider(meetingId);
  co_return co_await details->load();
}

ChatNotifier::ChatNotifier(std::string meetingId, ChatDependencies dependencies)
    : StateNotifier({}),
      meetingId_(std::move(meetingId)),
      dependencies_(std::move(dependencies)),
      chats_(std::make_shared<ChatRemoteDatasource>(dependencies_.client)),
      meetings_(std::make_shared<MeetingRepository>(dependencies_.client)),
      pass_{.meetingId = meetingId_} {
  for (const auto& destination : {WsDestinations::meetingChat(meetingId_), WsDestinations::ownChat(meetingId_)})
    subscriptions_.push_back(
        dependencies_.channel->subscribe(destination, [this](const StompFrame& frame) { receive(frame); }));
  subscriptions_.push_back(dependencies_.room->listen([this](const RoomState& room) { follow(room); }));
  // The room may have been joined already. Calling follow() twice does no harm, as it stops at a
  // chat id it knows.
  follow(dependencies_.room->state());
}

/// Nothing that was typed is lost with the page: it waits until its writer comes back.
ChatNotifier::~ChatNotifier() {
  // Without a chat id there is no key under which the writer could find anything again.
  if (state().myChatId.empty()) return;
  Unfinished left{.drafts = state().drafts, .wishes = std::move(wishes_)};
  for (ChatDraft& draft : left.drafts | std::views::values) draft.dropUploads();
  // Has to come after dropUploads(), which can change what a draft holds.
  std::erase_if(left.drafts, [](const auto& draft) { return draft.second == ChatDraft(); });
  std::ranges::copy_if(state().messages, std::back_inserter(left.messages), &ChatMessageModel::pending,
                       [](const ChatMessage& message) -> const ChatMessageModel& { return *message; });
  if (!left.drafts.empty() || !left.wishes.empty() || !left.messages.empty())
    (*unfinished_())[meetingId_ + state().myChatId] = std::move(left);
}

/// Somebody who comes back much later finds their unsent messages in the field again, as people may talk of something
/// else by now. Of files only the names come back, so that they can be chosen again.
void ChatNotifier::resume() {
  // Taken out of the store, so that it comes back only once.
  const auto found = unfinished_()->extract(meetingId_ + state().myChatId);
  if (found.empty()) return;
  Unfinished& left = found.mapped();
  const bool isSoon = serverNow() - left.since < 10min;
  update([&](ChatState& chat) {
    for (const auto& [peer, draft] : left.drafts) {
      const auto [now, isNew] = chat.drafts.try_emplace(peer, draft);
      // Something may have been typed before the chat id was known. It stays, and the older text
      // goes in front of it.
      if (!isNew) now->second.putBefore(draft.text);
    }
    if (isSoon) {
      std::ranges::copy(left.messages, std::back_inserter(chat.messages));
      return;
    }
    // Goes backwards because putBefore() adds at the front. With "A" and its file x, then "B", the
    // steps are B, x, A, and the field reads A, x, B.
    for (const ChatMessage& message : left.messages | std::views::reverse) {
      ChatDraft& draft = chat.drafts[chat.peerOf(*message)];
      for (const ChatAttachment& file : message->attachments | std::views::reverse) draft.putBefore(file.fileName);
      draft.putBefore(message->content);
      chat.failedUploads += int(message->attachments.size());
    }
  });
  for (Wish& wish : left.wishes) {
    // The number was given by the earlier notifier's own sync_, and could be mistaken for a
    // connection of this one.
    wish.connection = 0;
    // After ten minutes only edits and deletions are kept, as they have a before. The text of new
    // messages is in the drafts by now, and would go out twice if their wishes stayed.
    if (isSoon || wish.before) wishes_.push_back(std::move(wish));
  }
  update([this](ChatState& chat) { chat.edits = edits(); });
}

/// The user's chat id is known once the meeting is joined, and stays known while it is joined again.
void ChatNotifier::follow(const RoomState& room) {
  if (!room.token || room.meetingUuid != meetingId_) return;
  // Taken over even if the chat id is the same, as the token may have changed.
  pass_.chatToken = room.token->chatToken.value_or("");
  const std::string me = room.token->chatParticipantId.value_or("");
  if (me.empty() || me == state().myChatId) return;
  update([&](ChatState& chat) { chat.myChatId = me; });
  // Looks up what was left by the chat id, so the id has to be in the state first.
  resume();
}

// What was said before.

/// A full reply may hide older messages.
Task<Result<>> ChatNotifier::catchUp(MeetingSync::IsLatest isLatest) {
  if (state().myChatId.empty()) co_return Result<>();
  for (int limit = kLatest;; limit *= 2) {
    // From here hear() also collects the changes that arrive during the request, since the reply
    // may be older than they are. takeHistory() applies them on top of it.
    meanwhile_.emplace();
    const auto history = co_await chats_->getHistory(pass_, {}, limit);
    // A newer run has begun, and meanwhile_ now belongs to it. It must not be reset here.
    if (!isLatest()) co_return Result<>();
    // With 450 messages the limits are 200, 400 and 800, and each reply is shown as it comes. A
    // failure ends the loop, too.
    const bool isAll = !history || int(history->messages.size()) < limit;
    if (history) takeHistory(*history, isAll);
    meanwhile_.reset();
    // Here the chat stays in its loading state and its wishes wait. After a final failure it goes
    // on without the history instead.
    if (!history && !isFinal(history.error())) co_return done(history);
    if (!history) g_warning("Chat history backfill failed: %s", history.error().message.c_str());
    if (isAll) break;
  }
  update([](ChatState& chat) { chat.loading = false; });
  reportRead();
  // The host may have turned the chat off meanwhile.
  if (dependencies_.loadPermission && std::ranges::any_of(wishes_, std::bind_front(&ChatNotifier::isDue, this))) {
    const auto loaded = co_await dependencies_.loadPermission(meetingId_);
    if (!loaded || !isLatest()) co_return loaded;
  }
  // Comes last: the history has removed the wishes that arrived, and a newly loaded permission may
  // have led to a rule that refuses others.
  sendWishes();
  co_return Result<>();
}

void ChatNotifier::takeHistory(const ChatHistoryResult& history, bool isAll) {
  update([&](ChatState& chat) {
    chat.loading = false;
    chat.messages = withHistory(chat.messages, history.messages, isAll);
    for (const ChatChange& change : *meanwhile_) apply(chat.messages, change);
    // Pending messages are left out because they carry the clientMessageId of their own wish.
    // Settling one would drop the wish before the server has the message.
    for (const ChatMessage& message : chat.messages)
      if (!message->pending) settle(*message);
    chat.edits = edits();
    refreshDrafts(chat);
  });
  for (const ChatReader& reader : history.readState) applyReader(reader);
  const auto me = state().readers.find(state().myChatId);
  // The server's word replaces what this notifier believed to have reported. If it knows no
  // position of the user, reporting starts from 0.
  reported_ = me == state().readers.end() ? 0 : me->second.lastReadMessageId;
}

// What is said now.

void ChatNotifier::receive(const StompFrame& frame) {
  const auto body = parseJson(frame.body);
  if (!body || !body->as<ValueMap>() || state().myChatId.empty()) return;  // the history will have it
  const auto* operation = body->get<std::string>("op");
  // A receipt moves a reader's position and carries no message, so it must not reach the parser
  // below. Without a chat id or a position it is ignored.
  if (operation && *operation == "RECEIPT") {
    const auto* chatId = body->get<std::string>("senderChatId");
    const auto* name = body->get<std::string>("senderName");
    const auto* last = body->get<std::int64_t>("lastReadMessageId");
    if (chatId && last)
      applyReader({.chatId = *chatId, .name = name ? std::optional(*name) : std::nullopt, .lastReadMessageId = *last});
    return;
  }
  const auto message = ChatMessageModel::fromJson(*body);
  if (!message) return g_warning("Unparseable chat frame: %s", message.error().message.c_str());
  if (message->isSystem() && message->eventType == "MEETING_STARTED") {
    update([](ChatState& chat) {
      // The user's unsent messages outlive the start of the meeting; the rest is loaded anew. With
      // the readers gone, reported_ returns to 0 as well.
      std::erase_if(chat.messages, [](const ChatMessage& one) { return !one->pending; });
      chat.readers.clear();
    });
    reported_ = 0;
    return sync_.reload();
  }
  hear({.kind = kindOf(operation ? *operation : ""), .message = *message});
}

void ChatNotifier::hear(const ChatChange& change) {
  const ChatMessageModel& message = change.message;
  if (meanwhile_ && message.id) meanwhile_->push_back(change);
  // A pin or bookmark says nothing about the text. toggleBookmark() passes a message with only an
  // id and the mark, whose empty content would look like somebody's edit and cost the user their
  // own wishes.
  if (change.kind != Kind::pinned && change.kind != Kind::bookmarked) settle(message);
  update([&](ChatState& chat) {
    const bool isNew = apply(chat.messages, change);
    chat.edits = edits();
    refreshDrafts(chat);
    const std::string peer = chat.peerOf(message);
    const bool isOnScreen = panels_ > 0 && chat.activePeer == peer;
    // A conversation is on screen only if a panel is open and it is the active one. With the panel
    // closed, even the active conversation collects unread messages.
    if (!isNew || isOnScreen || chat.isMine(message) || message.isSystem()) return;
    ++chat.unread[peer];
    chat.latestUnread = message.id ? chat.find(*message.id) : chat.messages.back();
  });
}

void ChatNotifier::applyReader(ChatReader reader) {
  if (reader.chatId.empty()) return;
  if (reader.name) reader.name = plainName(*reader.name);
  const auto held = state().readers.find(reader.chatId);
  // Positions only move forward: with 42 held, a late 40 or a second 42 changes nothing.
  if (held != state().readers.end() && held->second.lastReadMessageId >= reader.lastReadMessageId) return;
  update([&](ChatState& chat) {
    ChatReader& known = chat.readers[reader.chatId];
    // A receipt without a name keeps the name that is known.
    if (!reader.name) reader.name = known.name;
    known = std::move(reader);
  });
}

// Conversations.

void ChatNotifier::open(const std::string& peer) {
  update([&](ChatState& chat) {
    chat.activePeer = peer;
    if (panels_ > 0) chat.unread.erase(peer);
  });
}

Subscription ChatNotifier::showPanel() {
  // Counted rather than a flag, as panels may overlap while one replaces another. It has to rise
  // before open(), which clears unread messages only while a panel is shown.
  ++panels_;
  open(state().activePeer);
  return Subscription([this, alive = lifetime()] {
    // The subscription may outlive the notifier, so it checks before touching the count.
    if (*alive) --panels_;
  });
}

void ChatNotifier::markRead() {
  const std::string& peer = state().activePeer;
  // A message that is still pending has no id from the server and is passed over.
  const auto isLast = [&](const ChatMessage& message) { return message->id && state().peerOf(*message) == peer; };
  const auto last = std::ranges::find_if(state().messages | std::views::reverse, isLast);
  if (last == state().messages.rend()) return;
  seen_[peer] = *(*last)->id;
  reportRead();
}

void ChatNotifier::reportRead() {
  const std::int64_t last = seenUpTo(state(), seen_, reported_);
  // Moves on only if the channel took the report. Otherwise the next call tries again, at the
  // latest after the history is loaded.
  if (last > reported_ && send("/read", {{"lastReadMessageId", last}})) reported_ = last;
}

// Writing.

template <class Change>
void ChatNotifier::updateDraft(const std::string& peer, Change change) {
  update([&](ChatState& chat) {
    ChatDraft& draft = chat.drafts[peer];
    change(draft);
    // Keeps the map to drafts that hold something. An emptied draft is removed, and a missing one
    // is created above as soon as it is needed.
    if (draft == ChatDraft()) chat.drafts.erase(peer);
  });
}

void ChatNotifier::write(std::string text) {
  updateDraft(state().activePeer,
              [&](ChatDraft& draft) { (draft.editing ? draft.editedText : draft.text) = std::move(text); });
}

void ChatNotifier::startReply(ChatMessage message) {
  // Comes first, so that activePeer below names the conversation the message belongs to.
  open(state().peerOf(*message));
  updateDraft(state().activePeer, [&](ChatDraft& draft) {
    draft.replyTo = message;
    draft.editing = nullptr;
  });
}

void ChatNotifier::startEdit(ChatMessage message) {
  const ChatMessage now = message->id ? state().find(*message->id) : nullptr;
  if (!now || now->deleted || !state().isMine(*now)) return;
  open(state().peerOf(*now));
  updateDraft(state().activePeer, [&](ChatDraft& draft) {
    // The message as the state has it becomes the wish's before, against which settle() compares.
    // The field starts with the text of the message passed in, which may differ.
    draft.editing = now;
    draft.editedText = message->content;
  });
}

void ChatNotifier::cancelContext() {
  updateDraft(state().activePeer, [](ChatDraft& draft) {
    // Goes back one step at a time: during an edit only the edit ends, and a reply begun earlier
    // stays.
    if (!draft.editing) draft.replyTo = nullptr;
    draft.editing = nullptr;
    draft.editedText.clear();
  });
}

void ChatNotifier::paste(std::vector<std::string> files) {
  const ChatDraft now = state().draft();
  // Files can't join an edit, nor a draft whose files are being uploaded.
  if (now.editing || !now.uploads.empty()) return;
  updateDraft(state().activePeer, [&](ChatDraft& draft) {
    for (std::string& file : files)
      if (!std::ranges::count(draft.pasted, file)) draft.pasted.push_back(std::move(file));
  });
}

void ChatNotifier::takeBack(const std::string& file) {
  updateDraft(state().activePeer, [&](ChatDraft& draft) { std::erase(draft.pasted, file); });
}

// False means that the chat id isn't known yet, and the draft stays as it is. An empty text gives
// true, as there is nothing to send.
bool ChatNotifier::submit() {
  const std::string peer = state().activePeer;
  const ChatDraft draft = state().draft();
  if (!draft.editing && !draft.pasted.empty()) {
    if (state().myChatId.empty()) return false;
    // The list is empty because sendFiles() takes the pasted files from the draft itself.
    spawn(sendFiles({}));
    return true;
  }
  const std::string text = withTypedMentions(trimmed(draft.shown()));
  if (text.empty()) return true;
  if (draft.editing) {
    ChatMessageModel edited = *draft.editing;
    // Puts the new text in and compares it with the old one, so "Hi" edited to "Hello" is pending
    // and "Hi" left as "Hi" isn't.
    edited.pending = std::exchange(edited.content, text) != text;
    // A before marks a wish about an existing message; a new message has none. The after is what
    // edits() shows until the server answers.
    ask({.what = "/edit",
         .body = {{"messageId", *edited.id}, {"content", text}},
         .before = draft.editing,
         .after = std::make_shared<const ChatMessageModel>(edited)});
    cancelContext();
    return true;
  }
  if (state().myChatId.empty()) return false;
  updateDraft(peer, [](ChatDraft& now) {
    now.text.clear();
    now.replyTo = nullptr;
  });
  post(peer, text, draft.replyTo);
  return true;
}

/// Shows a message at once, and sends it as soon as that is possible.
void ChatNotifier::post(const std::string& peer, const std::string& text, const ChatMessage& replyTo,
                        const std::vector<ChatAttachmentDraft>& files) {
  // Also true without files, which is why the content type asks for empty files first.
  const bool hasOnlyImages = std::ranges::all_of(files, &ChatAttachmentDraft::isImage);
  ChatMessageModel message{.meetingUuid = meetingId_,
                           .senderChatId = state().myChatId,
                           .senderName = "You",
                           .content = text,
                           .contentType = files.empty()   ? "TEXT"
                                          : hasOnlyImages ? "IMAGE"
                                                          : "FILE",
                           .clientMessageId = randomUuid(),
                           .sentAt = serverNow(),
                           .pending = true};
  // The clientMessageId goes into both the shown message and the wish. By it settle() recognises
  // the server's copy and drops the wish.
  ValueMap body{{"content", text}, {"clientMessageId", *message.clientMessageId}, {"contentType", message.contentType}};
  if (!peer.empty()) {
    message.recipientChatId = peer;
    body["recipientChatId"] = peer;
  }
  if (replyTo && replyTo->id) {
    const ChatMessage original = state().find(*replyTo->id);  // as it is now
    message.replyTo = previewOf(original ? *original : *replyTo);
    body["replyToId"] = *replyTo->id;
  }
  ValueList attachments;
  for (const ChatAttachmentDraft& file : files) {
    message.attachments.push_back(file.toAttachment());
    attachments.push_back(file.toWire());
  }
  if (!files.empty()) body["attachments"] = std::move(attachments);
  // Has to come before ask(): sending begins with withhold(), which finds refused messages by
  // looking through the chat.
  update([&](ChatState& chat) { apply(chat.messages, {.message = message}); });
  ask({.what = "", .body = std::move(body)});
}

/// Wishes that an earlier connection may have lost go first, and only when the history has told which of them arrived.
void ChatNotifier::ask(Wish wish) {
  // Asked before the wish is added, or it would find itself due. If an older wish is still due,
  // this one only joins the queue, and catchUp() sends both in order.
  const bool isNext = std::ranges::none_of(wishes_, std::bind_front(&ChatNotifier::isDue, this));
  wishes_.push_back(std::move(wish));
  update([this](ChatState& chat) { chat.edits = edits(); });
  if (isNext) sendWishes();
}

std::map<std::int64_t, ChatMessage> ChatNotifier::edits() const {
  std::map<std::int64_t, ChatMessage> latest;
  for (const Wish& wish : wishes_)
    if (wish.after) latest[*wish.after->id] = wish.after;
  return latest;
}

void ChatNotifier::sendWishes() {
  // Removes the wishes of refused messages before the loop, so they aren't sent.
  withhold();
  for (Wish& wish : wishes_) {
    if (!isDue(wish)) continue;
    // Stops at the first failure to keep the order. This wish and those after it stay for later.
    if (!send(wish.what, wish.body)) return;
    // A sent wish stays in the list, as only a message from the server proves that it arrived.
    wish.connection = sync_.connection();
  }
}

void ChatNotifier::obey(Rule rule) {
  rule_ = std::move(rule);
  withhold();
}

/// Marks messages against the rule as refused, even those that have gone out already: the server drops them without a
/// word. If one has arrived in time after all, the server's copy takes its place.
void ChatNotifier::withhold() {
  if (!rule_ || wishes_.empty()) return;
  update([&](ChatState& chat) {
    for (ChatMessage& message : chat.messages) {
      if (!message->isOnItsWay()) continue;
      ChatMessageModel refused = *message;
      refused.refusal = rule_(chat.peerOf(refused));
      if (refused.refusal.empty()) continue;
      // The copy has the same clientMessageId, so this drops its wish and the message won't be
      // sent later.
      settle(refused);
      message = std::make_shared<const ChatMessageModel>(std::move(refused));
    }
  });
}

/// Forgets the wishes that are done, to judge by the message as it is now. If somebody has changed it in another way
/// meanwhile, the user's change is dropped, too.
void ChatNotifier::settle(const ChatMessageModel& message) {
  const auto isAboutIt = [&](const Wish& wish) { return wish.before && wish.before->id == message.id; };
  // After an edit of the user's own, what they wanted next is still to be done.
  auto next = std::ranges::find_if(wishes_, [&](const Wish& wish) {
    return isAboutIt(wish) && wish.after && wish.after->content == message.content;
  });
  // Say "a" has two waiting edits, to "b" and then to "c", both with "a" as before. When "b"
  // arrives, the second gets "b" as its before and is kept below, while the first is dropped. If
  // somebody else's "x" arrives, neither matches and both are dropped.
  while (next != wishes_.end() && ++next != wishes_.end())
    if (isAboutIt(*next)) next->before = std::make_shared<const ChatMessageModel>(message);
  std::erase_if(wishes_, [&](const Wish& wish) {
    if (!wish.before)
      return state().isMine(message) && message.clientMessageId &&
             wish.body.at("clientMessageId") == Value(*message.clientMessageId);
    const bool isSame = message.content == wish.before->content && message.editedAt == wish.before->editedAt;
    // An unchanged copy, as the history often brings, leaves the wish waiting. A deletion ends
    // each wish about the message.
    return isAboutIt(wish) && (message.deleted || !isSame);
  });
}

bool ChatNotifier::send(const char* what, ValueMap body) {
  return dependencies_.channel->state().isConnected() &&
         dependencies_.channel->send(WsDestinations::sendChat(meetingId_) + what, std::move(body));
}

// Files.

Task<void> ChatNotifier::sendFiles(std::vector<std::string> files, bool alone) {
  // Held for the whole upload, as the user may open another conversation meanwhile.
  const std::string peer = state().activePeer;
  ChatDraft draft = state().draft();
  if (draft.editing || !draft.uploads.empty() || state().myChatId.empty()) co_return;
  // The files go without text, reply or pasted files, which all stay in the draft.
  if (alone) draft = {};
  files.insert(files.begin(), draft.pasted.begin(), draft.pasted.end());
  if (files.empty()) co_return;
  std::vector<ChatUpload> uploads;
  for (const std::string& file : files) uploads.push_back({.file = file, .mimeType = mimeTypeOf(file)});
  updateDraft(peer, [&](ChatDraft& now) {
    now.uploads = uploads;
    if (alone) return;
    // Text and reply move aside, so the field is free for the next message during the upload.
    now.uploadText = std::exchange(now.text, "");
    now.uploadReply = std::exchange(now.replyTo, nullptr);
    now.pasted.clear();
  });

  std::vector<ChatAttachmentDraft> sent;
  for (std::size_t i = 0; i < uploads.size(); ++i) {
    // One file after another, and a failure doesn't stop the rest. If one of three fails, the
    // message goes out with two and failedUploads grows by 1.
    const auto file = co_await upload(uploads[i]);
    if (file) sent.push_back(*file);
    updateDraft(peer, [&](ChatDraft& now) {
      now.uploads[i].phase = file ? ChatUpload::Phase::done : ChatUpload::Phase::failed;
    });
  }
  const int failed = int(uploads.size() - sent.size());
  updateDraft(peer, [&](ChatDraft& now) {
    // What is about to be posted has to be gone before dropUploads(). Only if no file arrived does
    // that call still find the text and the reply.
    if (!sent.empty()) now.uploadText.clear(), now.uploadReply = nullptr;
    now.dropUploads();
  });
  // Uses the draft as it was at the start, not what has been typed since.
  if (!sent.empty()) post(peer, withTypedMentions(trimmed(draft.text)), draft.replyTo, sent);
  if (failed) update([&](ChatState& chat) { chat.failedUploads += failed; });
}

Task<std::optional<ChatAttachmentDraft>> ChatNotifier::upload(ChatUpload file) {
  const std::string name = std::filesystem::path(file.file).filename();
  const auto draft =
      co_await chats_->uploadAttachment(pass_, {.fileName = name, .contentType = file.mimeType, .file = file.file});
  // An upload without an object key counts as failed, even if the request succeeded.
  if (draft && !draft->objectKey.empty()) co_return *draft;
  g_warning("Attachment upload failed: %s", draft ? "no key" : draft.error().message.c_str());
  co_return std::nullopt;
}

// What is done with messages.

bool ChatNotifier::deleteMessage(std::int64_t id) {
  const ChatMessage message = state().find(id);
  // Unlike an edit, a deletion isn't queued without a connection; the caller gets false.
  if (!message || !dependencies_.channel->state().isConnected()) return false;
  ask({.what = "/delete", .body = {{"messageId", id}}, .before = message});
  return true;
}

Task<Result<>> ChatNotifier::togglePin(std::int64_t id, bool pin) {
  return meetings_->pinChatMessage(pass_, id, pin);  // everybody is told
}

Task<Result<>> ChatNotifier::toggleBookmark(std::int64_t id, bool bookmark) {
  const auto self = shared_from_this();
  // Shown at once and taken back if the request fails. As it goes through hear() with an id, a
  // history loading at that moment doesn't undo it.
  const auto show = [&](bool on) { hear({.kind = Kind::bookmarked, .message = {.id = id, .bookmarked = on}}); };
  show(bookmark);
  const auto done = co_await meetings_->bookmarkMessage(pass_, id, bookmark);
  show(done ? bookmark : !bookmark);
  co_return done;
}

}  // namespace app
