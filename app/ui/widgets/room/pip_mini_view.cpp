/*
 * Fills the mini window with a title bar, banners for waiting people and dropped files, a column
 * of tiles and a strip of controls. The banners and controls get their state from shared providers
 * and watch it themselves, while PipTiles is handed a scene through show. What has no room here,
 * such as the chat or the choice of a screen to share, is left to the full window.
 */
#include "ui/widgets/room/pip_mini_view.h"

#include <ranges>

#include "config/brand_config.h"
#include "toolkit/widgets/long_text.h"
#include "ui/widgets/room/chat/chat_panel.h"
#include "ui/widgets/room/controls/device_button.h"
#include "ui/widgets/room/controls/leave_button.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/stage/gallery_layout.h"
#include "ui/widgets/shell/brand_picture.h"

using namespace ui;

namespace app {

constexpr int kIconSize = 20;

static void backToFullWindow() { desktopPipProvider()->openFull(); }

PipTitleBar::PipTitleBar(El recording) {
  const El name = row(8, {brandPicture("logomark.svg", -1, 14), text(BrandConfig::current().appName, "strong")});
  // A plain GTK box has no window of its own for input, so the name sits in an event box that can
  // receive the presses.
  const El handle = El(gtk_event_box_new()).add(name.expand(true, true)).expand(true, true).id("mini-handle");
  onEvent(handle, "button-press-event", [this](GdkEvent* event) {
    // GTK sends extra events for double and triple presses after the plain ones. Only a plain
    // press starts a drag, and returning true keeps all of them from going further up.
    if (event->type == GDK_BUTTON_PRESS) pip_->startDrag(event);
    return true;
  });
  const auto back = [](const char* icon, const std::string& label) {
    return iconButton(icon, label, "mini-title-button", backToFullWindow, 16).align(kEnd, kCenter);
  };
  // The cross leads to the full window just like the button before it; it doesn't leave the
  // meeting.
  setRoot(row(4, {handle, recording, back("open_in_full", texts.room_pictureInPicture).id("full-window"),
                  back("close", texts.commonClose)})
              .css("mini-title")
              .expand(true, false));
}

PipWaitingBanner::PipWaitingBanner(const std::string& meetingId)
    : waiting_(waitingRoomParticipantsNotifierProvider(meetingId)) {
  text_ = inLines(2, paragraph(""));
  const El who = pressable(row(8, {icon("person_add", 18), text_.expand()}), texts.room_someoneWaiting,
                           "mini-banner-text", backToFullWindow);
  setRoot(
      row(8, {who.expand(),
              button(texts.room_toastAdmit, "mini-admit", [this] { return admit(); }).align(kEnd, kCenter).id("admit")})
          .css("mini-banner")
          .role(ATK_ROLE_NOTIFICATION));
  watch(root(), waiting_, [this](const auto& waiting) { show(waiting); });
}

// The button is for the last in the list, but the text names somebody only when a single person
// waits. With two or more it says merely that someone is waiting. An empty list hides the banner
// and is passed on to latest_ as an empty key before the early return.
void PipWaitingBanner::show(const std::vector<WaitingParticipant>& waiting) {
  root().visible(!waiting.empty());
  latest_.show(waiting.empty() ? "" : waiting.back().participantKey);
  if (waiting.empty()) return;
  text_.text(waiting.size() == 1 ? texts.room_waitingToastEntered(nameOf(waiting.front())) : texts.room_someoneWaiting);
}

/// Who has knocked just before the press isn't meant, nor who comes next after a double press. Somebody who couldn't be
/// admitted returns to the list.
Task<void> PipWaitingBanner::admit() {
  const std::string meant = latest_.read();
  // The person may have left or been admitted elsewhere since the banner was read, so the key is
  // looked up in the list as it is now.
  if (moved_ || !std::ranges::count(waiting_->state(), meant, &WaitingParticipant::participantKey)) co_return;
  // Both marks are set before the wait: the list can change and the button can be pressed again
  // while the request is under way.
  moved_.beginMove();
  latest_ = {};  // the next one is expected
  co_await waiting_->admit(meant);
}

PipFiles::PipFiles(const std::string& meetingId)
    : chat_(chatNotifierProvider(meetingId)), people_(chatPeopleProvider(meetingId)) {
  // meetingId is captured as a copy because the constructor's reference may be gone by the time of
  // a press. The peer is read at the press, so the chat opens with the conversation that is active
  // then.
  const auto openChat = [this, meetingId] { openChatWith(meetingId, chat_->state().activePeer); };
  line_ = pressable(row(8, {icon_, text_.expand()}), "", "mini-banner-text", openChat);
  setRoot(row(0, {line_.expand()}).css("mini-banner").id("mini-files").role(ATK_ROLE_NOTIFICATION));
  // Opening or leaving the mini window clears the notice, so an old result isn't there the next
  // time.
  watch(root(), pip_, [this](bool) { root().visible(false); });
  watch(root(), chat_, [this](const ChatState& chat) {
    // The chat is followed only between the end of an upload and the fate of its message.
    // Otherwise any change in the chat would announce an older message with files as just sent.
    if (isLeaving_) follow(chat);
  });
}

El PipFiles::dropOn(El meeting) {
  return make<FileDrop>(
      meeting, [this] { return answer(); }, [this](std::vector<std::string> files) { spawn(send(std::move(files))); });
}

// The checks go from the general to the particular, and the first that fails decides. Without the
// mini window or an own chat id the answer is empty; a blocked peer, an edit or a running upload
// gives words that say why not; only the last return starts with true.
FileDrop::Answer PipFiles::answer() const {
  const ChatState& chat = chat_->state();
  if (!pip_->state() || chat.myChatId.empty()) return {};
  const ChatPeople& people = people_->state();
  const ChatDraft draft = chat.draft();
  if (!people.mayWriteTo(chat.activePeer)) return {.words = people.blockedNote()};
  if (draft.editing) return {.words = texts.chat_editing};
  if (!draft.uploads.empty()) return {.words = texts.chat_uploading};
  std::string whom = texts.chat_everyone;
  // An empty peer stands for everyone. A peer who isn't among the people any more is still named,
  // from what the chat knows.
  if (const std::string& peer = chat.activePeer; !peer.empty()) {
    const ChatPerson* person = people.find(peer);
    whom = person ? person->name : chat.peerName(peer);
  }
  return {true, std::string(texts.chat_dropToSend) + "\n" + texts.chat_to + " " + whom};
}

Task<void> PipFiles::send(std::vector<std::string> files) {
  // The count of failures is compared with its value from before, because earlier failures stay in
  // it: 2 before and 3 after means that this upload failed, 2 and 2 that it didn't.
  const int failed = chat_->state().failedUploads;
  // Ends the following of an earlier message, whose news would otherwise overwrite the upload's
  // text.
  isLeaving_ = false;
  tell("upload_file", texts.chat_uploading);
  co_await start(chat_->sendFiles(std::move(files), true));  // goes on without this page
  if (chat_->state().failedUploads > failed) co_return tell("error", texts.chat_uploadFailed);  // nobody may miss it
  isLeaving_ = true;
  // The message may already be in the chat, with no further change to come, so it is looked at
  // once right away.
  follow(chat_->state());
}

/// The message with the files waits on this device while the realtime channel is away, and may be refused then.
void PipFiles::follow(const ChatState& chat) {
  const auto hasFiles = [&](const ChatMessage& one) { return chat.isMine(*one) && !one->attachments.empty(); };
  // The search runs from the newest message back and stops at the user's first one with
  // attachments, as older ones have nothing to do with this upload.
  const auto message = std::ranges::find_if(chat.messages | std::views::reverse, hasFiles);
  // Not there yet: isLeaving_ stays set, and the next change of the chat looks again.
  if (message == chat.messages.rend()) return;
  if ((*message)->isOnItsWay()) return tell("upload_file", texts.chat_sending);
  // From here on the message is settled, either refused or sent, and later changes must not bring
  // the notice back.
  isLeaving_ = false;
  if ((*message)->pending) return tell("error", texts.chat_notSent((*message)->refusal));
  tell("check_circle", texts.commonDone);
  // Only success goes away after four seconds. An error stays until the next text or until the
  // mini window opens or closes.
  read_.start(std::chrono::seconds(4), [this] { root().visible(false); });
}

void PipFiles::tell(const char* icon, const std::string& what) {
  // A timer left from an earlier success would hide the new text too early.
  read_.stop();
  icon_.icon(icon);
  text_.text(what);
  line_.label(what);
  root().visible(true);
}

// Takes people in three passes and skips whoever is already there. With A as the local user, B, C
// and D in the room and D and B as the latest speakers, the order is A, D, B, C, cut to
// kMostMiniTiles. Speakers who have left match nobody and drop out.
Participants miniTiles(const Participants& participants, const std::vector<std::string>& latestSpeakers) {
  Participants tiles;
  const auto take = [&](const auto& isMeant) {
    for (const auto& participant : participants)
      if (isMeant(*participant) && !std::ranges::count(tiles, participant)) tiles.push_back(participant);
  };
  take([](const auto& who) { return who.isLocal; });
  for (const auto& speaker : latestSpeakers) take([&](const auto& who) { return who.identity == speaker; });
  take([](const auto&) { return true; });
  if (tiles.size() > kMostMiniTiles) tiles.resize(kMostMiniTiles);
  return tiles;
}

// Moves somebody to the front only when they begin to speak. If B begins, A, B becomes B, A, and
// stays so while both talk on; otherwise the tiles would swap places at each update. Erasing
// before inserting keeps one entry for each identity.
void PipTiles::followSpeakers(const Participants& participants) {
  std::set<std::string> speaking;
  for (const auto& participant : participants) {
    if (!showsAsSpeaking(*participant)) continue;
    const std::string& identity = participant->identity;
    speaking.insert(identity);
    if (speaking_.contains(identity)) continue;
    std::erase(latestSpeakers_, identity);
    latestSpeakers_.insert(latestSpeakers_.begin(), identity);
  }
  speaking_ = std::move(speaking);
}

void PipTiles::show(const RoomScene& scene) {
  // Has to come before miniTiles, which orders the tiles by the list that is updated here.
  followSpeakers(scene.participants);
  const auto before = tiles_.size();
  tiles_ = showTiles(root(), tiles_, miniTiles(scene.participants, latestSpeakers_), scene);
  root().css("mini-tiles");
  gtk_widget_queue_resize(root());  // their order may be another
  // The window is resized only for another number of tiles, not for another order, and an empty
  // scene leaves its size alone.
  if (!tiles_.empty() && tiles_.size() != before) desktopPipProvider()->resizeMini(int(tiles_.size()));
}

std::set<std::string> PipTiles::shown() const {
  std::set<std::string> sids;
  for (const auto* tile : tiles_) sids.insert(tile->participant().sid);
  return sids;
}

void PipTiles::layout(const GtkAllocation& area) {
  if (tiles_.empty()) return;
  const int count = int(tiles_.size()), gaps = (count - 1) * kTileGap;
  const double highest = double(area.height - gaps) / count;
  // A tile takes 68 % of the width, or less if the column would get too high. One tile in 320 by
  // 180: the width is 217, the height 122, and it starts 51 from the left and 29 from the top.
  // Since the height follows from the rounded-down width, the column fits between the gaps.
  const int width = int(std::min(.68 * area.width, highest * 16 / 9)), height = width * 9 / 16;
  int y = area.y + (area.height - count * height - gaps) / 2;
  for (auto* tile : tiles_) {
    GtkAllocation place{area.x + (area.width - width) / 2, y, width, height};
    gtk_widget_size_allocate(tile->root(), &place);
    y += height + kTileGap;
  }
}

/// Stops a share. What to share is chosen in the full window.
class PipShareButton : public Component {
 public:
  PipShareButton() {
    auto* button = new BarButton("share", {}, [this] { press(); }, kIconSize);
    setRoot(button->root());
    watch(root(), room_, &RoomState::screenWanted, [button](bool isSharing) {
      button->show({.icon = "present_to_all",
                    .name = isSharing ? texts.room_stopSharing : texts.room_shareScreen,
                    .active = isSharing});
    });
  }

 private:
  void press() {
    // Read at the press, so a share that has just ended leads to the full window instead of being
    // stopped twice.
    if (!room_->state().screenWanted) return backToFullWindow();
    spawn(runRoomAction(*this, room_->stopScreenShare(), texts.room_unableToStopScreenShare));
  }

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
};

PipControlStrip::PipControlStrip(const std::string& meetingId, Action onLeave) {
  // This look is set once and doesn't follow any state; the press opens the full window rather
  // than a menu.
  const BarButton::Look more{.icon = "more_horiz", .name = texts.room_more};
  setRoot(row(0, {make<DeviceButton>(media::Source::microphone, kIconSize), spacer(),
                  make<DeviceButton>(media::Source::camera, kIconSize), spacer(), make<PipShareButton>(), spacer(),
                  make<BarButton>("more", more, backToFullWindow, kIconSize), spacer(),
                  make<LeaveButton>(meetingId, std::move(onLeave), kIconSize)})
              .css("mini-controls")
              .expand(true, false));
}

}  // namespace app
