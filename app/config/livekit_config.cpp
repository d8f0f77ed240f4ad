/*
 * Supplies the default media settings, with STUN addresses made from the build's list of hosts.
 */
#include "config/livekit_config.h"

#include <algorithm>
#include <sstream>

namespace app {

const LiveKitConfig& LiveKitConfig::defaults() {
  static const LiveKitConfig config{.stunServers = stunAddresses(STUN_SERVERS)};
  return config;
}

std::vector<std::string> stunAddresses(std::string hosts) {
  std::ranges::replace(hosts, ',', ' ');
  std::istringstream words(hosts);
  std::vector<std::string> addresses;
  // "a.org, b.org:3478" gives "stun:a.org:19302" and "stun:b.org:3478"; doubled commas or spaces
  // add nothing.
  for (std::string host; words >> host;) addresses.push_back("stun:" + host + (host.contains(':') ? "" : ":19302"));
  return addresses;
}

}  // namespace app
