#pragma once

#include "core/network/http_client.h"

namespace app {

/// For full addresses on any host. It logs nothing, as they may be secret.
inline Provider<HttpClient> webClientProvider{
    [] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = "", .log = false}); }, Keep::always};

}  // namespace app
