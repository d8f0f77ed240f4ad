// What the buttons of the home page and of the meeting lists do. Each takes the page or widget that
// asks, shows there how it went, and ends with it:
//
//   iconButton("videocam", texts.room_startMeeting, "",
//              [this, id] { return HomeActions::startScheduledMeeting(*this, id); })
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

struct HomeActions {
  // Start a meeting and open its lobby. While one is being started, all of them do nothing.
  static Task<void> startInstantMeeting(ui::Component& asking);
  static Task<void> startPersonalRoom(ui::Component& asking);
  static Task<void> startScheduledMeeting(ui::Component& asking, std::string meetingId);

  /// The meetings page, with what has been recorded.
  static void openRecordings();

  /// How the user's own room is set up.
  static void showRoomInfo(ui::Component& asking);

  static void copyMeetingId(ui::Component& asking);  ///< that of the user's own room
  static Task<void> copyInvitation(ui::Component& asking);
  static Task<void> sendInvitation(ui::Component& asking);  ///< by mail
  /// The join page, with the meeting whose code the camera sees.
  static Task<void> scanQrCode(ui::Component& asking);
  /// Asks first. Calls `gone` once the meeting is deleted.
  static Task<void> deleteMeeting(ui::Component& asking, std::string meetingId, std::function<void()> gone = nullptr);
};

}  // namespace app
