/*
 * Splits the participants between the stage and the strip on each call of show(). Pinned people
 * take the stage as a grid, in the order of their pins; otherwise one tile shows the latest
 * speaker. Whoever is not on stage goes to the strip.
 */
#include "ui/widgets/room/stage/speaker_layout.h"

using namespace ui;

namespace app {

SpeakerLayout::SpeakerLayout() { setRoot(layout_->root()); }

void SpeakerLayout::show(const RoomScene& scene) {
  const auto& people = scene.participants;
  const auto speaking = std::ranges::find_if(people, [](const auto& each) { return showsAsSpeaking(*each); });
  // With several speakers the first in the list wins. The sid is kept, so the stage does not
  // change in pauses.
  if (speaking != people.end()) speaker_ = (*speaking)->sid;

  Participants onStage, others;
  for (const auto& identity : scene.pinnedIdentities)
    std::ranges::copy_if(people, std::back_inserter(onStage),
                         [&](const auto& each) { return each->identity == identity; });
  const bool hasPinned = !onStage.empty();
  if (!hasPinned && !people.empty()) {
    const auto last = std::ranges::find(people, speaker_, &media::Participant::sid);
    // The latest speaker may have left, or nobody has spoken yet.
    onStage.push_back(last == people.end() ? people.front() : *last);
  }
  std::ranges::copy_if(people, std::back_inserter(others),
                       [&](const auto& each) { return !std::ranges::count(onStage, each); });

  if (hasPinned) {
    // setStage() clears the stage, so the pointer to the other view must not outlive it.
    spotlight_ = nullptr;
    if (!pinned_) layout_->setStage((pinned_ = new ParticipantGrid(ParticipantGrid::Pages::largest))->root());
    auto pins = scene;
    pins.everybody = pins.participants = onStage;
    pinned_->show(pins);
  } else if (!onStage.empty()) {
    pinned_ = nullptr;
    const auto& shown = onStage.front();
    if (spotlight_ && spotlight_->participant().sid == shown->sid)
      spotlight_->show(shown, scene);
    else
      layout_->setStage((spotlight_ = new ParticipantTile(shown, scene))->root());
  }
  layout_->showStrip(others, scene);
}

}  // namespace app
