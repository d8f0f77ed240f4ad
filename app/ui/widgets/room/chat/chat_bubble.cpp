/*
 * Builds the widget for one chat message from top to bottom: the quoted message, photos, other
 * files, the words, the edited mark and a link card. A deleted message ends early with a notice in
 * place of all these. Attachments are split in two: photos share one block, and the rest get a
 * tile each, added in portions.
 */
#include "ui/widgets/room/chat/chat_bubble.h"

#include "core/utils/text.h"
#include "providers/chat/message_text.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/paged_text.h"
#include "ui/widgets/room/chat/chat_file_tile.h"
#include "ui/widgets/room/chat/chat_film.h"
#include "ui/widgets/room/chat/chat_link_card.h"
#include "ui/widgets/room/chat/chat_message_text.h"
#include "ui/widgets/room/chat/chat_photos.h"
#include "ui/widgets/room/chat/chat_sound_bar.h"

using namespace ui;

namespace app {
namespace {

using Place = std::shared_ptr<const ChatPlace>;

constexpr int kWidth = 260, kGap = 4;
constexpr std::size_t kFilesAtOnce = 20;

El tileOf(const ChatAttachment& file, const Place& place, bool isPending) {
  if (file.isVideo()) return chatFilm(file, place->links);
  if (!file.isAudio()) return chatFileTile(file, place->links);
  // Until the server has the sound, it has another name: if it began to play now, it could not be stopped later.
  return chatSoundBar(place->sounds->of(file, place->links), file.fileName).enabled(!isPending);
}

/// Photos first, then the others in their order.
void addFiles(El content, const ChatRow& row, const Place& place) {
  // An image that has neither an id nor a url goes to the others, and so gets a plain file tile.
  std::vector<ChatAttachment> photos, others;
  for (const ChatAttachment& file : row.message->attachments)
    (file.isImage() && (file.id || file.url) ? photos : others).push_back(file);
  if (!photos.empty()) content.add(chatPhotos(photos, row.key, place));
  if (others.empty()) return;
  // The function keeps its own copies of the list and the place, because it outlives this call,
  // and counts in "shown" how far it has come. With 45 files, three calls add 20, 20 and 5 tiles,
  // and only the third returns false.
  content.add(paged(kGap, [others, place, isPending = row.message->pending, shown = std::size_t(0)](El tiles) mutable {
    const std::size_t end = std::min(shown + kFilesAtOnce, others.size());
    for (; shown < end; ++shown) tiles.add(tileOf(others[shown], place, isPending));
    return shown < others.size();
  }));
}

}  // namespace

El chatBubble(const ChatRow& row, const Place& place) {
  const ChatMessageModel& message = *row.message;
  const El content = column(kGap).css("chat-bubble").css("mine", row.isMine).css("pending", message.pending);
  content.css("private", message.recipientChatId.has_value());
  if (message.deleted) {
    content.add(ui::row(6, {icon("block", 14), paragraph(texts.chat_deleted)}).css("chat-deleted"));
    return atMost(kWidth, content);
  }
  if (message.replyTo) content.add(chatQuote(*message.replyTo));
  addFiles(content, row, place);
  const std::string words = trimmed(message.content);
  if (!words.empty()) content.add(chatMessageText(words, place, row.isMine));
  if (message.editedAt) content.add(text(texts.chat_edited, "chat-edited").align(kEnd));
  // Only a message without attachments gets a card, and only for its first link.
  const auto link = message.attachments.empty() ? firstLink(words) : std::nullopt;
  if (link) content.add(chatLinkCard(*link, *place));
  return atMost(kWidth, content);
}

}  // namespace app
