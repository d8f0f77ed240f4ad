// What the user chooses for their own room, while the form is open, and saving it.
#pragma once

#include "data/models/meeting_model.h"
#include "providers/auth/auth_provider.h"

namespace app {

class MeetingRepository;

struct PersonalRoomDraft {
  MeetingModel room;  ///< as it is to be, but for these two, which are as typed
  std::string id, passcode;
  std::string idError, passcodeError;
  bool saving = false;  ///< no second time, and no closing
  bool operator==(const PersonalRoomDraft&) const = default;
};

class PersonalRoomSettings : public StateNotifier<PersonalRoomDraft> {
 public:
  explicit PersonalRoomSettings(const MeetingModel& room);

  template <class Change>
  void edit(Change change) {
    update([&](PersonalRoomDraft& now) { change(now); });
  }
  /// Finishes also when the form is gone. Nothing: all is saved; else what to tell the user, if it isn't told at a
  /// field. What has been done until then stays done, and isn't done again.
  Task<std::optional<std::string>> save();
  const std::string& roomId() const { return stored_.meetingUuid; }

 private:
  bool check();
  Task<std::optional<std::string>> send();

  const std::shared_ptr<MeetingRepository> meetings_;
  MeetingModel stored_;  // as the service has it
};

}  // namespace app
