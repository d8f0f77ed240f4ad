// The request log of debug builds. Credentials never show in it.
#pragma once

#include "core/network/http_client.h"

namespace app {

void logRequest(const HttpRequest& request, const std::string& baseUrl);
void logReply(const HttpRequest& request, const std::string& baseUrl, const HttpReply& reply);
/// `reply`: null if there was none.
void logFailure(const HttpRequest& request, const std::string& baseUrl, const HttpReply* reply,
                const std::string& message);

}  // namespace app
