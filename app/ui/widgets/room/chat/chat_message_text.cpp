#include "ui/widgets/room/chat/chat_message_text.h"

#include <fmt/format.h>

#include "core/utils/text.h"
#include "providers/chat/mentions.h"
#include "providers/chat/message_text.h"
#include "ui/widgets/common/open_link.h"
#include "ui/widgets/common/paged_text.h"

using namespace ui;

namespace app {
namespace {

constexpr double kLineHeight = 1.375;

std::string escaped(const std::string& text) {
  const std::unique_ptr<char, void (*)(gpointer)> safe(g_markup_escape_text(text.c_str(), gssize(text.size())), g_free);
  return safe.get();
}

/// Without the characters that reverse the letters after them: a link could look like another one.
std::string inWrittenOrder(std::string text) {
  for (const std::string turn : {"\u202d", "\u202e"})
    for (std::size_t at = 0; (at = text.find(turn, at)) != text.npos;) text.erase(at, turn.size());
  return text;
}

/// Somebody who is mentioned sees it more strongly than the others.
std::string markupOfMention(const MessagePart& mention, const std::string& text, const ChatPlace& place, bool isMine) {
  const bool isMe = mention.chatId == place.myChatId;
  const Color color = isMine ? 0xFFFFFF : place.dark ? AppColors::primaryLight() : AppColors::primary();
  const int strength = isMine ? (isMe ? 32 : 20) : (isMe ? 20 : 12);
  return fmt::format(R"(<span weight="500" color="#{0:06x}" background="#{0:06x}" background_alpha="{1}%">{2}</span>)",
                     color & 0xFFFFFF, strength, text);
}

/// The markup of one page of the message: `page` is a range of the text as it is read. A link that is cut at its end
/// still leads to its whole address.
std::string markupOf(const std::vector<MessagePart>& parts, TextRange page, const ChatPlace& place, bool isMine) {
  std::string markup = "<span insert_hyphens=\"false\">";  // a long link has none where it is broken
  std::size_t at = 0;
  for (const MessagePart& part : parts) {
    const std::size_t start = std::exchange(at, at + part.text.size());
    const std::size_t begin = std::max(start, page.begin), end = std::min(at, page.end);
    if (begin >= end) continue;
    const std::string text = escaped(inWrittenOrder(part.text.substr(begin - start, end - begin)));
    if (part.kind == MessagePart::Kind::words) markup += numbersInOrder(text);
    if (part.kind == MessagePart::Kind::link) markup += "<a href=\"" + escaped(part.text) + "\">" + text + "</a>";
    if (part.kind == MessagePart::Kind::mention) markup += markupOfMention(part, text, place, isMine);
  }
  return markup + "</span>";
}

/// In one line.
std::string snippetOf(const ChatReplyPreview& quoted) {
  if (quoted.deleted) return texts.chat_deleted;
  if (quoted.contentType == "IMAGE") return texts.chat_typeImage;
  if (quoted.contentType == "VIDEO") return texts.chat_typeVideo;
  if (quoted.contentType == "AUDIO") return texts.chat_typeAudio;
  if (quoted.contentType == "FILE") return texts.chat_typeFile;
  return textInOneLine(quoted.content.value_or(""));
}

El markedText(const std::string& markup) {
  const El words = paragraph("", "chat-text").id("chat-text");
  auto* label = words.as<GtkLabel>();
  gtk_label_set_markup(label, markup.c_str());
  gtk_label_set_max_width_chars(label, -1);
  gtk_label_set_selectable(label, TRUE);
  gtk_label_set_track_visited_links(label, FALSE);
  const auto follow = +[](GtkLabel* label, const char* address, gpointer) -> gboolean {
    spawn(openLink(GTK_WIDGET(label), address));
    return TRUE;
  };
  g_signal_connect(label, "activate-link", G_CALLBACK(follow), nullptr);
  return words.lineHeight(kLineHeight);
}

}  // namespace

El chatMessageText(const std::string& content, const std::shared_ptr<const ChatPlace>& place, bool isMine) {
  const std::vector<MessagePart> parts = messageParts(content);
  std::string read;
  for (const MessagePart& part : parts) read += part.text;
  return pagedText(read, [=](TextRange page) { return markedText(markupOf(parts, page, *place, isMine)); });
}

El chatQuote(const ChatReplyPreview& quoted) {
  const El snippet = text(snippetOf(quoted), "chat-quoted").css("deleted", quoted.deleted);
  return column(1, {text(quoted.senderName, "chat-quoted-name"), snippet}).css("chat-quote");
}

}  // namespace app
