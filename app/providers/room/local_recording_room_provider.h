// Who records this meeting on their own device, and who may: everybody in it may know.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "data/models/in_meeting_models.h"
#include "toolkit/state/provider.h"

namespace app {

struct LocalRecordingRoomState {
  std::map<std::string, std::string> recorders;  // names, by the identity on the media server
  std::set<std::string> permitted;               // chat ids of those whom a host lets record
  bool loaded = false;                           // the service has told

  bool anyoneRecording() const { return !recorders.empty(); }
  bool operator==(const LocalRecordingRoomState&) const = default;
};

/// The meeting's page has the service asked, and passes on what it tells from then on.
class LocalRecordingRoomNotifier : public StateNotifier<LocalRecordingRoomState> {
 public:
  using Pauses = std::vector<std::chrono::milliseconds>;
  explicit LocalRecordingRoomNotifier(Pauses beforeNextTry = {std::chrono::seconds(3), std::chrono::seconds(10)})
      : StateNotifier({}), pauses_(std::move(beforeNextTry)) {}

  /// Asks the service, and again where it doesn't answer. The latest call counts.
  Task<void> learn(MeetingPass pass);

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
  void clear() {
    ++question_;
    set({});
  }

 private:
  const Pauses pauses_;
  int question_ = 0;
};
inline Provider<LocalRecordingRoomNotifier> localRecordingRoomProvider{Keep::always};

}  // namespace app
