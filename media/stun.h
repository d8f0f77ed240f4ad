// STUN servers tell a client behind a router under which address others see it.
#pragma once

#include <string>
#include <vector>

namespace media {

/// Sets the servers for the rooms that are joined from now on, as "stun:HOST:PORT". If there are any, they take the
/// place of all servers that the media server names, also of its relays. Main thread.
void useStunServers(std::vector<std::string> addresses);

}  // namespace media
