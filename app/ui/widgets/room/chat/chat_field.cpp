/*
 * Lets the user edit a draft whose mentions are markup as if it were plain text with "@name" in
 * it. A mention is a text tag that carries both forms: piecesOf() cuts the buffer at its tags, and
 * value() puts the markup back in. show() fills the buffer from a draft, and changed() reads it
 * out and reports it. Both keep shown_, the last text known to either side, which stops a text
 * from going round in circles.
 */
#include "ui/widgets/room/chat/chat_field.h"

#include "providers/chat/mentions.h"
#include "ui/widgets/room/chat/file_drop.h"

using namespace ui;

namespace app {

namespace {

/// A mention is a tag on its text, and goes with it to the clipboard and back. It counts while its text is whole.
struct ChosenMention {
  std::string shown, markup;
};
// Null for a tag that isn't a mention, such as the area's own.
const ChosenMention* mentionOf(GtkTextTag* tag) {
  return static_cast<const ChosenMention*>(g_object_get_data(G_OBJECT(tag), "mention"));
}

struct Piece {
  GtkTextIter start, end;
  std::string text;
  GtkTextTag* mention = nullptr;
};

std::string textBetween(const GtkTextIter& start, const GtkTextIter& end) {
  char* text = gtk_text_iter_get_slice(&start, &end);
  std::string copy = text;
  g_free(text);
  return copy;
}

// The pieces cover the buffer without gaps. Their iterators hold only until characters are
// inserted or deleted.
std::vector<Piece> piecesOf(GtkTextBuffer* buffer) {
  std::vector<Piece> pieces;
  GtkTextIter at;
  gtk_text_buffer_get_start_iter(buffer, &at);
  while (!gtk_text_iter_is_end(&at)) {
    Piece piece{.start = at, .end = at};
    gtk_text_iter_forward_to_tag_toggle(&piece.end, nullptr);
    piece.text = textBetween(piece.start, piece.end);
    GSList* tags = gtk_text_iter_get_tags(&at);
    for (GSList* tag = tags; tag && !piece.mention; tag = tag->next)
      if (mentionOf(GTK_TEXT_TAG(tag->data))) piece.mention = GTK_TEXT_TAG(tag->data);
    g_slist_free(tags);
    at = piece.end;
    // Neighbours with the same mention, or with none, are joined. If another tag ends inside
    // "@Anna", the parts "@An" and "na" become one piece again; left apart, neither would equal
    // the shown text, and changed() would drop the mention. Two mentions side by side stay apart,
    // because each has its own tag.
    if (pieces.empty() || pieces.back().mention != piece.mention) {
      pieces.push_back(std::move(piece));
    } else {  // the area has a tag of its own
      pieces.back().end = piece.end;
      pieces.back().text += piece.text;
    }
  }
  return pieces;
}

}  // namespace

ChatField::ChatField(Actions actions) : actions_(std::move(actions)) {
  setRoot(area_->root());
  on(text_, "changed", [this] { changed(); });
  const auto pasted = +[](GtkTextBuffer*, GtkTextTag* tag, GtkTextIter*, GtkTextIter*, ChatField* self) {
    if (mentionOf(tag)) self->changed();
  };
  g_signal_connect(text_, "apply-tag", G_CALLBACK(pasted), this);
  on(text_, "notify::cursor-position", actions_.caretMoved);
  const El view = GTK_WIDGET(area_->view());
  gtk_drag_dest_unset(view);    // paths of files would become text
  on(view, "destroy", [view] {  // GTK sets once more what can be dropped, and complains if nothing can
    gtk_drag_dest_set(view, GtkDestDefaults(0), nullptr, 0, GdkDragAction(0));
  });
  on(view, "paste-clipboard", [this, view] {
    // Stops GTK's own handler, so that paste() can first look for files.
    g_signal_stop_emission_by_name(view, "paste-clipboard");
    spawn(paste());
  });
  onEvent(view, "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });
  onEvent(view, "key-release-event", [this](GdkEvent*) { return enterIsHeld_ = false; });
  // If the focus leaves while Enter is down, its release may arrive elsewhere, and the next Enter
  // would be taken for a repeated one.
  onEvent(view, "focus-out-event", [this](GdkEvent*) { return enterIsHeld_ = false; });
}

/// The user's input method is asked first, because the key may end a word there.
bool ChatField::handleKey(GdkEventKey& key) {
  const bool isEnter =
      key.keyval == GDK_KEY_Return || key.keyval == GDK_KEY_KP_Enter || key.keyval == GDK_KEY_ISO_Enter;
  // The first press sets the flag and goes on; repeats end here, so holding Enter sends one
  // message and not many.
  if (isEnter && std::exchange(enterIsHeld_, true)) return true;
  // Other keys matter here only while somebody is being chosen. GTK handles the rest as usual,
  // input method included.
  if (!isEnter && !actions_.isChoosing()) return false;
  if (gtk_text_view_im_context_filter_keypress(view(), &key)) return true;
  const auto modifiers = GDK_SHIFT_MASK | GDK_MOD1_MASK | GDK_CONTROL_MASK | GDK_SUPER_MASK | GDK_META_MASK;
  const bool isModified = key.state & modifiers;
  // This has to come before submitting: a plain Enter picks the suggestion instead of sending the
  // message.
  if (!isModified && actions_.isChoosing() && actions_.choose(key.keyval)) return true;
  if (isEnter) isModified ? insert("\n") : actions_.submit();
  return isEnter;
}

/// Files from a file manager come as addresses, which GTK would paste as text.
Task<void> ChatField::paste() {
  GtkClipboard* clipboard = gtk_widget_get_clipboard(GTK_WIDGET(view()), GDK_SELECTION_CLIPBOARD);
  const Completer<std::vector<std::string>> answer;
  const auto received = +[](GtkClipboard*, char** uris, gpointer data) {
    const std::unique_ptr<Completer<std::vector<std::string>>> answer(
        static_cast<Completer<std::vector<std::string>>*>(data));
    answer->complete(filesAmong(uris));
  };
  // The callback owns this copy and deletes it after completing it. The local one stays with the
  // coroutine, which waits for the same answer.
  gtk_clipboard_request_uris(clipboard, received, new Completer<std::vector<std::string>>(answer));
  auto files = co_await answer.future();
  if (!files.empty()) {
    actions_.paste(std::move(files));
    co_return;
  }
  gtk_text_buffer_paste_clipboard(text_, clipboard, nullptr, TRUE);
  gtk_text_view_scroll_mark_onscreen(view(), gtk_text_buffer_get_insert(text_));
}

void ChatField::insert(const std::string& text) {
  gtk_text_buffer_delete_selection(text_, TRUE, TRUE);
  gtk_text_buffer_insert_at_cursor(text_, text.c_str(), -1);
  gtk_text_view_scroll_mark_onscreen(area_->view(), gtk_text_buffer_get_insert(text_));
}

void ChatField::changed() {
  if (filling_) return;
  // A mention that was edited becomes plain text: "@Anna" cut to "@Ann" no longer equals its shown
  // form and loses its tag. Removing a tag changes no characters, so the iterators of the later
  // pieces stay valid.
  for (const Piece& piece : piecesOf(text_))
    if (piece.mention && piece.text != mentionOf(piece.mention)->shown)
      gtk_text_buffer_remove_tag(text_, piece.mention, &piece.start, &piece.end);
  const std::string text = value();
  // Reports only a value that differs from the last one.
  if (std::exchange(shown_, text) != text) actions_.write(text);
}

std::string ChatField::value() const {
  std::string value;
  for (const Piece& piece : piecesOf(text_)) value += piece.mention ? mentionOf(piece.mention)->markup : piece.text;
  return value;
}

void ChatField::show(const std::string& text) {
  // A text that changed() has just reported comes back here from the draft. Filling the buffer
  // with it again would throw the caret to the end.
  if (std::exchange(shown_, text) == text) return;
  // Clearing and refilling emits "changed" for half-finished texts, which must not be written to
  // the draft.
  filling_ = true;
  gtk_text_buffer_set_text(text_, "", 0);
  GtkTextIter end;
  gtk_text_buffer_get_end_iter(text_, &end);
  for (const TextPiece& piece : splitAtMentions(text)) {
    if (piece.chatId.empty()) {
      gtk_text_buffer_insert(text_, &end, piece.text.c_str(), -1);
    } else {
      // The markup is made from the bare name, so the leading "@" is cut off: "@Ann" gives "Ann".
      insertMention(end, piece.text, mentionMarkup(piece.text.substr(1), piece.chatId));
    }
  }
  gtk_text_buffer_place_cursor(text_, &end);
  filling_ = false;
}

// Moves "at" behind the inserted text, so that the caller can go on from there. Each mention gets
// a tag of its own, which frees the attached data when it goes.
void ChatField::insertMention(GtkTextIter& at, const std::string& shown, const std::string& markup) {
  GdkRGBA colour{};
  gtk_style_context_lookup_color(gtk_widget_get_style_context(root()), "primary_light", &colour);
  GtkTextTag* tag = gtk_text_buffer_create_tag(text_, nullptr, "foreground-rgba", &colour, nullptr);
  g_object_set_data_full(G_OBJECT(tag), "mention", new ChosenMention{shown, markup},
                         [](gpointer mention) { delete static_cast<ChosenMention*>(mention); });
  gtk_text_buffer_insert_with_tags(text_, &at, shown.c_str(), -1, tag, nullptr);
}

std::optional<std::string> ChatField::typedMention() const {
  if (gtk_text_buffer_get_has_selection(text_)) return std::nullopt;
  GtkTextIter start, caret;
  gtk_text_buffer_get_start_iter(text_, &start);
  gtk_text_buffer_get_iter_at_mark(text_, &caret, gtk_text_buffer_get_insert(text_));
  return mentionBefore(textBetween(start, caret));
}

void ChatField::mention(const std::string& name, const std::string& chatId) {
  const auto typed = typedMention();
  if (!typed) return;
  gtk_text_buffer_begin_user_action(text_);
  GtkTextIter start, caret;
  gtk_text_buffer_get_iter_at_mark(text_, &caret, gtk_text_buffer_get_insert(text_));
  start = caret;
  // Goes back over the typed name and its "@", counted in characters and not in bytes. "Zoë" is
  // three characters, so the start moves back by four.
  gtk_text_iter_backward_chars(&start, int(g_utf8_strlen(typed->c_str(), -1)) + 1);
  gtk_text_buffer_delete(text_, &start, &caret);
  insertMention(start, "@" + name, mentionMarkup(name, chatId));
  // The deletion and both insertions leave the iterator valid at the place of the change. This
  // last one also emits "changed" once the mention has its tag, so the draft gets the markup.
  gtk_text_buffer_insert(text_, &start, " ", 1);
  gtk_text_buffer_end_user_action(text_);
}

}  // namespace app
