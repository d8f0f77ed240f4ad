/*
 * Fills one row with the sharer's name, somebody else who speaks, and a count of people. The
 * elements are made once, and each call to `show` changes their texts and hides those with nothing
 * to say.
 */
#include "ui/widgets/room/screen_share/screen_share_banner.h"

#include "ui/widgets/room/stage/participant_tile.h"

using namespace ui;

namespace app {

ScreenShareBanner::ScreenShareBanner() {
  gtk_label_set_max_width_chars(name_.as<GtkLabel>(), 14);
  speaker_ = row(4, {icon("graphic_eq", 12), name_}).css("share-speaker").align(kFill, kCenter).id("share-speaker");
  people_ = row(4, {icon("group", 14), count_}).css("share-people").id("share-people");
  setRoot(row(8, {icon("present_to_all", 15), sentence_.expand(), speaker_, people_})
              .css("share-banner")
              .id("share-banner"));
}

void ScreenShareBanner::show(const media::Participant& sharer, const Participants& participants) {
  sentence_.text(displayNameOf(sharer) + " is sharing their screen");  // in every language
  const auto speaking = std::ranges::find_if(participants, [](const auto& each) { return showsAsSpeaking(*each); });
  // The sentence names the sharer already, so a sharer who speaks isn't named a second time.
  const bool isAnother = speaking != participants.end() && (*speaking)->sid != sharer.sid;
  speaker_.visible(isAnother);
  if (isAnother) name_.text(displayNameOf(**speaking));
  // Nobody in the list means no count at all, rather than a zero.
  people_.visible(!participants.empty());
  count_.text(std::to_string(participants.size()));
}

}  // namespace app
