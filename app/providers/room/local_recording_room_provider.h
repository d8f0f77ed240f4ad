// Who records this meeting on their own device, and who is allowed to. Everybody in the meeting may know.
#pragma once

#include <map>
#include <set>
#include <string>

#include "data/models/in_meeting_models.h"
#include "toolkit/state/provider.h"

namespace app {

struct LocalRecordingRoomState {
  std::map<std::string, std::string> recorders;  // names, by the identity on the media server
  std::set<std::string> permitted;               // chat ids of those whom a host lets record
  bool loaded = false;                           // something is known
  bool seeded = false;                           // everything is known

  bool anyoneRecording() const { return !recorders.empty(); }
  bool operator==(const LocalRecordingRoomState&) const = default;
};

/// The meeting's page fills it: first with the service's answer, then with each change that the service tells.
class LocalRecordingRoomNotifier : public StateNotifier<LocalRecordingRoomState> {
 public:
  LocalRecordingRoomNotifier() : StateNotifier({}) {}

  void seed(const LocalRecordingState& told);
  void recorderStarted(const std::string& identity, const std::string& name) {
    update([&](auto& now) { now.recorders[identity] = name, now.loaded = true; });
  }
  void recorderStopped(const std::string& identity) {
    update([&](auto& now) { now.recorders.erase(identity); });
  }
  void permissionChanged(const std::string& chatId, bool permitted) {
    update([&](auto& now) {
      if (permitted) now.permitted.insert(chatId);
      if (!permitted) now.permitted.erase(chatId);
      now.loaded = true;
    });
  }
  /// Another meeting begins.
  void clear() { set({}); }
};
inline Provider<LocalRecordingRoomNotifier> localRecordingRoomProvider{Keep::always};

}  // namespace app
