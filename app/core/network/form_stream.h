// The body of a multipart form. Files are read while it is sent, so that a film takes no memory.
#pragma once

#include <gio/gio.h>

#include <memory>

#include "core/network/http_client.h"

namespace app {

struct FormBody {
  std::string contentType;
  std::shared_ptr<GInputStream> stream;
  std::int64_t length = 0;
};
/// Null as its stream if a file can't be read.
FormBody formBody(const std::vector<HttpPart>& parts);

}  // namespace app
