/*
 * Shows the user's personal room: its settings as lines of name and value, and buttons to start,
 * copy and edit it. The room, the server's dial-in numbers and the user's settings come from three
 * watched states, and a change in one of them or in the text size leads to refresh(). That decides
 * which of details, buttons, spinner and failure are visible, and rebuilds the details through
 * details() and security(). The shown room is never edited here; editing happens in its own form.
 */
#include "ui/widgets/meetings/personal_room/personal_room_tab.h"

#include "core/utils/text.h"
#include "toolkit/widgets/fitting.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/meetings/meeting_questions.h"
#include "ui/widgets/meetings/personal_room/personal_room_form.h"

using namespace ui;

namespace app {

namespace {

El line(const char* name, El value) {
  // The names get the same width, which follows the text size, so that the values line up. -1
  // leaves the height to the text.
  return row(12, {text(name, "secondary").size(widthForText(140), -1).align(kStart, kStart), value.expand()})
      .css("room-line");
}
El line(const char* name, const std::string& value) { return line(name, paragraph(value)); }

El link(const char* name, Action onClick) { return pressable(text(name), name, "link", std::move(onClick)); }

/// Shown as dots until the user wants to see it. Their number doesn't tell how long it is.
El secret(const char* name, const std::string& value) {
  static const char* const kMask = "•••••••";
  const El shown = text(kMask, "secondary"), caption = text(texts.pmi_show);
  const El toggle = pressable(caption, texts.pmi_show, "link", [=] {
    const bool hidden = gtk_label_get_text(shown.as<GtkLabel>()) == std::string(kMask);
    shown.text(hidden ? leftToRight(value) : kMask);
    const char* next = hidden ? texts.pmi_hide : texts.pmi_show;
    caption.text(next);
    caption.label(next);
  });
  return row(8, {shown, toggle.description(name)});
}

El states(const std::vector<std::pair<const char*, bool>>& options) {
  const El lines = column(6);
  // The group gives the names the width of the longest, so the words for on and off stand below
  // each other. The widgets in it keep it alive, which is why the reference from
  // gtk_size_group_new can be dropped at the end.
  GtkSizeGroup* same = gtk_size_group_new(GTK_SIZE_GROUP_HORIZONTAL);
  for (const auto& [name, on] : options) {
    const El label = paragraph(name, "secondary");
    gtk_size_group_add_widget(same, label);
    lines.add(row(16, {label, text(on ? texts.pmi_on : texts.pmi_off)}));
  }
  g_object_unref(same);
  return lines;
}

// What the details depend on, for telling whether they must be built again. details() is handed
// just the room and reads the rest from the states itself, so whatever it comes to read from them
// needs a field here, or a change of it would go unnoticed.
struct Shown {
  MeetingModel room;
  std::string id, waitingScope;
  std::vector<std::string> dialInNumbers;
  double textSize = textFactor();  // the names' width depends on it
  bool operator==(const Shown&) const = default;
};

}  // namespace

PersonalRoomTab::PersonalRoomTab()
    : details_(column(0)),
      buttons_(buttons()),
      loading_(column(0, {spinner(24).align(kCenter)}).css("meeting-rooms-notice late")),
      reason_(paragraph("", "secondary").centered()),
      failure_(
          column(8, {reason_,
                     button(texts.commonRetry, "quiet", [this] { room_->load(); }).id("retry-room").align(kCenter)})
              .css("meeting-rooms-notice")) {
  setRoot(column(0, {details_, buttons_, loading_, failure_}));
  const auto change = [this](const auto&) { refresh(); };
  watch(root(), room_, change);
  watch(root(), server_, change);
  watch(root(), settings_, change);
  watch(root(), textSize(), change);
  // Tells the room's state whether the tab is on screen, also when it goes out of sight because a
  // parent is hidden.
  on(root(), "map", [this] { room_->setSeen(true); });
  on(root(), "unmap", [this] { room_->setSeen(false); });
}

// Details and buttons depend on having a room, not on the last load. If a reload fails, the old
// details stay and the failure appears with them. During a reload with a room at hand neither
// spinner nor failure is shown; the spinner is for the first load.
void PersonalRoomTab::refresh() {
  const PersonalRoom& now = room_->state();
  const UserModel* user = authNotifierProvider()->state().user();
  // None or one entry, as showItems takes a list; without a room the details become empty.
  std::vector<Shown> shown;
  if (now.room) {
    shown.push_back({.room = *now.room,
                     .id = user ? user->formattedPmi() : now.room->meetingUuid,
                     .waitingScope = settings_->state().value.value_or(UserSettings()).waitingRoomScope,
                     .dialInNumbers = server_->state().dialInNumbers});
  }
  showItems(
      details_, shown, [](const Shown& one) { return one.room.id; },
      [this](const Shown& one) { return details(one.room); });
  // The handlers of start and edit read the room without a check, so these buttons must stay
  // hidden while there is none.
  buttons_.visible(now.room.has_value());
  loading_.visible(!now.room && now.loading);
  reason_.text(now.error.empty() ? texts.home_personalRoomUnavailable : now.error);
  failure_.visible(!now.loading && (!now.room || !now.error.empty()));
}

El PersonalRoomTab::details(const MeetingModel& room) {
  const UserModel* user = authNotifierProvider()->state().user();
  const El lines = column(0, {line(texts.pmi_topic, room.title),
                              line(texts.room_meetingId, leftToRight(user ? user->formattedPmi() : room.meetingUuid))});
  const auto& numbers = server_->state().dialInNumbers;
  // Dial-in needs all three: switched on, numbers from the server, and a PIN that is neither
  // missing nor empty. The `*room.dialInPin` below relies on this test.
  if (room.dialInEnabled && !numbers.empty() && !room.dialInPin.value_or("").empty()) {
    const El all = column(8);
    for (const auto& number : numbers) all.add(text(leftToRight(number)));
    const El renew = link(texts.meeting_newPin, [this] { return renewPin(); }).id("new-pin");
    lines.add({line(texts.meeting_dialIn, all),
               line(texts.meeting_phonePin, flow(16, {secret(texts.meeting_phonePin, *room.dialInPin + "#"), renew}))});
  }
  // Left out when neither is on, since security() would return an empty column.
  if (room.isPasswordProtected || room.waitingRoomEnabled) lines.add(line(texts.pmi_security, security(room)));
  return lines.add({
      line(texts.meeting_video,
           states({{texts.pmi_host, room.hostVideoOn}, {texts.pmi_participant, room.participantVideoOn}})),
      line(texts.meeting_permissionsSection, states({{texts.pmi_joinBeforeHost, room.joinBeforeHost},
                                                     {texts.pmi_muteOnEntry, room.muteOnEntry},
                                                     {texts.pmi_allowRename, room.allowParticipantRename},
                                                     {texts.pmi_participantChat, room.chatPermission != "NO_ONE"},
                                                     {texts.pmi_autoRecord, room.autoRecord}})),
      line(texts.pmi_screenSharing, room.participantScreenShareOn ? texts.pmi_shareEveryone : texts.pmi_shareHostOnly),
      line(texts.meeting_maxParticipants, std::to_string(room.maxParticipants)),
  });
}

El PersonalRoomTab::security(const MeetingModel& room) {
  const El lines = column(8);
  const auto checked = [&](const char* name) { return row(8, {icon("check", 14).css("details-on"), paragraph(name)}); };
  if (room.isPasswordProtected) {
    const El passcode = checked(texts.pmi_passcode);
    const std::string value = room.meetingPassword.value_or("");
    // A room can be protected without its passcode being known here. Then the tick stands alone,
    // without a secret to show.
    lines.add(value.empty() ? passcode : flow(8, {passcode, secret(texts.pmi_passcode, value)}));
  }
  if (room.waitingRoomEnabled) {
    // Until the settings are loaded a default UserSettings stands in. Any scope but EXTERNAL_ONLY
    // is described as applying to everyone.
    const bool external = settings_->state().value.value_or(UserSettings()).waitingRoomScope == "EXTERNAL_ONLY";
    lines.add(checked(external ? texts.pmi_waitingRoomExternal : texts.pmi_waitingRoomEveryone));
  }
  return lines;
}

El PersonalRoomTab::buttons() {
  const El start = button(texts.commonStart, "filled pane-button", [this] {
    return HomeActions::startScheduledMeeting(*this, room_->state().room->meetingUuid);
  });
  // Just the word changes with `occupied`; the press does the same in both cases.
  watch(start, room_, &PersonalRoom::occupied,
        [start](bool occupied) { start.text(occupied ? texts.commonJoin : texts.commonStart); });
  const El copy =
      button(texts.home_copyInvitation, "outlined pane-button", [this] { return HomeActions::copyInvitation(*this); });
  const El edit = button(texts.commonEdit, "outlined pane-button",
                         [this] { return openPersonalRoomSettings(*this, room_->state().room->meetingUuid); });
  return flow(12, {start.id("start-room"), copy.id("copy-invitation"), edit.id("edit-room")}).css("room-buttons");
}

Task<void> PersonalRoomTab::renewPin() {
  // Loads the room again only after a confirmed renewal. The new PIN isn't put in here; it arrives
  // with the reloaded room through the watch on room_.
  if (co_await confirmAndRegenerateDialInPin(*this, room_->state().room->meetingUuid)) room_->load();
}

}  // namespace app
