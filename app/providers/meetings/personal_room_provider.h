// The user's own room, which is always there, and whether somebody is in it.
#pragma once

#include "data/models/meeting_model.h"
#include "providers/auth/auth_provider.h"
#include "toolkit/async/latest.h"

namespace app {

class MeetingRepository;

struct PersonalRoom {
  std::optional<MeetingModel> room;  ///< stays when it can't be loaded again
  bool occupied = false, loading = false;
  std::string error;  ///< why the last load has failed
  bool operator==(const PersonalRoom&) const = default;
};

/// Loads the room whenever it comes on screen and whenever it may have changed. Asks who is in it only while it is on
/// screen.
class PersonalRoomNotifier : public StateNotifier<PersonalRoom> {
 public:
  explicit PersonalRoomNotifier(std::chrono::milliseconds pause = std::chrono::seconds(10));
  void setSeen(bool seen);
  void load() { spawn(fetch()); }

 private:
  std::string id() const;
  Task<void> fetch();
  Task<void> lookInside();

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const std::shared_ptr<MeetingRepository> meetings_;
  const std::chrono::milliseconds pause_;
  std::string loadedId_;
  Latest fetches_;
  bool seen_ = false;
  Timer again_;
  Subscription signIns_, changes_;
};
inline Provider<PersonalRoomNotifier> personalRoomProvider;

}  // namespace app
