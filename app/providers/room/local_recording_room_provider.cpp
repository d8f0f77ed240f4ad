/*
 * Replaces all that was known with the service's full answer instead of merging it, and leaves out
 * entries without the key they are filed under.
 */
#include "providers/room/local_recording_room_provider.h"

#include "toolkit/name.h"

namespace app {

void LocalRecordingRoomNotifier::seed(const LocalRecordingState& told) {
  LocalRecordingRoomState room{.loaded = true, .seeded = true};
  for (const auto& [chatId, identity, name] : told.recording)
    if (!identity.empty()) room.recorders[identity] = plainName(name);
  for (const auto& [chatId, identity, name] : told.permitted)
    if (!chatId.empty()) room.permitted.insert(chatId);
  set(std::move(room));
}

}  // namespace app
