/*
 * Works out from a participant's publications and flags who is muted, speaking or sending video,
 * who presents, and whom the view preferences leave visible. The functions keep no state and build
 * on each other. The filter looks up the sharer once, then asks for live video where nothing has
 * settled the case before. The last two functions compare shapes to choose between cropping a
 * picture and showing it whole.
 */
#include "ui/widgets/room/stage/participant_visibility.h"

#include <algorithm>
#include <cmath>

namespace app {

using media::Participant;
using media::Publication;
using media::Source;

bool isMuted(const Participant& participant) {
  // Somebody who has published no microphone counts as muted too.
  const auto* microphone = participant.find(Source::microphone);
  return !microphone || microphone->muted;
}

bool showsAsSpeaking(const Participant& participant) { return participant.speaking && !isMuted(participant); }

bool hasLiveVideo(const Participant& participant) {
  return std::ranges::any_of(participant.publications,
                             [](const Publication& sent) { return sent.isVideo && !sent.muted; });
}

media::ParticipantPtr activeScreenSharer(const Participants& participants, const std::string& preferredIdentity) {
  media::ParticipantPtr first;
  for (const auto& participant : participants) {
    const auto* screen = participant->find(Source::screen);
    // A paused share does not count, not even the preferred person's. Otherwise the first sharer
    // in list order wins.
    if (!screen || screen->muted) continue;
    if (participant->identity == preferredIdentity) return participant;
    if (!first) first = participant;
  }
  return first;
}

Participants visibleUnderViewPrefs(const Participants& participants, const RoomViewPrefs& prefs,
                                   const std::string& sharerIdentity) {
  if (!prefs.hideSelfView && !prefs.hideNonVideo) return participants;
  const auto sharer = activeScreenSharer(participants, sharerIdentity);
  auto visible = participants;
  std::erase_if(visible, [&](const auto& participant) {
    // Comes first, so that pinning or presenting outweighs both ways of hiding, even for the
    // user's own tile.
    if (participant == sharer || prefs.isPinned(participant->identity)) return false;
    if (prefs.hideSelfView && participant->isLocal) return true;
    return prefs.hideNonVideo && !hasLiveVideo(*participant) && !participant->isPhone;
  });
  return visible.empty() ? participants : visible;
}

double tileCropFraction(double a, double b) {
  // An unknown or empty size counts as no loss, which leads to cover.
  if (!std::isfinite(a) || !std::isfinite(b) || a <= 0 || b <= 0) return 0;
  return 1 - std::min(a, b) / std::max(a, b);
}

media::View::Fit videoFitFor(std::optional<double> videoAspect, double tileAspect) {
  // A 16:9 picture in a square tile would lose 1 - 1/1.78 = 0.44 and is contained; 4:3 in 16:9
  // loses 0.25 and covers.
  const bool losesTooMuch = videoAspect && tileCropFraction(*videoAspect, tileAspect) > 0.35;
  return losesTooMuch ? media::View::Fit::contain : media::View::Fit::cover;
}

}  // namespace app
