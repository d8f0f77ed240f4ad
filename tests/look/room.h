// The meeting room with people in it.
#pragma once

#include <set>

#include "look/people.h"
#include "providers/room/room_reconnect_controller.h"
#include "providers/room/shared_media_upload.h"
#include "toolkit/widgets/ui.h"

struct RoomSample {
  std::vector<media::ParticipantPtr> participants;
  bool speakerView = false;
  bool recording = false;
  bool whiteboard = false;
  std::set<std::string> raisedHands = {};
  std::vector<std::string> waiting = {};  // to be let in
  app::RoomState state = {};
  app::RoomReconnectStatus reconnect = {};
};
ui::El room(const RoomSample& sample);
/// The same in the mini window.
ui::El miniRoom(const RoomSample& sample);

/// This many people. Ten are different; then they repeat.
std::vector<media::ParticipantPtr> people(int count);
/// A video that all watch together.
ui::El sharedVideo();
ui::El uploadBar(const app::SharedMediaUploadState& state);
