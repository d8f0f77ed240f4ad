// A meeting's chat, as far as it goes by REST: what was said before, files and links. What is said
// now travels on the realtime channel.
#pragma once

#include "core/network/api_client.h"
#include "data/models/chat_models.h"
#include "data/models/in_meeting_models.h"

namespace app {

class ChatRemoteDatasource : public Lifetime {
 public:
  explicit ChatRemoteDatasource(std::shared_ptr<ApiClient> client = apiClientProvider()) : client_(std::move(client)) {}

  /// The latest messages, or those after `sinceId`.
  Task<Result<ChatHistoryResult>> getHistory(MeetingPass pass, std::optional<std::int64_t> sinceId = {},
                                             int limit = 200);
  /// `file` needs no `name`, and no `contentType` if that is unknown.
  Task<Result<ChatAttachmentDraft>> uploadAttachment(MeetingPass pass, HttpPart file);
  Task<Result<ChatAttachmentLinks>> getAttachmentLinks(MeetingPass pass, std::int64_t attachmentId);
  /// None if the page says nothing worth showing.
  Task<Result<std::optional<ChatLinkPreview>>> unfurl(MeetingPass pass, std::string url);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<ChatRemoteDatasource> chatRemoteDatasourceProvider{Keep::always};

}  // namespace app
