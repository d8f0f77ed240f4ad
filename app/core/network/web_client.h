#pragma once

#include "core/network/http_client.h"

namespace app {

/// For whole addresses on any host. They may be secret, and so it logs nothing.
inline Provider<HttpClient> webClientProvider{
    [] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = "", .log = false}); }, Keep::always};

}  // namespace app
