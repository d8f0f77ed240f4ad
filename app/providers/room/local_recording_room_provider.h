// Who records this meeting on their own device: everybody in it may know.
#pragma once

#include <map>
#include <string>

#include "data/models/in_meeting_models.h"
#include "toolkit/state/provider.h"

namespace app {

struct LocalRecordingRoomState {
  std::map<std::string, std::string> recorders;  // names, by the identity on the media server

  bool anyoneRecording() const { return !recorders.empty(); }
  bool operator==(const LocalRecordingRoomState&) const = default;
};

/// The meeting's page asks the server once, and passes on what it tells from then on.
class LocalRecordingRoomNotifier : public StateNotifier<LocalRecordingRoomState> {
 public:
  LocalRecordingRoomNotifier() : StateNotifier({}) {}
  void seed(const LocalRecordingState& room) {
    LocalRecordingRoomState now;
    for (const auto& [chatId, identity, name] : room.recording)
      if (!identity.empty()) now.recorders[identity] = name;
    set(std::move(now));
  }
  void recorderStarted(const std::string& identity, const std::string& name) {
    update([&](auto& now) { now.recorders[identity] = name; });
  }
  void recorderStopped(const std::string& identity) {
    update([&](auto& now) { now.recorders.erase(identity); });
  }
  void clear() { set({}); }
};
inline Provider<LocalRecordingRoomNotifier> localRecordingRoomProvider{Keep::always};

}  // namespace app
