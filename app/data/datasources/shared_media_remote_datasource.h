// Video files that the people in a meeting watch together.
#pragma once

#include "core/network/api_client.h"
#include "data/models/in_meeting_models.h"

namespace app {

class SharedMediaRemoteDatasource : public Lifetime {
 public:
  explicit SharedMediaRemoteDatasource(std::shared_ptr<ApiClient> client = apiClientProvider())
      : client_(std::move(client)) {}

  /// The key under which the service keeps the file. `file` needs no `name`.
  Task<Result<std::string>> uploadVideo(MeetingPass pass, HttpPart file, std::shared_ptr<Transfer> transfer = nullptr);
  /// The address from which to play it; empty if there is none.
  Task<Result<std::string>> playbackUrl(MeetingPass pass, std::string key);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<SharedMediaRemoteDatasource> sharedMediaRemoteDatasourceProvider{Keep::always};

}  // namespace app
