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
  std::string phonePin;                    ///< typed by them, with a "#" after it

  /// The whole invitation as a text to send.
  std::string text() const;
  bool operator==(const MeetingInvitation&) const = default;
};

/// From the meeting's details; until they are loaded, from what is `known`.
MeetingInvitation invitationTo(const std::string& meetingId, const std::optional<MeetingModel>& known = std::nullopt);

}  // namespace app
