/*
 * Defines the chat records and the conversions between a draft, an attachment and what is sent.
 */
#include "data/models/chat_models.h"

#include "core/utils/json.h"
#include "data/records/define_record.h"

namespace app {

template <>
struct Codec<MentionedId> {
  static bool read(const Value& from, MentionedId& to, Reading) {
    const auto* text = from.as<std::string>();
    // A number becomes its JSON text, so 42 is kept as "42" and is also written back as a string.
    to.assign(text ? *text : toJsonText(from));
    return true;
  }
  static Value write(const MentionedId& from) { return std::string(from); }
};

DEFINE_RECORD(ChatReplyPreview)
DEFINE_RECORD(ChatAttachment)
DEFINE_RECORD(ChatAttachmentDraft)
DEFINE_RECORD(ChatMessageModel)
DEFINE_RECORD(ChatAttachmentLinks)
DEFINE_RECORD(ChatLinkPreview)
DEFINE_RECORD(ChatReader)
DEFINE_RECORD(ChatHistoryResult)

Value ChatAttachmentDraft::toWire() const {
  ChatAttachmentDraft file = *this;
  // Cleared on a copy, as toAttachment still needs the draft's addresses.
  file.url = file.downloadUrl = std::nullopt;
  return file.toJson();
}

ChatAttachment ChatAttachmentDraft::toAttachment() const {
  return {.fileName = fileName, .mimeType = mimeType, .sizeBytes = sizeBytes, .url = url, .downloadUrl = downloadUrl};
}

std::optional<std::string> ChatMessageModel::peerChatId(const std::string& me) const {
  // For me = "a", a message from "b" to "a" gives "b", and so does one from "a" to "b".
  return recipientChatId && senderChatId != me ? senderChatId : recipientChatId;
}

}  // namespace app
