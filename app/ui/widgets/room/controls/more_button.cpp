/*
 * Builds the list of things one can do in a meeting and shows it as a menu or, in a narrow window,
 * as a sheet. MoreButton::items() makes the list from the current states. MoreMenu watches the
 * providers, asks for the list again at a change and writes it into its rows. A press closes the
 * menu with the item's action as the answer, and open() runs that action once the menu is gone.
 * The menu refers to its button, so it must not touch it after the page has ended.
 */
#include "ui/widgets/room/controls/more_button.h"

#include "core/utils/unseen.h"
#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/room/controls/react_button.h"
#include "ui/widgets/room/room_sheet.h"
#include "ui/widgets/room/screen_share/screen_sharing.h"
#include "ui/widgets/room/shared_media/play_video_dialog.h"
#include "ui/widgets/room/stage/participant_menu.h"
#include "ui/widgets/room/whiteboard/whiteboard_actions.h"
#include "ui/widgets/settings/device_settings_dialog.h"

using namespace ui;

namespace app {

/// Its rows stay while what they say changes: somebody may be pressing one, or be on their way through them with the
/// keyboard.
class MoreMenu : public Component {
 public:
  // Takes the button's lifetime flag at once, because refresh() may still be called when the
  // button itself is gone. The rows come from refresh(), not from here.
  MoreMenu(MoreButton& button, const std::string& meetingId, bool isSheet, Close<Action> close)
      : button_(button), isInMeeting_(button.lifetime()), isSheet_(isSheet), close_(std::move(close)) {
    setRoot(column(0).css("sheet-rows", isSheet).label(texts.room_more));
    const auto follow = [this](auto&&...) { refresh(); };
    watch(root(), roomNotifierProvider(), follow);
    watch(root(), coHostProvider(), follow);
    watch(root(), meetingDetailsNotifierProvider(meetingId), follow);
    watch(root(), meetingRecordingProvider(meetingId), follow);
    watch(root(), localRecordingControllerProvider(), follow);
    watch(root(), whiteboardNotifierProvider(meetingId), follow);
  }

 private:
  // A row's widgets together with the item they show, so that an update can go straight to the
  // icon and the name.
  struct Line {
    El row, symbol, name;
    bool hasDivider;
    AsRead<MoreItem> item = {};
  };

  void refresh() {
    // Has to come before any use of `button_`, a reference that is no longer valid once the page
    // is gone.
    if (!*isInMeeting_) return;  // the menu fades out a moment longer than the page
    const auto items = button_.items(isSheet_);
    // Rows are built anew just when their number or the places of the dividers differ. A
    // whiteboard that opens changes a label and keeps the rows; a recording item that appears
    // makes a list of 6 into 7 and rebuilds them.
    if (!std::ranges::equal(items, lines_, {}, &MoreItem::divider, &Line::hasDivider)) build(items);
    for (std::size_t i = 0; i < items.size(); ++i) show(lines_[i], items[i]);
  }

  void build(const std::vector<MoreItem>& items) {
    root().clear();
    lines_.clear();
    for (const MoreItem& item : items) {
      // The name is empty at first: show() fills it in right after build(), from the same list.
      const El symbol = icon(item.icon, isSheet_ ? 24 : 20), name = isSheet_ ? text("") : paragraph("").margin(2, 0);
      const El content = row(isSheet_ ? 16 : 12, {symbol, name.expand()});
      // Keeps an index and not a reference, since `lines_` may move its elements as it grows. The
      // size before push_back is this row's own place, 0 for the first, and the action is looked
      // up at the press, not when the row is built.
      const auto choose = [this, index = lines_.size()] { close_(lines_[index].item.read().action); };
      if (item.divider) root().add(divider().css("menu-divider"));
      lines_.push_back({.row = isSheet_ ? pressable(content, "", "sheet-row", choose)
                                        : detail::menuRow("", "", {.content = content}, choose),
                        .symbol = symbol,
                        .name = name,
                        .hasDivider = item.divider});
      root().add(lines_.back().row);
    }
  }

  static void show(Line& line, const MoreItem& item) {
    // If the line says that there is nothing new to show, the widgets are left alone.
    if (!line.item.show(item)) return;
    line.symbol.icon(item.icon);
    line.name.text(item.label);
    line.row.label(item.label).enabled(item.enabled).css("on", item.on).css("dimmed", item.dimmed);
  }

  MoreButton& button_;
  const app::Lifetime::Flag isInMeeting_;
  const bool isSheet_;
  const Close<Action> close_;
  std::vector<Line> lines_;
};

MoreButton::MoreButton(std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView)
    : meetingId_(std::move(meetingId)), speakerView_(std::move(speakerView)) {
  button_ = new BarButton("more", {.icon = "more_horiz", .name = texts.room_more}, [this] { return open(); });
  setRoot(button_->root());
}

// Both forms share most items but order them differently. The sheet adds sharing, the view and
// reactions, for which the narrow bar has no button; the menu adds starting the meeting.
std::vector<MoreItem> MoreButton::items(bool isSheet) {
  // The actions hold the panels themselves and not this button.
  const auto opens = [panels = roomPanelsProvider(meetingId_)](RoomPanel panel) {
    return [panels, panel] { panels->open(panel); };
  };
  const RoomState& room = room_->state();
  const bool isHost = room.token && room.token->host;
  const auto& details = details_->state();
  // Needs the details to be there: until they are, `meeting` is empty and nobody is offered a
  // start.
  const bool mayStart = isHost && details.meeting && !details.isStarted() && !isSheet;

  const MoreItem shareMeeting{[this] { showShareMeetingDialog(root(), meetingId_); }, texts.room_shareMeeting,
                              "qr_code_2"};
  const MoreItem info{opens(RoomPanel::info), texts.room_meetingInfo, "info"};
  std::vector<MoreItem> options, rename;
  if (isHost) options = {{opens(RoomPanel::options), texts.room_meetingOption, "shield"}};
  if (room.self() && mayRename(participantActionFacts())) {
    const auto askForName = [this] { changeDisplayName(root()); };
    // The divider sets off the last group, renaming and starting, and is left out if there is
    // nothing to start.
    rename = {{.action = askForName, .label = texts.room_changeDisplayName, .icon = "badge", .divider = mayStart}};
  }

  std::vector<MoreItem> items;
  const auto add = [&](const std::vector<MoreItem>& more) { items.insert(items.end(), more.begin(), more.end()); };
  if (isSheet) {
    add(options);
    add({shareItem(), {[this] { showDevices(); }, texts.room_settings, "settings"}, shareMeeting, info});
    add(hostItems());
    // Left out while somebody shares a screen, when the bar's own view button ignores presses too.
    if (room.screenSharers.empty()) add({viewItem()});
    add(recordingItems());
    add(rename);
    add({{[this] { return chooseReaction(root()); }, texts.room_react, "mood"}});
  } else {
    add({{opens(RoomPanel::settings), texts.room_settings, "settings"}, shareMeeting});
    add(hostItems());
    add(options);
    add({info});
    add(recordingItems());
    add(rename);
    if (mayStart) add({{[this] { return startMeeting(); }, texts.room_startMeeting, "play_arrow"}});
  }
  return items;
}

// Empty unless the user counts as host, which the co-host state can decide as well as the token.
std::vector<MoreItem> MoreButton::hostItems() {
  if (!isEffectiveHost(room_->state(), coHostProvider()->state())) return {};
  // Copied into the action below. A row that says "close" asks for closed even if somebody else
  // has closed the whiteboard before the press; asking for the state at the press would open it
  // again.
  const bool isOpen = whiteboardNotifierProvider(meetingId_)->state().isOpen();
  return {{[this] { playVideoForAll(root(), meetingId_); }, texts.room_playVideo, "smart_display"},
          {.action = [this, isOpen] { return openOrCloseWhiteboard(*this, meetingId_, !isOpen); },
           .label = isOpen ? texts.room_whiteboardClose : texts.room_whiteboardOpen,
           .icon = "draw",
           .on = isOpen}};
}

std::vector<MoreItem> MoreButton::recordingItems() {
  const RecordingLook recording = recordingLook(recording_->state(), localRecordingControllerProvider()->state());
  if (recording.control == RecordControl::hidden) return {};
  // The action gets the same look that the row is drawn from, so the two agree. A running
  // recording has the stop icon whatever its kind; otherwise the icon tells a cloud recording from
  // other kinds.
  return {{.action = [this, recording] { return startOrStopRecording(*this, meetingId_, recording); },
           .label = recording.name,
           .icon = recording.isOn                              ? "stop_circle"
                   : recording.control == RecordControl::cloud ? "radio_button_checked"
                                                               : "save",
           .enabled = recording.enabled,
           .on = recording.isOn}};
}

MoreItem MoreButton::shareItem() {
  const bool isSharing = room_->state().screenWanted;
  return {.action = [this] { return shareScreen(*this, root(), meetingId_); },
          .label = isSharing ? texts.room_stopSharing : texts.room_shareScreen,
          .icon = "present_to_all",
          .on = isSharing,
          .dimmed = !isSharing && !mayShareScreen(room_->state(), coHostProvider()->state(), details_->state())};
}

MoreItem MoreButton::viewItem() {
  // Read once, so that the label, the icon and the action go by the same view.
  const bool speaker = speakerView_->state();
  return {[this, speaker] { speakerView_->set(!speaker); }, speaker ? texts.room_gridView : texts.room_speakerView,
          speaker ? "grid_view" : "view_sidebar"};
}

void MoreButton::showDevices() {
  const RoomState& room = room_->state();
  using media::Source;
  // A device that is on counts as permitted even when mayPublish() says no.
  const DeviceRights rights{.camera = room.isCameraEnabled() || room.mayPublish(Source::camera),
                            .microphone = room.isMicrophoneEnabled() || room.mayPublish(Source::microphone)};
  showDeviceSettings(root(), rights, true);
}

Task<void> MoreButton::open() {
  // Decided once at opening: an open menu keeps its form when the window's layout changes.
  const bool isSheet = !isWideLayout();
  const auto build = [=, this](Close<Action> close) {
    return make<MoreMenu>(*this, meetingId_, isSheet, std::move(close));
  };
  // Marked as active only for the menu, not for the sheet.
  button_->show({.icon = "more_horiz", .name = texts.room_more, .active = !isSheet});
  const auto chosen =
      isSheet ? co_await showRoomSheet<Action>(root(), build)
              : co_await showAnchoredContent<Action>(root(), build, {.gap = 10, .css = "room-menu", .minWidth = 200});
  // Comes before the action, so the button no longer looks pressed while a dialog is open. A
  // dismissed menu gives no action to run.
  button_->show({.icon = "more_horiz", .name = texts.room_more});
  if (chosen) (*chosen)();
}

Task<void> MoreButton::startMeeting() {
  const auto started = co_await details_->startMeeting();
  // Success needs no message: the start item goes away, as items() asks the details whether the
  // meeting has started.
  if (!started) showAppToast(root(), texts.room_unableToStartMeeting);
}

}  // namespace app
