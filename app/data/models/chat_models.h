// The chat of a meeting.
#pragma once

#include "data/records/record.h"

namespace app {

/// The message that another one answers.
struct ChatReplyPreview {
  RECORD(ChatReplyPreview);
  FIELD(std::optional<std::int64_t>, id);
  FIELD(std::string, senderName, "Participant");
  FIELD(std::optional<std::string>, content);
  FIELD(std::string, contentType, "TEXT");
  FIELD(bool, deleted, false);
};

struct ChatAttachment {
  RECORD(ChatAttachment);
  FIELD(std::optional<std::int64_t>, id);
  FIELD(std::string, fileName, "file");
  FIELD(std::optional<std::string>, mimeType);
  FIELD(std::optional<std::int64_t>, sizeBytes);
  FIELD(std::optional<std::int64_t>, width);
  FIELD(std::optional<std::int64_t>, height);
  FIELD(std::optional<std::int64_t>, durationMs);
  FIELD(std::optional<std::string>, thumbnailUrl);
  FIELD(std::optional<std::string>, url);  ///< where it is looked at
  FIELD(std::optional<std::string>, downloadUrl);

  bool isImage() const { return mimeType && mimeType->starts_with("image/"); }
  bool isVideo() const { return mimeType && mimeType->starts_with("video/"); }
  bool isAudio() const { return mimeType && mimeType->starts_with("audio/"); }
};

/// A file that was uploaded and waits to be sent with a message.
struct ChatAttachmentDraft {
  RECORD(ChatAttachmentDraft);
  FIELD(std::string, objectKey);
  FIELD(std::string, fileName, "");
  FIELD(std::string, mimeType, "");
  FIELD(std::optional<std::int64_t>, sizeBytes);
  FIELD(std::optional<std::int64_t>, width);
  FIELD(std::optional<std::int64_t>, height);
  FIELD(std::optional<std::string>, thumbnailKey);
  FIELD(std::optional<std::string>, url);
  FIELD(std::optional<std::string>, downloadUrl);

  /// What a message carries: the file without its addresses.
  Value toWire() const;
  /// As the message shows it until the server has sent its own.
  ChatAttachment toAttachment() const;
  bool isImage() const { return mimeType.starts_with("image/"); }
};

/// Whom a message mentions; the id may also travel as a number.
struct MentionedId : std::string {
  using std::string::string;
};

struct ChatMessageModel {
  RECORD(ChatMessageModel);
  FIELD(std::optional<std::int64_t>, id);  ///< rises from message to message
  FIELD(std::string, meetingUuid, "");
  FIELD(std::string, senderChatId, "");
  FIELD(std::string, senderName, "Participant");
  FIELD(std::optional<std::string>, recipientChatId);  ///< of a private message
  FIELD(std::string, content, "");
  FIELD(std::string, messageType, "CHAT");       ///< or "SYSTEM"
  FIELD(std::string, contentType, "TEXT");       ///< or "IMAGE", "FILE" if something is attached
  FIELD(std::optional<std::string>, eventType);  ///< what the system tells: "MEETING_STARTED"
  FIELD(std::optional<std::string>, clientMessageId);
  LENIENT_FIELD(std::optional<Time>, editedAt);
  FIELD(bool, deleted, false);
  LENIENT_FIELD(std::optional<ChatReplyPreview>, replyTo);
  LENIENT_FIELD(std::vector<MentionedId>, mentions);
  LENIENT_FIELD(std::vector<ChatAttachment>, attachments);
  LENIENT_FIELD(std::optional<Time>, sentAt);
  LENIENT_FIELD(std::optional<Time>, pinnedAt);
  FIELD(std::optional<std::string>, pinnedByName);
  FIELD(bool, bookmarked, false);
  FIELD(std::optional<std::int64_t>, breakoutRoomId);
  bool pending = false;  ///< only this client has it so far
  std::string refusal;   ///< why a pending one is not sent, and never will be

  bool isOnItsWay() const { return pending && refusal.empty(); }
  bool isSystem() const { return messageType == "SYSTEM"; }
  /// With whom a private message is shared, seen by `me`; none if it is for everyone.
  std::optional<std::string> peerChatId(const std::string& me) const;
};

/// Where to see an attachment, and from where to save it. The addresses hold for a while only.
struct ChatAttachmentLinks {
  RECORD(ChatAttachmentLinks);
  FIELD(std::optional<std::string>, viewUrl);
  FIELD(std::optional<std::string>, downloadUrl);
  FIELD(std::optional<std::string>, thumbnailUrl);
};

/// What a page says of itself, shown below a link to it.
struct ChatLinkPreview {
  RECORD(ChatLinkPreview);
  FIELD(std::optional<std::string>, url);
  FIELD(std::optional<std::string>, title);
  FIELD(std::optional<std::string>, description);
  FIELD(std::optional<std::string>, imageUrl);
  FIELD(std::optional<std::string>, siteName);
};

/// How far someone has read.
struct ChatReader {
  RECORD(ChatReader);
  FIELD(std::string, chatId, "");
  FIELD(std::optional<std::string>, name);
  FIELD(std::int64_t, lastReadMessageId, 0);
};

struct ChatHistoryResult {
  RECORD(ChatHistoryResult);
  LENIENT_FIELD(std::vector<ChatMessageModel>, messages);
  LENIENT_FIELD(std::vector<ChatReader>, readState);
};

}  // namespace app
