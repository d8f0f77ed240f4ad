// What the user chooses for their own room, while the form is open, and saving it.
#pragma once

#include "data/models/meeting_model.h"
#include "providers/auth/auth_provider.h"

namespace app {

class MeetingRepository;

struct PersonalRoomDraft {
  MeetingModel room;  ///< as it is to be saved, but for the two below, which are as typed
  std::string id, passcode;
  std::string idError, passcodeError;
  bool saving = false;  ///< something is being sent: the form can't be sent again or closed
  bool operator==(const PersonalRoomDraft&) const = default;
};

class PersonalRoomSettings : public StateNotifier<PersonalRoomDraft> {
 public:
  explicit PersonalRoomSettings(const MeetingModel& room);

  template <class Change>
  void edit(Change change) {
    update([&](PersonalRoomDraft& now) { change(now); });
  }
  /// Finishes even if the form is closed. None if all is saved; otherwise what to tell the user, or an empty text if a
  /// field tells it. Whatever was saved before a failure stays saved, and isn't sent again.
  Task<std::optional<std::string>> save();
  /// Whether something would be lost if the form was closed now.
  bool isDirty() const;
  const std::string& roomId() const { return stored_.meetingUuid; }

 private:
  bool check();
  Task<std::optional<std::string>> send();

  const std::shared_ptr<MeetingRepository> meetings_;
  MeetingModel stored_;  // as the service has it
  const PersonalRoomDraft opened_ = state();
};

}  // namespace app
