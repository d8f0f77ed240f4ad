// The navigation guard: who may be where.
#pragma once

#include <optional>
#include <set>
#include <string>

namespace app {

/// What the guard must know about the session, the window and the meetings.
struct GuardState {
  bool loading = false;  ///< it is not yet known whether somebody is signed in
  bool signedIn = false;
  bool administrator = false;
  bool mustSetPassword = false;        ///< came through single sign-on and has no password yet
  std::string pendingMeeting;          ///< opened after signing in, in place of the home page
  int windowWidth = 0;                 ///< 0: not known
  std::set<std::string> leftMeetings;  ///< not entered again unless the user asks for it
};

/// Where to go instead of this path; none when the user may go there.
std::optional<std::string> redirect(const std::string& path, const GuardState& state);

/// The location where a navigation ends, after all redirects.
std::string resolveLocation(std::string location, const GuardState& state);

}  // namespace app
