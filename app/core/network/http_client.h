// One exchange with the meeting service over HTTP. Nothing here knows who is signed in; calls of
// the service go through core/network/api_client.h.
#pragma once

#include <chrono>
#include <memory>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

#include "config/env_config.h"
#include "core/errors/api_exception.h"
#include "toolkit/async/task.h"
#include "toolkit/state/provider.h"

namespace app {

class KeptConnections;

/// One file of a multipart form.
struct HttpPart {
  std::string name, fileName, contentType;
  std::shared_ptr<const std::string> data;  ///< null if the content is in a file:
  std::string file;                         ///< read while it is sent, as it may be a whole film
};

/// Lets whoever began a long request follow its progress and end it.
struct Transfer {
  ValueNotifier<double> sent;  ///< how much of it has gone out, from 0 to 1
  std::stop_source stop;       ///< ends it at once
};

struct HttpRequest {
  using Pairs = std::vector<std::pair<std::string, std::string>>;

  const char* method = "GET";
  std::string path;  ///< below the client's base address
  Pairs query;
  Pairs headers;
  Value body;                    ///< sent as JSON unless null
  std::vector<HttpPart> parts;   ///< sent as a multipart form if there are any
  std::string saveTo;            ///< a file for the reply's data, which may be large; there once it is whole
  std::size_t limit = 32 << 20;  ///< for a reply that is kept in memory, in bytes after unpacking
  std::shared_ptr<Transfer> transfer;
};

struct HttpReply {
  int status = 0;
  HttpRequest::Pairs headers;
  std::string data;
  Value json() const;  ///< null for an empty reply; a text as it is if it is not JSON
};

class HttpClient : public Lifetime {
 public:
  struct Options {
    std::string baseUrl = EnvConfig::current().apiBaseUrl;
    std::chrono::milliseconds silence = std::chrono::seconds(30);  ///< longest wait without progress
    std::chrono::milliseconds whole = std::chrono::seconds(60);    ///< for each 64 KB that are kept in memory
    bool log = EnvConfig::current().enableHttpLogging;
  };
  HttpClient() : HttpClient(Options{}) {}
  explicit HttpClient(Options options);

  /// A reply with a status from 200 to 299. Everything else is a failure that says why.
  Task<Result<HttpReply>> send(HttpRequest request);

 private:
  const Options options_;
  const std::shared_ptr<KeptConnections> connections_;
};

inline Provider<HttpClient> httpClientProvider{Keep::always};

}  // namespace app
