// Files and links in the messages of a meeting.
//
//   const auto links = co_await chatLinksProvider(meetingId)->of(attachment);
#pragma once

#include <map>

#include "data/models/chat_models.h"
#include "data/models/in_meeting_models.h"
#include "toolkit/state/provider.h"

namespace app {

class ChatRemoteDatasource;

/// By the extension of the file's name.
std::string mimeTypeOf(const std::string& file);

/// What lets the user read a meeting's chat: their token while they are in it, otherwise their sign-in.
MeetingPass chatPass(const std::string& meetingId);

/// Why a file can't be opened, for people.
std::string fileFailure(const ApiException& failure);
/// Whether the user may not see it any more. Any other failure may be over a moment later.
bool isRefusal(const ApiException& failure);

class ChatLinks : public Lifetime {
 public:
  explicit ChatLinks(std::string meetingId);

  /// Asks for new links each time, as they are valid only for a while.
  Task<Result<ChatAttachmentLinks>> of(ChatAttachment attachment);
  /// What a page says about itself, if anything. The service is asked only once, however often the message comes into
  /// sight.
  Task<std::optional<ChatLinkPreview>> preview(std::string url);

 private:
  using Preview = std::optional<ChatLinkPreview>;
  Task<Preview> ask(std::string url);

  const std::string meetingId_;
  const std::shared_ptr<ChatRemoteDatasource> chats_;
  std::map<std::string, Future<Preview>> previews_;
};
inline Provider<ChatLinks, std::string> chatLinksProvider;

}  // namespace app
