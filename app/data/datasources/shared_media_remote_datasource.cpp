/*
 * Uploads a shared video and gets the address to play it from, both with the pass's chat token.
 * The key that an upload returns is what playbackUrl takes.
 */
#include "data/datasources/shared_media_remote_datasource.h"

#include "data/datasources/replies.h"

namespace app {

Task<Result<std::string>> SharedMediaRemoteDatasource::uploadVideo(MeetingPass pass, HttpPart file,
                                                                   std::shared_ptr<Transfer> transfer) {
  file.name = "file";
  const auto reply = co_await client_->upload({"/meetings/{}/shared-media/upload", pass.meetingId}, {file},
                                              {.chatToken = pass.chatToken, .transfer = std::move(transfer)});
  // An object without this text gives an empty key as a success, so callers have to test for empty
  // as well.
  co_return textIn(reply, "objectKey");
}

Task<Result<std::string>> SharedMediaRemoteDatasource::playbackUrl(MeetingPass pass, std::string key) {
  const auto reply = co_await client_->get({"/meetings/{}/shared-media/link", pass.meetingId},
                                           {.query = {{"key", key}}, .chatToken = pass.chatToken});
  co_return textIn(reply, "url");
}

}  // namespace app
