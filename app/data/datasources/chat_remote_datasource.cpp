/*
 * Requests a meeting's chat data with the pass's chat token and turns the JSON in the reply into
 * records. objectIn runs ahead of the parsers, so a list or a bare text ends as a failure instead
 * of a record. Uploading and unfurling then adjust what was read.
 */
#include "data/datasources/chat_remote_datasource.h"

#include "data/datasources/replies.h"

namespace app {

Task<Result<ChatHistoryResult>> ChatRemoteDatasource::getHistory(MeetingPass pass, std::optional<std::int64_t> sinceId,
                                                                 int limit) {
  ApiClient::Options options{.chatToken = pass.chatToken};
  // Without `sinceId` the parameter is left out altogether; only `limit` is sent then.
  if (sinceId) options.query.emplace_back("sinceId", std::to_string(*sinceId));
  options.query.emplace_back("limit", std::to_string(limit));
  const auto reply = co_await client_->get({"/meetings/{}/chat", pass.meetingId}, options);
  co_return andThen(objectIn(reply), ChatHistoryResult::fromJson);
}

Task<Result<ChatAttachmentDraft>> ChatRemoteDatasource::uploadAttachment(MeetingPass pass, HttpPart file) {
  file.name = "file";
  // Settled before the upload, so that the type sent is also the one the draft falls back to
  // below.
  if (file.contentType.empty()) file.contentType = "application/octet-stream";
  // The part is copied into the list, because `file` is still needed for the draft.
  const auto reply = co_await client_->upload({"/meetings/{}/chat/attachments", pass.meetingId}, {file},
                                              {.chatToken = pass.chatToken});
  auto draft = andThen(objectIn(reply), ChatAttachmentDraft::fromJson);
  if (draft && draft->fileName.empty()) draft->fileName = file.fileName;
  if (draft && draft->mimeType.empty()) draft->mimeType = file.contentType;
  co_return draft;
}

Task<Result<ChatAttachmentLinks>> ChatRemoteDatasource::getAttachmentLinks(MeetingPass pass,
                                                                           std::int64_t attachmentId) {
  const auto reply = co_await client_->get({"/meetings/{}/chat/attachments/{}/links", pass.meetingId, attachmentId},
                                           {.chatToken = pass.chatToken});
  co_return andThen(objectIn(reply), ChatAttachmentLinks::fromJson);
}

Task<Result<std::optional<ChatLinkPreview>>> ChatRemoteDatasource::unfurl(MeetingPass pass, std::string url) {
  const auto reply = co_await client_->get({"/meetings/{}/chat/unfurl", pass.meetingId},
                                           {.query = {{"url", url}}, .chatToken = pass.chatToken});
  co_return andThen(objectIn(reply), [](const Value& body) -> Result<std::optional<ChatLinkPreview>> {
    const Value* preview = body.at("preview");
    // A missing preview is a success without a value, whereas an object that can't be read as one
    // is a failure.
    if (!preview || !preview->as<ValueMap>()) return std::nullopt;
    const auto read = ChatLinkPreview::fromJson(*preview);
    if (!read) return std::unexpected(read.error());
    // An address or a site name alone isn't enough for a preview.
    const bool worthShowing = read->title || read->description || read->imageUrl;
    return worthShowing ? std::optional(*read) : std::nullopt;
  });
}

}  // namespace app
