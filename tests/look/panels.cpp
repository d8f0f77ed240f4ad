/*
 * Lists sample screens for what opens beside or over a running meeting: side panels, sheets, menus
 * and dialogs. Each entry pairs a name with a function that builds the room and, except for
 * "knock", a second one that then drives it to the state to show. The room builders differ in
 * people and rights but all end in plannedMeeting, which fills the sample server before it builds
 * the room. Chat entries put a sample chat, changed or not, around one of those rooms. The id
 * "standup" ties both halves together: it is part of the server paths and the key of the room's
 * providers.
 */
#include "look/panels.h"

#include "core/utils/assets.h"
#include "core/utils/json.h"
#include "data/models/meeting_model.h"
#include "look/chat.h"
#include "look/room.h"
#include "look/sample_server.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/meeting_recording_provider.h"
#include "providers/room/ring_host_provider.h"
#include "providers/room/room_panels.h"
#include "support/driver.h"
#include "ui/widgets/room/chat/chat_panel.h"
#include "ui/widgets/room/controls/react_button.h"
#include "ui/widgets/room/panels/room_side_panel.h"
#include "ui/widgets/room/room_sheet.h"
#include "ui/widgets/room/shared_media/play_video_dialog.h"

using namespace app;

/// The server knows all about it.
static ui::El plannedMeeting(RoomSample sample) {
  // The meetingUuid has to match the "standup" in the paths below. The dial-in PIN belongs to the
  // meeting, while the numbers to call come from the public config.
  const MeetingModel details{.id = 1,
                             .meetingUuid = "standup",
                             .title = "Weekly planning",
                             .hostUserId = 1,
                             .hostUsername = "lucas",
                             .hostFirstName = "Lucas",
                             .hostLastName = "Meyer",
                             .meetingStatus = MeetingStatus::started,
                             .isPasswordProtected = true,
                             .meetingPassword = "246810",
                             .dialInEnabled = true,
                             .dialInPin = "731904",
                             .ringAtStart = true,
                             .invitedCount = 6};
  // Answers are set before room() runs, so requests made while it is being built already find
  // them. Going through toJson keeps this answer in step with the model's fields.
  sampleServer().answers["/meetings/standup"] = toJsonText(details.toJson());
  sampleServer().answers["/meetings/standup/participants"] = R"({"participants": []})";
  sampleServer().answers["/public/config"] = R"({"dialInNumbers": ["+49 30 5557 0142", "+1 212 555 0187"]})";
  return room(sample);
}
/// People are invited who haven't come, each for another reason.
static ui::El meetingWithMissing() {
  // Two can be rung and carry no reason; the other three carry a reason instead of "ringable". The
  // GUEST has a "g:" id and an address for a name, the rest have "u:" ids.
  sampleServer().answers["/meetings/standup/ring/candidates"] = R"({"candidates": [
    {"canonicalId": "u:7", "displayName": "Grace Lee", "ringable": true},
    {"canonicalId": "u:8", "displayName": "Tomás Silva", "ringable": true},
    {"canonicalId": "u:9", "displayName": "Ingrid Solberg", "reason": "RINGING"},
    {"canonicalId": "u:10", "displayName": "Nadia Petrova", "reason": "OPTED_OUT"},
    {"canonicalId": "g:1", "displayName": "lena@example.com", "reason": "GUEST"}]})";
  return plannedMeeting({.participants = people(4),
                         .state = {.phase = RoomState::Phase::connected,
                                   .meetingUuid = "standup",
                                   .token = LiveKitTokenResponse{.host = true}}});
}
// State stays at its defaults, so no host token is given: this is the room as a plain participant
// sees it.
static ui::El meetingOfFour() { return plannedMeeting({.participants = people(4)}); }

/// As its host sees it, with people at the door.
static ui::El ledMeeting() {
  auto participants = people(12);
  // Swaps in an altered copy instead of writing to the shared participant. The index must be below
  // the 12 people asked for; 11 is the last.
  const auto changed = [&](size_t index, auto change) {
    const auto copy = std::make_shared<media::Participant>(*participants[index]);
    change(*copy);
    participants[index] = copy;
  };
  // Roles travel as JSON text in the metadata, so host and co-host are set there and not through a
  // field.
  changed(0, [](auto& self) { self.metadata = R"({"role":"host"})"; });
  changed(2, [](auto& other) { other.metadata = R"({"role":"cohost"})"; });
  // Shares a first name with the meeting's host, Lucas Meyer.
  changed(11, [](auto& other) { other.name = "Lucas Ferreira"; });
  changed(4, [](auto& caller) { caller.isPhone = true, caller.name = "+49 30 5557 0142"; });
  // Hands are kept by identity, not by position in the list, and in a provider that takes no
  // meeting id.
  raisedHandsProvider()->set({participants[3]->identity});
  return plannedMeeting({.participants = participants,
                         .waiting = {"Noor Aziz", "+1 212 555 0187"},
                         .state = {.phase = RoomState::Phase::connected,
                                   .token = LiveKitTokenResponse{.host = true},
                                   .screenSharers = {participants[5]->identity}}});
}

/// More than fits, to see how what panels and sheets are made of looks and scrolls.
static void openSheet(GtkWidget* window) {
  // The builder ignores its Close, so nothing inside the sheet ends it. Three sections of four
  // names give twelve lines plus three labels.
  const auto build = [](ui::Close<bool>) {
    const ui::El sections = ui::column(8).css("panel-body");
    for (const char* section : {texts.room_audio, texts.room_settingsScreenSharing, texts.room_recording}) {
      const ui::El card = ui::column(12);
      for (const auto& person : people(4)) card.add(ui::text(person->name));
      sections.add({roomPanelSectionLabel(section), roomPanelCard(card)});
    }
    return sections;
  };
  // The sheet hangs on the "leave" button, so the room must show one. Its result is of no interest
  // here.
  std::ignore = showRoomSheet<bool>(driver::find(window, "leave"), build);
}

/// While somebody writes: an answer with a mention, or files.
static ui::El chatWith(std::function<void(ChatState&)> change) {
  // The change is made before withChat gets the chat, so the room starts with it in place.
  ChatState chat = sampleChat();
  change(chat);
  return withChat(chat, ledMeeting);
}
static void beginAnswer(ChatState& chat) {
  // Messages are shared and const, so a pinned copy takes the first one's place. Using its own
  // sending time as pinnedAt avoids the clock.
  ChatMessageModel pinned = *chat.messages[0];
  pinned.pinnedAt = pinned.sentAt;
  pinned.pinnedByName = "Lucas Meyer";
  chat.messages[0] = std::make_shared<const ChatMessageModel>(pinned);
  // Holds one finished mention, "@[name](id)", and one still being typed, "@a". Replying to
  // messages[2] needs a sample chat of at least three messages.
  chat.drafts[""] = {.text = "Thanks @[Lucas Meyer](g:3), I will ask @a", .replyTo = chat.messages[2]};
}
static void withhold(ChatState& chat) {
  // back() needs at least one message in the sample chat.
  ChatMessageModel last = *chat.messages.back();
  last.refusal = texts.chat_blockedNoOne;
  chat.messages.back() = std::make_shared<const ChatMessageModel>(last);
}
static void sendFiles(ChatState& chat) {
  using enum ChatUpload::Phase;
  const std::string photo = assetFile("assets/images/backgrounds/beach_house.jpg");
  // One upload done, one failed, and a third that names no phase and so keeps the default. Only
  // the uploads are replaced; pasteFiles below replaces the whole draft.
  chat.drafts[""].uploads = {
      {photo, "image/jpeg", done}, {"/Agenda.pdf", "application/pdf", failed}, {photo, "image/jpeg"}};
}
static void pasteFiles(ChatState& chat) {
  // Pasted files are bare paths without type or phase; the second has spaces in its name.
  chat.drafts[""] = {.text = "Here they are",
                     .pasted = {assetFile("assets/images/backgrounds/beach_house.jpg"), "/Agenda of the day.pdf"}};
}
static auto pressing(const char* id) {
  return [id](GtkWidget* window) {
    // The button is part of the chat panel, so the panel has to be open and settled before find
    // can reach it.
    roomPanelsProvider("standup")->open(RoomPanel::chat);
    driver::settle();
    driver::click(driver::find(window, id));
  };
}

/// One line for each panel.
std::vector<Screen> panelScreens() {
  const auto opens = [](RoomPanel panel, const char* start = "") {
    // Captures by value because the action runs after opens has returned. start is kept as a
    // pointer, which is fine for string literals.
    return [=](GtkWidget*) { roomPanelsProvider("standup")->open(panel, start); };
  };
  // Nothing is built here; the functions run later. "react" starts from the "react" button in the
  // wide layout and from "more" otherwise.
  return {
      {"panel-participants", ledMeeting, opens(RoomPanel::participants)},
      {"panel-participants-guest", meetingOfFour, opens(RoomPanel::participants)},
      {"panel-participants-missing", meetingWithMissing,
       [](GtkWidget*) {
         roomPanelsProvider("standup")->open(RoomPanel::participants);
         const auto calls = ringHostProvider("standup");
         // The candidates may arrive after the panel opens, so wait until the list has entries.
         waitFor([&] { return !calls->state().candidates.empty(); });
       }},
      {"knock", ledMeeting},
      {"react", meetingOfFour,
       [](GtkWidget* window) { spawn(chooseReaction(driver::find(window, isWideLayout() ? "react" : "more"))); }},
      {"panel-info", meetingOfFour, opens(RoomPanel::info)},
      {"panel-chat", [] { return withChat(sampleChat(), meetingOfFour); }, opens(RoomPanel::chat)},
      {"panel-chat-direct", [] { return withChat(sampleChat(), meetingOfFour); },
       [](GtkWidget*) { openChatWith("standup", "u:2"); }},
      {"panel-options", ledMeeting, opens(RoomPanel::options)},
      {"play-video", ledMeeting, [](GtkWidget* window) { playVideoForAll(driver::find(window, "more"), "standup"); }},
      {"more-menu", ledMeeting, [](GtkWidget* window) { driver::click(driver::find(window, "more")); }},
      {"panel-chat-answer", [] { return chatWith(beginAnswer); }, opens(RoomPanel::chat)},
      {"panel-chat-not-sent", [] { return chatWith(withhold); }, opens(RoomPanel::chat)},
      {"panel-chat-lines",
       [] { return chatWith([](ChatState& chat) { chat.drafts[""].text = "One\nTwo\nThree\nFour\nFive\nSix"; }); },
       opens(RoomPanel::chat)},
      {"panel-chat-files", [] { return chatWith(sendFiles); }, opens(RoomPanel::chat)},
      {"panel-chat-pasted", [] { return chatWith(pasteFiles); }, opens(RoomPanel::chat)},
      {"panel-chat-emoji", [] { return withChat(sampleChat(), meetingOfFour); }, pressing("chat-emoji")},
      {"panel-chat-menu", [] { return withChat(sampleChat(), ledMeeting); }, pressing("chat-menu")},
      {"panel-settings", ledMeeting, opens(RoomPanel::settings)},
      {"panel-settings-video", ledMeeting, opens(RoomPanel::settings, "video")},
      {"panel-settings-audio", ledMeeting, opens(RoomPanel::settings, "audio")},
      {"panel-settings-recording", ledMeeting,
       [](GtkWidget*) {
         const auto recording = meetingRecordingProvider("standup");
         // Here the wait comes first: the panel is opened at "recording" only once the recording
         // control is no longer hidden.
         waitFor([&] { return recording->state().control != RecordControl::hidden; });
         roomPanelsProvider("standup")->open(RoomPanel::settings, "recording");
       }},
      {"panel-settings-display", ledMeeting, opens(RoomPanel::settings, "display")},
      {"panel-settings-reactions", ledMeeting,
       [](GtkWidget* window) {
         // Reactions are reached by a click on their tab within "display", which must have settled
         // first so that the tab can be found.
         roomPanelsProvider("standup")->open(RoomPanel::settings, "display");
         driver::settle();
         driver::click(driver::find(window, "tab-reaction"));
       }},
      {"panel-settings-sharing", ledMeeting, opens(RoomPanel::settings, "sharing")},
      {"room-sheet", meetingOfFour, openSheet},
  };
}
