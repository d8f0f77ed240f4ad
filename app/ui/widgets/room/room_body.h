// What fills the middle of the meeting's page: people, somebody's screen, or why there are none.
#pragma once

#include "providers/room/room_reconnect_controller.h"
#include "providers/whiteboard/whiteboard_drawing.h"
#include "ui/widgets/room/pip_mini_view.h"
#include "ui/widgets/room/room_message.h"
#include "ui/widgets/room/screen_share/presentation_layout.h"
#include "ui/widgets/room/shared_media/shared_media_layout.h"
#include "ui/widgets/room/stage/participant_grid.h"
#include "ui/widgets/room/stage/speaker_layout.h"
#include "ui/widgets/room/whiteboard/whiteboard_layout.h"

namespace app {

class RoomBody : public ui::Component {
 public:
  struct Actions {
    ui::Action rejoin, leave;
    std::function<void(std::set<std::string>)> showsPeople;  // by sid; only they need to be received
  };
  RoomBody(std::string meetingId, Actions actions);
  void show(const RoomState& room, const RoomReconnectStatus& reconnect, const RoomScene& scene, bool speakerView);

 private:
  /// What is shown now. Any other content is built anew.
  enum class Content { none, message, joining, mini, whiteboard, presentation, sharedMedia, speaker, gallery };
  bool change(Content content);
  void keepSharedMedia(bool isThere);
  void showEverybody(const RoomScene& scene);
  void tellVisible(std::set<std::string> sids);

  const std::string meetingId_;
  const Actions actions_;
  const std::shared_ptr<WhiteboardDrawing> hand_ =
      whiteboardDrawingProvider(meetingId_);  // keeps the tools for the next board
  const std::shared_ptr<DesktopPip> pip_ = desktopPipProvider();
  Content content_ = Content::none;
  ui::El place_;                              // holds what `content_` names
  SharedMediaLayout* sharedMedia_ = nullptr;  // also kept while the mini window hides it, so that it plays on
  std::set<std::string> visible_;
  std::string viewed_;  // whose screen was last on stage: each fills the whole screen by itself only once
  RoomMessageView* message_;
  PipTiles* mini_;
  WhiteboardLayout* whiteboard_;
  PresentationLayout* presentation_;
  SpeakerLayout* speaker_;
  ParticipantGrid* gallery_;
};

}  // namespace app
