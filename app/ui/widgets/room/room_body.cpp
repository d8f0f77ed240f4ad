#include "ui/widgets/room/room_body.h"

#include "ui/widgets/room/joining_indicator.h"

using namespace ui;

namespace app {

RoomBody::RoomBody(Actions actions) : actions_(std::move(actions)) { setRoot(row(0).expand(true, true)); }

bool RoomBody::change(Content content) {
  if (std::exchange(content_, content) == content) return false;
  root().clear();
  return true;
}

/// Those in a strip are seen, too.
void RoomBody::showEverybody(const RoomScene& scene) {
  std::set<std::string> sids;
  for (const auto& participant : scene.participants) sids.insert(participant->sid);
  tellVisible(std::move(sids));
}

void RoomBody::tellVisible(std::set<std::string> sids) {
  if (sids != visible_) actions_.showsPeople(visible_ = std::move(sids));
}

void RoomBody::show(const RoomState& room, const RoomReconnectStatus& reconnect, const RoomScene& scene,
                    bool speakerView) {
  const auto put = [this](El content) { root().add(content.expand(true, true)); };
  if (const auto message = roomMessageFor(room, reconnect)) {
    if (change(Content::message)) put((message_ = new RoomMessageView(actions_.rejoin, actions_.leave))->root());
    message_->show(*message);
  } else if (!room.isLive()) {
    if (change(Content::joining)) put(joiningIndicator(texts.room_joiningRoom, texts.room_settingUpAv));
  } else if (pip_->state()) {
    if (change(Content::mini)) put((mini_ = new PipTiles)->root());
    mini_->show(scene);
    tellVisible(mini_->shown());
  } else if (scene.sharer) {
    if (change(Content::presentation)) put((presentation_ = new PresentationLayout)->root());
    presentation_->show(scene);
    showEverybody(scene);
  } else if (speakerView) {
    if (change(Content::speaker)) put((speaker_ = new SpeakerLayout)->root());
    speaker_->show(scene);
    showEverybody(scene);
  } else {
    if (change(Content::gallery)) {
      gallery_ = new ParticipantGrid(ParticipantGrid::Pages::chosen, [this](std::set<std::string> sids) {
        actions_.showsPeople(visible_ = std::move(sids));
      });
      put(gallery_->root());
    }
    gallery_->show(scene);
  }
}

}  // namespace app
