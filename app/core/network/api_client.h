// The meeting service's REST API. Everything the client asks of the service goes through here.
//
//   const auto reply = co_await client->post({"/meetings/{}/start", meetingId});
//   if (!reply) ...apiErrorText(reply.error())...
#pragma once

#include "core/network/api_path.h"
#include "core/network/session.h"

namespace app {

/// Requests carry the session's token, which is renewed when it has expired. A failure of an earlier
/// session has the code "session_over" and is best ignored.
class ApiClient : public Lifetime {
 public:
  explicit ApiClient(std::shared_ptr<HttpClient> http = httpClientProvider(),
                     std::shared_ptr<Session> session = sessionProvider());

  struct Options {
    HttpRequest::Pairs query;
    std::string chatToken;  ///< what lets a guest act in a meeting; sent if not empty
    std::shared_ptr<Transfer> transfer;
  };
  Task<Result<Value>> get(ApiPath path, Options options = {});
  Task<Result<Value>> post(ApiPath path, Value body = {}, Options options = {});
  Task<Result<Value>> put(ApiPath path, Value body, Options options = {});
  Task<Result<Value>> remove(ApiPath path, Value body = {}, Options options = {});
  Task<Result<Value>> upload(ApiPath path, std::vector<HttpPart> parts, Options options = {});
  /// The reply as it comes: a picture, a table.
  Task<Result<std::string>> download(ApiPath path, Options options = {});
  /// The same into a file: for what is too large to be held in memory.
  Task<Result<>> downloadTo(std::string file, ApiPath path, Options options = {});

 private:
  Task<Result<Value>> sendForJson(HttpRequest request, Options options);
  Task<Result<HttpReply>> send(HttpRequest request, Options options);

  const std::shared_ptr<HttpClient> http_;
  const std::shared_ptr<Session> session_;
};

inline Provider<ApiClient> apiClientProvider{Keep::always};

}  // namespace app
