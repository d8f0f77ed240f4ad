// People in a meeting: who they are, and their cameras, in which they can move.
#pragma once

#include <thread>

#include "media/room.h"

struct PersonSample {
  std::string name;
  bool camera = true;
  bool muted = false;
  bool speaking = false;
  media::ConnectionQuality quality = media::ConnectionQuality::excellent;
  bool isPhone = false;
  bool encrypted = false;
  bool waiting = false;
};

/// The people as the room lists them: the first is the user. The same place in the list always has the same face.
std::vector<media::ParticipantPtr> meeting(const std::vector<PersonSample>& people);
/// The same person, and what they share.
media::ParticipantPtr sharing(const media::ParticipantPtr& participant, std::shared_ptr<media::VideoTrack> screen);
/// Somebody's screen with a document on it.
std::shared_ptr<media::VideoTrack> sharedScreen();

/// All their cameras give 30 pictures a second for as long as this lives, in the sizes that suit their tiles.
class Moving {
 public:
  explicit Moving(const std::vector<media::ParticipantPtr>& people);

 private:
  std::jthread thread_;
};
