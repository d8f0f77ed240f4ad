/*
 * Helps the chat with attachments and links: it derives content types from file names, words
 * failures for the user, and fetches attachment addresses and link previews. ChatLinks builds a
 * new pass for each request, so that it carries the chat token the room holds at that moment.
 * Attachment addresses are filtered before they are returned, while previews are kept for each
 * link.
 */
#include "providers/chat/chat_files.h"

#include <filesystem>

#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "data/datasources/chat_remote_datasource.h"
#include "l10n/texts.h"
#include "providers/room/room_provider.h"
#include "services/api_error_text.h"

namespace app {

std::string mimeTypeOf(const std::string& file) {
  static const std::map<std::string, const char*> types = {
      {".jpg", "image/jpeg"},
      {".jpeg", "image/jpeg"},
      {".png", "image/png"},
      {".gif", "image/gif"},
      {".webp", "image/webp"},
      {".heic", "image/heic"},
      {".mp4", "video/mp4"},
      {".mov", "video/quicktime"},
      {".mp3", "audio/mpeg"},
      {".m4a", "audio/mp4"},
      {".wav", "audio/wav"},
      {".pdf", "application/pdf"},
      {".doc", "application/msword"},
      {".docx", "application/vnd.openxmlformats-officedocument.wordprocessingml.document"},
      {".xls", "application/vnd.ms-excel"},
      {".xlsx", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"},
      {".ppt", "application/vnd.ms-powerpoint"},
      {".pptx", "application/vnd.openxmlformats-officedocument.presentationml.presentation"},
      {".zip", "application/zip"},
      {".txt", "text/plain"},
  };
  // Only the last extension counts, in lower case: "Photo.JPG" gives ".jpg" and so image/jpeg.
  // "notes" has none and gets the general binary type.
  const auto type = types.find(lowerCase(std::filesystem::path(file).extension()));
  return type == types.end() ? "application/octet-stream" : type->second;
}

MeetingPass chatPass(const std::string& meetingId) {
  const auto room = roomNotifierProvider();
  const auto& token = room->state().token;
  // The room's token is used only for the meeting the room is in. For another meeting the pass
  // carries an empty one.
  const bool isThere = token && room->state().meetingUuid == meetingId;
  return {.meetingId = meetingId, .chatToken = isThere ? token->chatToken.value_or("") : ""};
}

bool isRefusal(const ApiException& failure) { return failure.status == 403 || failure.status == 404; }

std::string fileFailure(const ApiException& failure) {
  return isRefusal(failure) ? texts.chat_accessDenied : apiErrorText(failure);
}

ChatLinks::ChatLinks(std::string meetingId)
    : meetingId_(std::move(meetingId)), chats_(chatRemoteDatasourceProvider()) {}

Task<Result<ChatAttachmentLinks>> ChatLinks::of(ChatAttachment attachment) {
  // While the message is still being sent, the address is known from the upload.
  Result<ChatAttachmentLinks> links =
      ChatAttachmentLinks{.viewUrl = attachment.url,
                          .downloadUrl = attachment.downloadUrl ? attachment.downloadUrl : attachment.url,
                          .thumbnailUrl = attachment.thumbnailUrl};
  // The service's answer replaces the whole result, so if it fails, the addresses from the upload
  // are not used instead.
  if (attachment.id) links = co_await chats_->getAttachmentLinks(chatPass(meetingId_), *attachment.id);
  if (!links) co_return links;
  // The addresses come from outside, and a player would open the user's own files, too.
  for (auto* address : {&links->viewUrl, &links->downloadUrl, &links->thumbnailUrl}) {
    const auto uri = Uri::parse(address->value_or(""));
    if (!uri || !uri->isWeb() || uri->host.empty()) address->reset();
  }
  co_return links;
}

Task<std::optional<ChatLinkPreview>> ChatLinks::preview(std::string url) {
  auto known = previews_.find(url);
  // The running request is stored, not its answer, so a second call for the same link joins the
  // first instead of asking again.
  if (known == previews_.end()) known = previews_.emplace(url, start(ask(url))).first;
  co_return co_await Future(known->second);
}

Task<ChatLinks::Preview> ChatLinks::ask(std::string url) {
  const auto preview = co_await chats_->unfurl(chatPass(meetingId_), url);
  // A failure looks the same as a link without a preview. As the result is kept, later calls for
  // that link get the same empty answer.
  co_return preview ? *preview : std::nullopt;
}

}  // namespace app
