// Who tells a client behind a router under which address it is seen.
#pragma once

#include <string>
#include <vector>

namespace media {

/// For the rooms that are joined from now on, as "stun:HOST:PORT". Unless there are none, they take the place of all
/// servers that the media server names, also of its relays. Main thread.
void useStunServers(std::vector<std::string> addresses);

}  // namespace media
