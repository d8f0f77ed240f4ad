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

/// From the end of the file's name.
std::string mimeTypeOf(const std::string& file);

/// What lets the user read a meeting's chat: in a meeting its token, else who they are.
MeetingPass chatPass(const std::string& meetingId);

/// Why a file can't be opened, for people.
std::string fileFailure(const ApiException& failure);
/// They may not see it any more; all else may be better a moment later.
bool isRefusal(const ApiException& failure);

class ChatLinks : public Lifetime {
 public:
  explicit ChatLinks(std::string meetingId);

  /// Always new ones: they hold for a while only.
  Task<Result<ChatAttachmentLinks>> of(ChatAttachment attachment);
  /// What a page says of itself, if anything. Asked for once, however often its message comes into sight.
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
