#include "providers/room/local_recording_room_provider.h"

#include "data/repositories/meeting_repository.h"

namespace app {

static LocalRecordingRoomState stateFrom(const LocalRecordingState& told) {
  LocalRecordingRoomState room{.loaded = true};
  for (const auto& [chatId, identity, name] : told.recording)
    if (!identity.empty()) room.recorders[identity] = name;
  for (const auto& [chatId, identity, name] : told.permitted)
    if (!chatId.empty()) room.permitted.insert(chatId);
  return room;
}

Task<void> LocalRecordingRoomNotifier::learn(MeetingPass pass) {
  const int question = ++question_;
  for (std::size_t failures = 0;; ++failures) {
    const auto told = co_await meetingRepositoryProvider()->localRecordingState(pass);
    if (question != question_) co_return;
    if (told) co_return set(stateFrom(*told));
    g_message("[localrec] state seed failed: %s", told.error().message.c_str());
    if (failures == pauses_.size()) co_return;
    co_await sleepFor(pauses_[failures]);
    if (question != question_) co_return;
  }
}

}  // namespace app
