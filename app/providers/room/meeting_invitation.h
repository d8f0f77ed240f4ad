// What somebody else needs to join a meeting. Holds its passcode: never log it.
#pragma once

#include <string>
#include <vector>

#include "data/models/meeting_model.h"
#include "toolkit/state/provider.h"

namespace app {

/// What the user typed to get in: guests aren't told the passcode otherwise.
inline Provider<ValueNotifier<std::string>, std::string> typedPasscodeProvider{
    [](const std::string&) { return std::make_shared<ValueNotifier<std::string>>(); }};

struct MeetingInvitation {
  std::string title, id, link;
  std::string passcode, host;              ///< empty if there is none, or it isn't known
  std::vector<std::string> dialInNumbers;  ///< for those who come by telephone
  std::string phonePin;                    ///< with them; they type it and a "#"

  /// All of it, to be sent to somebody.
  std::string text() const;
  bool operator==(const MeetingInvitation&) const = default;
};

/// As far as the meeting's details are loaded; before that, as far as it is `known`.
MeetingInvitation invitationTo(const std::string& meetingId, const std::optional<MeetingModel>& known = std::nullopt);

}  // namespace app
