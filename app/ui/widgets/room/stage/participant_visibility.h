// Whom a meeting shows, and how much of their picture.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "media/room.h"
#include "media/view.h"
#include "providers/preferences/room_view_prefs_provider.h"

namespace app {

using Participants = std::vector<media::ParticipantPtr>;

bool isMuted(const media::Participant& participant);
/// Whether the others can hear them speak: a muted microphone may still notice its owner's voice.
bool showsAsSpeaking(const media::Participant& participant);
/// Sends any picture, be it the camera's or a screen.
bool hasLiveVideo(const media::Participant& participant);

/// Whose shared screen is on stage: the preferred one's if there are several. Null: nobody's.
media::ParticipantPtr activeScreenSharer(const Participants& participants, const std::string& preferredIdentity);

/// Without those whom the user hides. Anybody who presents or is pinned stays, and so does everybody if nobody would be
/// left.
Participants visibleUnderViewPrefs(const Participants& participants, const RoomViewPrefs& prefs,
                                   const std::string& sharerIdentity);

/// How much of a picture is lost when it fills an area of another shape (width / height).
double tileCropFraction(double a, double b);
/// Fills the tile, unless too much of the picture would be lost.
media::View::Fit videoFitFor(std::optional<double> videoAspect, double tileAspect);

}  // namespace app
