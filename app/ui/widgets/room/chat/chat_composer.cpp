/*
 * Joins the message field, mention suggestions, attachment menu, upload tray and emoji picker to
 * one chat notifier. What the user types goes to the notifier as a draft, and its state comes back
 * through refresh(), so text, uploads and the answered or edited message are kept there and not
 * here. Two narrower watches renew the context row and move the focus.
 */
#include "ui/widgets/room/chat/chat_composer.h"

#include "core/utils/hand_over.h"
#include "providers/chat/mentions.h"
#include "toolkit/widgets/field_frame.h"
#include "ui/widgets/room/chat/emoji_picker.h"

using namespace ui;

namespace app {

ChatComposer::ChatComposer(const std::string& meetingId)
    : chat_(chatNotifierProvider(meetingId)), people_(chatPeopleProvider(meetingId)) {
  // The suggestions and the field call each other. Both callbacks reach the other through "this"
  // when they run, so neither may run before the constructor has set both pointers.
  suggestions_ = new MentionSuggestions(
      meetingId, [this](const ChatPerson& person) { field_->mention(person.name, person.chatId), focus(); });
  field_ = new ChatField({.write = [this](std::string text) { chat_->write(std::move(text)); },
                          .submit = [this] { submit(); },
                          .paste = [this](std::vector<std::string> files) { chat_->paste(std::move(files)); },
                          .caretMoved = [this] { suggestions_->suggest(field_->typedMention()); },
                          .isChoosing = [this] { return suggestions_->isOpen(); },
                          .choose = [this](guint key) { return suggestions_->handleKey(key); }});
  // A press in the text closes the picker. Returning false lets the press go on to the text view,
  // which still has to place the caret.
  onEvent(GTK_WIDGET(field_->view()), "button-press-event", [this](GdkEvent*) {
    showEmoji(false);
    return false;
  });
  emoji_ =
      iconButton("mood", texts.chat_emoji, "chat-tool", [this] { showEmoji(!gtk_widget_get_visible(picker_)); }, 22);
  attach_ = attachButton();
  const El send = iconButton("send-fill", texts.chat_send, "chat-send", [this] { submit(); }, 16).id("chat-send");
  const El box = row(0, {emoji_.id("chat-emoji").align(kStart, kEnd), attach_.align(kStart, kEnd),
                         attaching_.css("chat-attaching").align(kStart, kEnd),
                         field_->root().expand().align(kFill, kCenter), send.align(kEnd, kEnd)})
                     .css("chat-box");
  setRoot(column(0, {suggestions_->root(), context_, uploads_->root(), fieldFrame(box, El(GTK_WIDGET(field_->view()))),
                     picker_.visible(false)})
              .css("chat-composer"));
  onEvent(root(), "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });

  watch(root(), chat_, [this](const ChatState& chat) { refresh(chat); });
  // The messages themselves are compared here, so a message replaced by an edited one counts as a
  // change, and its quoted words are renewed.
  const auto context = [](const ChatState& chat) {
    const ChatDraft draft = chat.draft();
    return std::tuple(chat.activePeer, draft.editing, draft.replyTo);
  };
  watch(root(), chat_, context, [this](const auto&) { showContext(); });
  // With ids alone, such an edit is no change, and the focus isn't pulled back into the field.
  const auto isAbout = [](const ChatState& chat) {  // the answered message may be edited meanwhile
    const ChatDraft draft = chat.draft();
    const auto idOf = [](const ChatMessage& message) { return message ? message->id : std::nullopt; };
    return std::tuple(chat.activePeer, idOf(draft.editing), idOf(draft.replyTo));
  };
  watch(root(), chat_, isAbout, [this](const auto&) { focus(); });
}

// Gives the draft back to the field, which ignores a text it already has. Somebody who isn't among
// the people is named as the chat's state knows them. While there are uploads, the spinner stands
// in place of the attach button; editing only disables the button.
void ChatComposer::refresh(const ChatState& chat) {
  const ChatDraft draft = chat.draft();
  field_->show(draft.shown());
  const ChatPerson* peer = people_->state().find(chat.activePeer);
  field_->setHint(chat.activePeer.empty()
                      ? std::string(texts.chat_messageEveryone)
                      : texts.chat_messagePeerHint(peer ? peer->name : chat.peerName(chat.activePeer)));
  uploads_->show(draft);
  attaching_.visible(!draft.uploads.empty());
  attach_.visible(draft.uploads.empty()).enabled(!draft.editing);
}

/// What is being answered or edited.
void ChatComposer::showContext() {
  const ChatDraft draft = chat_->state().draft();
  // Editing comes before answering if the draft has both. The reference points into the local
  // draft, which therefore has to live as long as it is used.
  const ChatMessage& message = draft.editing ? draft.editing : draft.replyTo;
  context_.clear().visible(message != nullptr);
  if (!message) return;
  const std::string title =
      draft.editing ? std::string(texts.chat_editing) : texts.chat_replyingTo(message->senderName);
  // A message that has only files leaves no words, and then the title stands alone.
  const std::string said = message->deleted ? std::string(texts.chat_deleted) : textInOneLine(message->content);
  const El lines = column(1, {text(title, "chat-context-title")});
  if (!said.empty()) lines.add(text(said, "chat-context-text"));
  const El cancel = iconButton("close", texts.commonCancel, "", [this] { chat_->cancelContext(), focus(); }, 16);
  context_.add(row(8, {icon(draft.editing ? "edit" : "reply", 18).align(kStart, kCenter),
                       lines.expand().align(kFill, kCenter), cancel.id("chat-cancel").align(kEnd, kCenter)})
                   .css("chat-context"));
}

void ChatComposer::submit() {
  // If the notifier doesn't take the message, the user is told that the chat is still connecting.
  // The focus returns to the field in both cases.
  if (!chat_->submit()) showAppToast(root(), texts.room_connectingRealtime);
  focus();
}

void ChatComposer::showEmoji(bool on) {
  // Each press in the field asks to close the picker, so without this check the focus would be set
  // again each time. The picker is built anew whenever it opens, and cleared when it closes.
  if (on == bool(gtk_widget_get_visible(picker_))) return;
  picker_.clear().visible(on);
  emoji_.icon(on ? "keyboard" : "mood");
  if (!on) return focus();
  picker_.add(make<EmojiPicker>([this](const std::string& emoji) { field_->insert(emoji), focus(); }));
}

// Takes Escape only while the picker is open; otherwise the key stays free for other handlers.
bool ChatComposer::handleKey(const GdkEventKey& key) {
  if (key.keyval != GDK_KEY_Escape || !gtk_widget_get_visible(picker_)) return false;
  showEmoji(false);
  return true;
}

El ChatComposer::attachButton() {
  // The value of an item is what attach() gets as onlyPictures.
  const auto items = [] {
    return std::vector<MenuItem<bool>>{{true, texts.chat_attachPhoto, "photo_library"},
                                       {false, texts.chat_attachFile, "attach_file"}};
  };
  const auto choose = [this](bool onlyPictures) { return attach(onlyPictures); };
  return anchoredMenuButton(iconButton("attach_file", texts.chat_attach, "chat-tool", nullptr, 22).id("chat-attach"),
                            items, choose, {.css = "room-menu"});
}

/// The files go to the conversation in which the user began: a notification may lead to another meanwhile.
Task<void> ChatComposer::attach(bool onlyPictures) {
  const std::string peer = chat_->state().activePeer;
  auto files = co_await chooseFiles(onlyPictures);
  // If nothing was chosen, the conversation that is open by now stays open.
  if (files.empty()) co_return;
  chat_->open(peer);
  sendFiles(std::move(files));
}

// A composer that is hidden takes no files either.
bool ChatComposer::takesFiles() const {
  const ChatDraft draft = chat_->state().draft();
  return !draft.editing && draft.uploads.empty() && gtk_widget_get_visible(root());
}

void ChatComposer::sendFiles(std::vector<std::string> files) {
  std::ignore = start(chat_->sendFiles(std::move(files)));  // also when the panel closes
  focus();
}

}  // namespace app
