/*
 * Chooses what fills the middle of the meeting's page and builds it only when the kind of content
 * changes. show tries the cases in order of priority, and the first that fits wins: a message,
 * joining, the mini window, a whiteboard, a screen, shared media, then people. Views in place_ are
 * destroyed when it is cleared, so a pointer such as mini_ may be used only while content_ names
 * its kind. Shared media stands beside place_ and has a life of its own.
 */
#include "ui/widgets/room/room_body.h"

#include "ui/widgets/room/joining_indicator.h"

using namespace ui;

namespace app {

RoomBody::RoomBody(std::string meetingId, Actions actions)
    : meetingId_(std::move(meetingId)), actions_(std::move(actions)), place_(row(0)) {
  setRoot(row(0, {place_.expand(true, true)}).expand(true, true));
}

// Returns true if the caller has to build the new content. Shared media needs no building here:
// place_ is hidden and the kept layout is revealed instead.
bool RoomBody::change(Content content) {
  if (std::exchange(content_, content) == content) return false;
  place_.clear().visible(content != Content::sharedMedia);
  if (sharedMedia_) sharedMedia_->root().visible(content == Content::sharedMedia);
  return true;
}

void RoomBody::keepSharedMedia(bool isThere) {
  if (isThere == (sharedMedia_ != nullptr)) return;
  if (!isThere) return gtk_widget_destroy(std::exchange(sharedMedia_, nullptr)->root());
  sharedMedia_ = new SharedMediaLayout(meetingId_);
  // Added invisible, because the mini window may be what is shown; change reveals it once it is
  // chosen.
  root().add(sharedMedia_->root().expand(true, true).visible(false));
}

/// People in a strip are seen, too.
void RoomBody::showEverybody(const RoomScene& scene) {
  std::set<std::string> sids;
  for (const auto& participant : scene.participants) sids.insert(participant->sid);
  tellVisible(std::move(sids));
}

void RoomBody::tellVisible(std::set<std::string> sids) {
  // People are reported only if the set differs from the last one, so repeated scenes with the
  // same people cause no calls.
  if (sids != visible_) actions_.showsPeople(visible_ = std::move(sids));
}

void RoomBody::show(const RoomState& room, const RoomReconnectStatus& reconnect, const RoomScene& scene,
                    bool speakerView) {
  const auto put = [this](El content) { place_.add(content.expand(true, true)); };
  // Only a connected room without a sharer forgets whose screen was viewed. While the connection
  // is being restored the name is kept, and the same share doesn't fill the screen again.
  if (room.phase == RoomState::Phase::connected && !scene.sharer) viewed_.clear();
  // Comes before the choice below, which tests the pointer. A whiteboard or a shared screen ends
  // the layout, while the mini window only hides it.
  keepSharedMedia(scene.sharesMedia && !scene.whiteboard && !scene.sharer && room.isLive());
  if (const auto message = roomMessageFor(room, reconnect)) {
    if (change(Content::message)) put((message_ = new RoomMessageView(actions_.rejoin, actions_.leave))->root());
    message_->show(*message);
  } else if (!room.isLive()) {
    if (change(Content::joining)) put(joiningIndicator(texts.room_joiningRoom, texts.room_settingUpAv));
  } else if (pip_->state()) {
    if (change(Content::mini)) put((mini_ = new PipTiles)->root());
    mini_->show(scene);
    // The mini window has room for a few, so only those with a tile are reported, and only after
    // show has settled who they are.
    tellVisible(mini_->shown());
  } else if (scene.whiteboard) {
    if (change(Content::whiteboard)) put((whiteboard_ = new WhiteboardLayout(meetingId_))->root());
    whiteboard_->show(scene);
    showEverybody(scene);
  } else if (scene.sharer) {
    if (change(Content::presentation)) put((presentation_ = new PresentationLayout)->root());
    presentation_->show(scene);
    // The exchange happens for the user's own share as well, so the next person's share counts as
    // new.
    const bool isNew = std::exchange(viewed_, scene.sharer->identity) != scene.sharer->identity;
    if (isNew && !scene.sharer->isLocal && screenSharePrefsProvider()->state().enterFullscreenOnView)
      fullscreenModeProvider()->enter();
    showEverybody(scene);
  } else if (sharedMedia_) {
    change(Content::sharedMedia);
    sharedMedia_->show(scene);
    showEverybody(scene);
  } else if (speakerView) {
    if (change(Content::speaker)) put((speaker_ = new SpeakerLayout)->root());
    speaker_->show(scene);
    showEverybody(scene);
  } else {
    if (change(Content::gallery)) {
      gallery_ = new ParticipantGrid(ParticipantGrid::Pages::chosen, [this](std::set<std::string> sids) {
        // The grid itself tells whom it shows. The set is stored too, so that tellVisible compares
        // with the right one after a change of content.
        actions_.showsPeople(visible_ = std::move(sids));
      });
      put(gallery_->root());
    }
    gallery_->show(scene);
  }
}

}  // namespace app
