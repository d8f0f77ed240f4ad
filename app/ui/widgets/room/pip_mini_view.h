// What the meeting's page shows in the mini window: a title bar, the user and who spoke last, a few controls.
#pragma once

#include "core/utils/unseen.h"
#include "providers/chat/chat_people.h"
#include "providers/room/waiting_room_provider.h"
#include "ui/widgets/room/chat/file_drop.h"
#include "ui/widgets/room/stage/participant_tile.h"
#include "ui/widgets/shell/desktop_pip.h"

namespace app {

/// Moves the window, and leads back to the full one.
class PipTitleBar : public ui::Component {
 public:
  explicit PipTitleBar(ui::El recording);

 private:
  const std::shared_ptr<DesktopPip> pip_ = desktopPipProvider();
};

/// Lets a host admit who waits, the latest first.
class PipWaitingBanner : public ui::Component {
 public:
  explicit PipWaitingBanner(const std::string& meetingId);

 private:
  void show(const std::vector<WaitingParticipant>& waiting);
  Task<void> admit();

  const std::shared_ptr<WaitingRoomParticipantsNotifier> waiting_;
  ui::El text_;
  AsRead<std::string> latest_;
  Unseen moved_;
};

/// Takes files that are dropped on the mini window, for the conversation that the chat has open. Tells what becomes of
/// them.
class PipFiles : public ui::Component {
 public:
  explicit PipFiles(const std::string& meetingId);
  /// The meeting, on which they can be dropped.
  ui::El dropOn(ui::El meeting);

 private:
  FileDrop::Answer answer() const;
  Task<void> send(std::vector<std::string> files);
  void follow(const ChatState& chat);
  void tell(const char* icon, const std::string& what);

  const std::shared_ptr<DesktopPip> pip_ = desktopPipProvider();
  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;
  const ui::El icon_ = ui::icon("upload_file", 18), text_ = ui::paragraph("");
  ui::El line_;
  bool isLeaving_ = false;  // uploaded, but not yet in the chat
  Timer read_;
};

/// The user first, then the others: who spoke last comes before the rest.
Participants miniTiles(const Participants& participants, const std::vector<std::string>& latestSpeakers);

class PipTiles : public ui::Custom {
 public:
  void show(const RoomScene& scene);
  /// By sid.
  std::set<std::string> shown() const;

 protected:
  void layout(const GtkAllocation& area) override;

 private:
  void followSpeakers(const Participants& participants);

  std::vector<ParticipantTile*> tiles_;
  std::vector<std::string> latestSpeakers_;  // identities
  std::set<std::string> speaking_;
};

class PipControlStrip : public ui::Component {
 public:
  PipControlStrip(const std::string& meetingId, ui::Action onLeave);
};

}  // namespace app
