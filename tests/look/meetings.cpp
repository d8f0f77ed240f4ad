/*
 * Builds the screens of the pages around a meeting: home, meeting lists, joining, lobby, waiting
 * room, reports, hosts and download. A build function signs a user in or out, gives sampleServer()
 * its JSON answers by path, sets providers and the route, and then makes the page or the whole
 * RootView. Some screens add a step that waits, clicks or types once the window is open. Providers
 * and the server's answers are shared by all helpers, so a later call replaces what an earlier one
 * set, and several screens rely on that order.
 */
#include "look/meetings.h"

#include "core/utils/json.h"
#include "data/models/host_model.h"
#include "data/models/report_models.h"
#include "data/models/session_models.h"
#include "look/sample_server.h"
#include "native/drawn_person.h"
#include "providers/app_router.h"
#include "providers/meetings/meeting_list_provider.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "support/driver.h"
#include "ui/pages/download/download_page.h"
#include "ui/pages/lobby/pre_meeting_page.h"
#include "ui/pages/meetings/join_meeting_page.h"
#include "ui/pages/meetings/meeting_details_page.h"
#include "ui/pages/meetings/recent_meetings_page.h"
#include "ui/pages/meetings/waiting_room_page.h"
#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/shell/root_view.h"

using namespace app;
using namespace std::chrono_literals;
using ui::make;

namespace {

// The id of the signed-in user. meeting() uses it as the host's id for meetings that this user
// hosts, and 1 for those of somebody else.
constexpr int kAmara = 7;

// The personalMeetingId given here has to match the meeting that personalRoom() makes and answers
// for.
void signIn() {
  authNotifierProvider()->set({AuthState::Authenticated{{.id = kAmara,
                                                         .email = "amara@example.com",
                                                         .username = "amara",
                                                         .firstName = "Amara",
                                                         .lastName = "Okafor",
                                                         .personalMeetingId = "4207654321",
                                                         .role = "OWNER"}}});
}

// `in` counts from the start of the current hour, so times fall on round minutes: at 10:47 an `in`
// of 60min starts at 11:00 and ends at 11:45. Negative values give a meeting of the past. All
// meetings have the same numeric id, and `id` becomes the UUID that tells them apart.
MeetingModel meeting(const char* id, const char* title, std::chrono::minutes in, bool hosted) {
  const auto now = std::chrono::floor<std::chrono::hours>(std::chrono::system_clock::now());
  return {.id = 1,
          .meetingUuid = id,
          .title = title,
          .hostUserId = hosted ? kAmara : 1,
          .hostUsername = "lucas",
          .scheduledStartTime = now + in,
          .scheduledEndTime = now + in + 45min,
          .meetingStatus = MeetingStatus::scheduled};
}

// A room without a fixed time that is already open. Its start lies half an hour before the current
// full hour.
MeetingModel openRoom() {
  MeetingModel room = meeting("weekly", "Team room", -30min, false);
  room.meetingStatus = MeetingStatus::started;
  room.isRecurringRoom = room.noFixedTime = true;
  room.seriesPublicId = "team-room";
  return room;
}

// The server's answers are set before the route changes, so the page finds them when it asks. The
// whole list comes as the user's hosted meetings, and the request for those as participant is
// answered with an empty object, so that no meeting appears twice.
void openHome(const std::vector<MeetingModel>& meetings) {
  signIn();
  ValueList list;
  for (const auto& meeting : meetings) list.push_back(meeting.toJson());
  sampleServer().answers["/meetings/host/my-meetings"] = toJsonText(ValueMap{{"meetings", list}});
  sampleServer().answers["/meetings/participant/my-meetings"] = "{}";
  appRouterProvider()->go("/home");
}
// An open room, two meetings soon and two about a day later, so the list has more than one date.
// One title is very long and one is Arabic, which runs from right to left. The id "design-review"
// is used again by pane().
void openFullHome() {
  openHome({openRoom(), meeting("design-review", "Design review", 60min, true),
            meeting("3f2504e0-4f89-41d3-9a0c-0305e82c3301",
                    "Quarterly planning with the northern offices, part two: budgets and hiring", 150min, true),
            meeting("b51e8c3d-4a0e-4b1c-8a53-d1f0a3a7c2b4", "Interview", 25h, false),
            meeting("9d2c7b5e-1f64-4c0a-b7a8-6e5f4d3c2b1a", "مراجعة التصميم الأسبوعية", 26h, false)});
}
ui::El home(const std::vector<MeetingModel>& meetings) {
  openHome(meetings);
  return make<RootView>();
}
ui::El emptyHome() { return home({}); }

/// Sessions of the last days, all but the first with people.
std::vector<MeetingModel> pastMeetings() {
  std::vector<MeetingModel> past;
  // The first element spells out std::pair, and the list takes its type from it. The others can
  // then be plain braces.
  for (const auto& [title, ago] :
       {std::pair{"Design review", 3h}, {"Stand-up", 20h}, {"Hiring", 26h}, {"Budget", 75h}}) {
    // The title serves as the UUID too. Position decides the rest: the first and third are hosted
    // by the user and have a recording, and session ids run from 1 to 4.
    MeetingModel one = meeting(title, title, -ago, past.size() % 2 == 0);
    one.meetingStatus = MeetingStatus::ended;
    one.sessionId = std::int64_t(past.size()) + 1;
    one.sessionStartedAt = one.scheduledStartTime;
    // The session lasts 38 minutes, not the 45 that were scheduled, so actual and planned times
    // can be told apart.
    one.sessionEndedAt = one.scheduledStartTime + 38min;
    one.sessionParticipants = std::int64_t(past.size()) + 1;
    one.hasRecording = past.size() % 2 == 0;
    past.push_back(one);
  }
  return past;
}

// Starts from the full home page, then changes the route to the meetings. `past` becomes the
// answer for previous sessions whichever tab is shown. The provider's whole state is replaced
// here, so a caller that wants more than the tab has to change it after this call.
ui::El meetingRooms(MeetingRoomsTab tab, std::vector<MeetingModel> past = pastMeetings()) {
  openFullHome();
  ValueList list;
  for (const auto& meeting : past) list.push_back(meeting.toJson());
  sampleServer().answers["/meetings/previous-sessions"] = toJsonText(ValueMap{{"meetings", list}});
  meetingRoomsProvider()->set({.tab = tab});
  appRouterProvider()->go("/meetings");
  return make<RootView>();
}

/// The page for joining this meeting. The passcode is always wrong.
ui::El join(bool guest, const MeetingModel& meeting, JoinRequest request = {}) {
  // Both branches set the sign-in state explicitly, so it doesn't matter who was signed in before.
  guest ? authNotifierProvider()->set({AuthState::Unauthenticated{}}) : signIn();
  sampleServer().answers["/meetings/public/" + meeting.meetingUuid] = toJsonText(meeting.toJson());
  sampleServer().refusals["/meetings/" + meeting.meetingUuid + "/livekit/verify-passcode"] = 403;
  // Clears first, so that an entry from elsewhere, such as the fourth one of recentMeetings(),
  // doesn't remain in the list.
  storageServiceProvider()->clearRecentMeetings();
  for (const char* title : {"Interview", "Design review", "Quarterly planning with the northern offices"}) {
    // The hash of the title is an id that is the same for the same title each time and needs no
    // table.
    storageServiceProvider()->addRecentMeeting({.meetingUuid = std::to_string(g_str_hash(title)),
                                                .title = title,
                                                .joinedAt = std::chrono::system_clock::now()});
  }
  return make<JoinMeetingPage>(std::move(request));
}

MeetingModel withPasscode() {
  MeetingModel meeting = openRoom();
  meeting.isPasswordProtected = true;
  return meeting;
}

// Replaces the text of the entry with this id and activates it, which is what the Enter key does.
// Settling before lets the entry appear, and settling after lets the page react before the next
// field is filled.
void enter(GtkWidget* window, const char* field, const char* text) {
  driver::settle();
  GtkWidget* entry = driver::find(window, field);
  gtk_entry_set_text(GTK_ENTRY(entry), text);
  gtk_widget_activate(entry);
  driver::settle();
}

/// A camera with a person before it, and a headset.
void plugIn() {
  // The camera reads its picture from this file, so it is written before the device lists are set.
  // Each call writes it again.
  static const std::string picture = std::string(g_get_tmp_dir()) + "/sample-camera.png";
  drawn::savePng(picture, drawn::draw().pixels, drawn::kWidth, drawn::kHeight);
  // `id` also becomes the group. The microphone and the speaker called "headset" therefore belong
  // together, while the built-in ones are in groups of their own.
  const auto device = [](Device::Kind kind, const char* id, const char* name, const std::string& elements) {
    return Device{.kind = kind, .id = id, .group = id, .name = name, .elements = elements};
  };
  using enum Device::Kind;
  // `elements` is a GStreamer pipeline. It decodes the one picture, and imagefreeze repeats it as
  // a live stream, so the preview gets frames without a camera.
  deviceListsProvider()->cameras->set(
      {device(camera, "cam", "HD Webcam",
              "filesrc location=" + picture + " ! pngdec ! videoconvert ! videoscale ! imagefreeze is-live=true")});
  // Live sources of silence, which need no sound hardware.
  deviceListsProvider()->microphones->set(
      {device(microphone, "headset", "Jabra Evolve 65", "audiotestsrc is-live=true wave=silence"),
       device(microphone, "built-in", "Built-in Audio", "audiotestsrc is-live=true wave=silence")});
  deviceListsProvider()->speakers->set({device(speaker, "headset", "Jabra Evolve 65", "pulsesink"),
                                        device(speaker, "speakers", "Built-in Speakers", "pulsesink")});
}

// Calls join() for what it sets up, the sign-in and the answer for the meeting, and drops the page
// that it returns. The empty answer for joinability carries no refusal. A caller that wants one
// has to put it in after this call.
ui::El lobby(const MeetingModel& meeting) {
  join(false, meeting);
  sampleServer().answers["/meetings/public/" + meeting.meetingUuid + "/joinability"] = "{}";
  return make<PreMeetingPage>(meeting.meetingUuid, false, PageExtra());
}
ui::El lobbyWithDevices() {
  // The devices are listed before the page is made, so it finds them from the start.
  plugIn();
  return lobby(openRoom());
}

// `readiness` is put between the quotes of the JSON as it is. It must be a plain word such as
// "WAITING", without quotes or backslashes.
ui::El waiting(const std::string& readiness, bool guest = false) {
  guest ? authNotifierProvider()->set({AuthState::Unauthenticated{}}) : signIn();
  sampleServer().answers["/meetings/interview/livekit/join-readiness"] = R"({"readiness":")" + readiness + R"("})";
  return make<WaitingRoomPage>("interview", PageExtra());
}

// Lets the page finish its own loading first, as that would otherwise replace the state set here.
// The state's fields make the difference: with neither meetings nor error it is used for loading,
// with an empty vector for no meetings.
void showList(MeetingListState list) {
  driver::settle();
  meetingListNotifierProvider()->set(std::move(list));
}

// Gives driver::settle() the signature of a screen's step.
void settled(GtkWidget*) { driver::settle(); }

/// With two people, and sessions of which the last was recorded.
void answerWithDetails() {
  // All paths below start with this one, so the id in it has to be the one that details() and
  // pane() open.
  const std::string path = "/meetings/design-review";
  MeetingModel shown = meeting("design-review", "Design review", 60min, true);
  shown.description = "What the new start page needs before we show it to others.";
  shown.isPasswordProtected = shown.dialInEnabled = true;
  shown.meetingPassword = "2468";
  shown.dialInPin = "771204";
  const ParticipantResponse host{.id = 1,
                                 .userId = kAmara,
                                 .firstName = "Amara",
                                 .lastName = "Okafor",
                                 .participantRole = ParticipantRole::host,
                                 .invitationStatus = InvitationStatus::accepted};
  // Unlike the host, the guest has no user id and a single name in place of first and last name.
  const ParticipantResponse guest{.id = 2,
                                  .participantName = "Lucía Fernández",
                                  .participantRole = ParticipantRole::participant,
                                  .invitationStatus = InvitationStatus::invited};
  ValueList sessions, recordings;
  for (std::int64_t id = 7; id > 0; --id) {
    // Counts down so that the newest session comes first: id 7 lies 8 - 7 = 1 day before the
    // scheduled start, id 1 lies 7 days before it.
    const Time start = shown.scheduledStartTime - 24h * (8 - id);
    sessions.push_back(MeetingSessionInfo{.id = id,
                                          .startedAt = start,
                                          .endedAt = start + 45min + 7s,
                                          .durationSeconds = 45 * 60 + 7,
                                          .messageCount = id,
                                          .attendeeCount = id + 1}
                           .toJson());
  }
  // One recording per status, all of them from session 7, the newest. The list is still empty when
  // the first is made, so the completed one alone is available.
  for (const char* status : {"COMPLETED", "RECORDING", "FAILED"}) {
    recordings.push_back(Recording{.id = std::int64_t(recordings.size()) + 1,
                                   .sessionId = 7,
                                   .name = "Design review",
                                   .status = status,
                                   .startedAt = shown.scheduledStartTime - 24h,
                                   .durationSeconds = 45 * 60 + 7,
                                   .fileSize = 184'000'000,
                                   .available = recordings.empty()}
                             .toJson());
  }
  auto& answers = sampleServer().answers;
  answers[path] = toJsonText(shown.toJson());
  answers[path + "/participants"] = toJsonText(ValueMap{{"participants", ValueList{host.toJson(), guest.toJson()}}});
  answers[path + "/sessions"] = toJsonText(ValueMap{{"sessions", sessions}});
  answers[path + "/livekit/recording"] = toJsonText(ValueMap{{"recordings", recordings}});
  answers["/public/config"] = R"({"dialInNumbers":["+49 30 1234 5678"]})";
}

// Answers are set before the page is made. Just the modal mode is wrapped into a wide modal, and
// the other mode shows the page as it is.
ui::El details(MeetingDetailsPage::Mode mode) {
  signIn();
  answerWithDetails();
  const ui::El page = make<MeetingDetailsPage>("design-review", mode, [] {});
  return mode == MeetingDetailsPage::Mode::modal ? wideModal(page) : page;
}

// The order matters: meetingRooms() replaces the provider's whole state, so `opened` is set
// afterwards, and with update(), which keeps the tab. The id is that of a meeting in the list from
// openFullHome(), and its answers are in place before it is opened.
ui::El pane() {
  const ui::El page = meetingRooms(MeetingRoomsTab::upcoming);
  answerWithDetails();
  meetingRoomsProvider()->update([](auto& view) { view.opened = "design-review"; });
  return page;
}

// The UUID equals the user's personalMeetingId from signIn(). The same number is in the path of
// the answer below.
ui::El personalRoom() {
  MeetingModel room = meeting("4207654321", "Amara's room", 0min, true);
  room.isPersonal = room.isPasswordProtected = room.waitingRoomEnabled = room.dialInEnabled = true;
  room.meetingPassword = "2468";
  room.dialInPin = "771204";
  const ui::El page = meetingRooms(MeetingRoomsTab::personalRoom);
  sampleServer().answers["/meetings/4207654321"] = toJsonText(room.toJson());
  sampleServer().answers["/public/config"] = R"({"dialInNumbers":["+49 30 1234 5678", "+1 555 0100"]})";
  // A narrow layout has the room on a page of its own, which is pushed above the meetings. In a
  // wide one the tab chosen above is enough.
  if (!isWideLayout()) appRouterProvider()->push("/personal-room");
  return page;
}

// Uses join() for the sign-in and the three recent meetings, drops its page and adds a fourth
// entry that was joined under a guest's name.
ui::El recentMeetings() {
  join(false, openRoom());
  storageServiceProvider()->addRecentMeeting({.meetingUuid = "budget",
                                              .title = "Budget",
                                              .joinedAt = std::chrono::system_clock::now(),
                                              .guestDisplayName = "Amara"});
  return make<RecentMeetingsPage>();
}

ui::El reports() {
  openFullHome();
  const Time start = std::chrono::system_clock::now() - 26h;
  ValueList rows;
  for (const char* topic : {"Design review", "Quarterly planning with the northern offices", "مراجعة التصميم"}) {
    // All rows share one UUID, so a click on any of them asks for the same participants, the path
    // answered further down. The 163 minutes stay below 4 people times 45 minutes, which is 180,
    // as if some had left early.
    rows.push_back(MeetingReportRow{.serial = std::int64_t(rows.size()) + 1,
                                    .sessionId = 1,
                                    .meetingUuid = "3f2504e0-4f89-41d3-9a0c-0305e82c3301",
                                    .topic = topic,
                                    .hostName = "Amara Okafor",
                                    .startTime = start,
                                    .endTime = start + 45min,
                                    .participants = 4,
                                    .durationMinutes = 45,
                                    .totalParticipantMinutes = 163}
                       .toJson());
  }
  const ParticipantReportRow person{.serial = 1,
                                    .name = "Lucía Fernández",
                                    .email = "lucia@example.com",
                                    .joinTime = start,
                                    .leaveTime = start + 41min,
                                    .durationMinutes = 41,
                                    .sessions = 2};
  auto& answers = sampleServer().answers;
  // The totals are larger than the three rows sent, so the page has further pages to offer.
  answers["/reports/meetings"] = toJsonText(ValueMap{{"rows", rows}, {"totalElements", 24}, {"totalPages", 3}});
  answers["/reports/meetings/3f2504e0-4f89-41d3-9a0c-0305e82c3301/participants"] =
      toJsonText(ValueMap{{"rows", ValueList{person.toJson()}}});
  appRouterProvider()->go("/reports");
  return make<RootView>();
}

ui::El hosts() {
  openFullHome();
  const Time now = std::chrono::system_clock::now();
  ValueList rows;
  for (const char* status : {"PENDING", "REJECTED", "ACTIVE", "BLOCKED"}) {
    HostModel host{.id = std::int64_t(rows.size()), .name = "Lucía Fernández", .email = "lucia@example.com"};
    // The conditional below yields the field itself, which is then assigned. The first two hosts,
    // pending and rejected, get an invitation date and the other two a creation date, from one day
    // ago for the first to four days ago for the last.
    host.status = status;
    (rows.size() < 2 ? host.invitedAt : host.createdAt) = now - 24h * (1 + rows.size());
    rows.push_back(host.toJson());
  }
  // The counts agree with the rows: active and blocked make two hosts, one of them active, and one
  // invitation is pending.
  sampleServer().answers["/admin/hosts"] = toJsonText(ValueMap{
      {"hosts", rows}, {"totalElements", 4}, {"totalHosts", 2}, {"activeHosts", 1}, {"pendingInvitations", 1}});
  appRouterProvider()->go("/host-management");
  return make<RootView>();
}

ui::El download() {
  // The three raw strings are joined by the compiler into one JSON object, so the commas and
  // braces at their ends belong together.
  sampleServer().answers["/public/config"] =
      R"({"appUpdate":{"windows":{"latestVersion":"2.4.1","downloadUrl":"https://meet.example.org/windows"},)"
      R"("linux":{"latestVersion":"2.4.1","downloadUrl":"https://meet.example.org/linux"},)"
      R"("ios":{"downloadUrl":"https://meet.example.org/ios"}}})";
  // Starts loading without waiting for it. The answer has to be there before, and the screen's
  // step settles so that the page can show what arrives.
  spawn(serverConfigProvider()->load());
  return make<DownloadPage>();
}

// Clicks the controls in their order and settles before each, because one may appear just through
// the click before it: "my-role" follows "filter". A wide layout gets no clicks, as it has no need
// to open the filter first.
void clickIfNarrow(GtkWidget* window, std::initializer_list<const char*> controls) {
  for (const char* control : controls) {
    driver::settle();
    if (!isWideLayout()) driver::click(driver::find(window, control));
  }
}

void openSession(GtkWidget* window) {
  // The sessions come with an answer of the server, so the row doesn't exist at once. find() gives
  // nullptr until it does.
  waitFor([&] { return driver::find(window, "session") != nullptr; });
  driver::settle();
  gtk_widget_grab_focus(driver::find(window, "session"));  // a low window scrolls down to it
  driver::settle();
  driver::click(driver::find(window, "session"));
  driver::settle();
}

void scrollDown(GtkWidget* window) {
  driver::settle();
  // Goes from a button that is known by its id up to the scrolled area around it, as the area
  // itself has no id here.
  GtkWidget* area = gtk_widget_get_ancestor(driver::find(window, "refresh-sessions"), GTK_TYPE_SCROLLED_WINDOW);
  // GTK limits the value to the end of the content, so a page shorter than this simply scrolls to
  // its end.
  gtk_adjustment_set_value(gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(area)), 1200);
  driver::settle();
}

}  // namespace

ui::El fullHomePage() {
  openFullHome();
  return make<RootView>();
}

// Gives any number of past sessions by going round the four from pastMeetings(). The tab shown is
// the upcoming one, and the sessions wait as the server's answer for the previous ones.
ui::El meetingsPage(int pastMeetings) {
  std::vector<MeetingModel> past;
  for (int i = 0; i < pastMeetings; ++i) {
    // The leading :: is needed because the parameter has the same name and hides the function.
    MeetingModel one = ::pastMeetings()[std::size_t(i) % 4];
    // The four originals carry the ids 1 to 4 over and over, so each copy gets its own.
    one.sessionId = i + 1;
    // Moves each copy 5 hours further back than the one before, so repeats don't fall on the same
    // time: the first title started about 3 hours ago, and its next copy, with i = 4, about 23.
    // The end is then set anew from the moved start.
    one.sessionStartedAt = *one.sessionStartedAt - 5h * i;
    one.sessionEndedAt = *one.sessionStartedAt + 38min;
    past.push_back(one);
  }
  return meetingRooms(MeetingRoomsTab::upcoming, past);
}

/// Only narrow windows have it.
static void showOwnRoom(GtkWidget* window) {
  if (isWideLayout()) return;
  driver::click(driver::find(window, "home-more"));
  driver::settle();
  // Down goes to the first entry of the open menu and Return chooses it. The menu has to be
  // settled by then, or the keys would go to the page behind.
  for (const guint key : {GDK_KEY_Down, GDK_KEY_Return}) driver::press(window, key);
}

// A screen's name is what the command line asks for and also the name of its picture with --all,
// so it has to be unique. The second member builds the page, and the optional third acts on the
// window after it is open. Screens that need answers from the server settle at least once in that
// step.
std::vector<Screen> meetingScreens() {
  return {
      {"home", fullHomePage},
      {"home-empty", emptyHome},
      {"home-own-room", fullHomePage, showOwnRoom},
      {"home-one", [] { return home({openRoom()}); }},
      {"home-failed", emptyHome, [](GtkWidget*) { showList({.error = texts.failure_noConnection}); }},
      {"home-loading", emptyHome, [](GtkWidget*) { showList({}); }},
      {"meetings", [] { return meetingRooms(MeetingRoomsTab::upcoming); }, settled},
      {"meetings-none", [] { return meetingRooms(MeetingRoomsTab::upcoming); },
       [](GtkWidget*) { showList({.meetings = std::vector<MeetingModel>()}); }},
      {"meetings-failed", [] { return meetingRooms(MeetingRoomsTab::upcoming); },
       [](GtkWidget*) { showList({.error = texts.failure_noConnection}); }},
      {"meetings-filter", [] { return meetingRooms(MeetingRoomsTab::upcoming); },
       [](GtkWidget* window) { clickIfNarrow(window, {"filter"}); }},
      {"meetings-role", [] { return meetingRooms(MeetingRoomsTab::upcoming); },
       [](GtkWidget* window) { clickIfNarrow(window, {"filter", "my-role"}); }},
      {"meetings-share", [] { return meetingRooms(MeetingRoomsTab::upcoming); },
       [](GtkWidget* window) {
         settled(window);
         // The dialog is given its meeting directly, with a passcode to show, so the server isn't
         // asked for it.
         MeetingModel shared = withPasscode();
         shared.meetingPassword = "2468";
         showShareMeetingDialog(window, "weekly", shared);
       }},
      {"recent", recentMeetings, settled},
      {"download", download, settled},
      {"reports", reports, settled},
      {"report-participants", reports,
       [](GtkWidget* window) {
         settled(window);
         // The row can be clicked once the report has arrived, hence the settling before. The one
         // after lets the participants load.
         driver::click(driver::find(window, "report-row"));
         settled(window);
       }},
      {"hosts", hosts, settled},
      {"hosts-edit", hosts,
       [](GtkWidget* window) {
         settled(window);
         driver::click(driver::find(window, "edit-host"));
       }},
      {"meetings-room", personalRoom, settled},
      {"meetings-room-settings", personalRoom,
       [](GtkWidget* window) {
         settled(window);
         // The button depends on the answer for the room, so its existence is awaited before it is
         // focused and clicked.
         waitFor([&] { return driver::find(window, "edit-room") != nullptr; });
         GtkWidget* edit = driver::find(window, "edit-room");
         gtk_widget_grab_focus(edit);  // a low window scrolls down to it
         driver::settle();
         driver::click(edit);
       }},
      {"meeting-details", [] { return details(MeetingDetailsPage::Mode::modal); }, settled},
      {"meeting-details-end", [] { return details(MeetingDetailsPage::Mode::modal); }, scrollDown},
      {"meeting-pane", pane, settled},
      {"meeting-sessions", pane, openSession},
      {"meetings-recurring", [] { return meetingRooms(MeetingRoomsTab::recurring); }, settled},
      {"meetings-previous", [] { return meetingRooms(MeetingRoomsTab::previous); },
       [](GtkWidget* window) {
         settled(window);
         // The key is made of UUID and session id. In pastMeetings() "Hiring" is the third entry
         // and so has session 3, and a change of the order there has to be followed here.
         meetingRoomsProvider()->update([](auto& view) { view.selected = "Hiring#3"; });
       }},
      {"meetings-previous-filter", [] { return meetingRooms(MeetingRoomsTab::previous); },
       [](GtkWidget* window) { clickIfNarrow(window, {"filter"}); }},
      {"meetings-previous-none", [] { return meetingRooms(MeetingRoomsTab::previous, {}); }, settled},
      {"meetings-previous-failed",
       [] {
         const ui::El page = meetingRooms(MeetingRoomsTab::previous);
         // meetingRooms() has just put this answer in, so it can be taken out no earlier than
         // here. Without it the request for the previous sessions fails.
         sampleServer().answers.erase("/meetings/previous-sessions");
         return page;
       },
       settled},
      {"join", [] { return join(false, openRoom()); }},
      {"join-guest", [] { return join(true, openRoom()); }},
      {"join-recent", [] { return join(false, openRoom()); },
       [](GtkWidget* window) { driver::click(driver::find(window, "meeting")); }},
      {"join-wrong-passcode", [] { return join(false, withPasscode(), {.meeting = "weekly", .passcode = "1"}); },
       settled},
      {"join-not-started", [] { return join(true, meeting("design-review", "Design review", 60min, true)); },
       [](GtkWidget* window) {
         // A guest has to give a name as well. It goes in first, since activating the second field
         // submits the meeting.
         enter(window, "name", "Lucas");
         enter(window, "meeting", "design-review");
       }},
      {"join-early", [] { return join(false, meeting("design-review", "Design review", 180min, true)); },
       [](GtkWidget* window) { enter(window, "meeting", "design-review"); }},
      {"lobby", lobbyWithDevices, settled},
      {"lobby-camera", lobbyWithDevices,
       [](GtkWidget* window) {
         settled(window);
         driver::click(driver::find(window, "microphone"));
         driver::click(driver::find(window, "camera"));
         // The camera starts in the background. Waiting for both conditions makes sure that it is
         // on and that the change is over before the picture is taken.
         waitFor([] { return localMediaProvider()->camera.isOn() && !localMediaProvider()->state().cameraPending; });
         settled(window);
       }},
      {"lobby-device-settings", lobbyWithDevices,
       [](GtkWidget* window) {
         // The two layouts reach the device settings through different buttons, and a search for
         // the wrong id would find nothing.
         const char* way = isWideLayout() ? "background" : "open-device-settings";
         waitFor([&] { return driver::find(window, way) != nullptr; });
         driver::click(driver::find(window, way));
       }},
      {"lobby-split", lobbyWithDevices,
       [](GtkWidget* window) {
         // Takes the microphone of the headset but the built-in speakers, so input and output come
         // from different groups of plugIn().
         preMeetingPreferencesProvider()->update([](auto& wishes) {
           wishes.micDeviceId = "headset";
           wishes.audioOutputDeviceId = "speakers";
         });
         settled(window);
       }},
      {"lobby-no-devices",
       [] {
         // Empties the lists explicitly, so devices that were listed before don't show up here.
         for (const auto& list :
              {deviceListsProvider()->cameras, deviceListsProvider()->microphones, deviceListsProvider()->speakers})
           list->set({});
         return lobby(openRoom());
       },
       settled},
      {"lobby-refused",
       [] {
         ui::El page = lobby(openRoom());
         // Replaces the empty joinability that lobby() has just set. Before that call it would be
         // overwritten.
         sampleServer().answers["/meetings/public/weekly/joinability"] = R"({"canJoin":false,"reason":"LINK_EXPIRED"})";
         return page;
       },
       settled},
      {"waiting", [] { return waiting("WAITING"); }, settled},
      {"waiting-not-started", [] { return waiting("NOT_STARTED"); }, settled},
      {"waiting-as-guest", [] { return waiting("NOT_STARTED", true); }, settled},
      {"waiting-ended", [] { return waiting("ENDED"); }, settled},
      {"waiting-sign-in", [] { return waiting("SIGN_IN_REQUIRED"); }, settled},
      {"waiting-denied", [] { return waiting("DENIED"); }, settled},
      {"home-type", fullHomePage,
       [](GtkWidget* window) {
         // A narrow layout is left as it is, so this screen then shows the plain home page.
         if (isWideLayout()) driver::click(driver::find(window, "start-type"));
       }},
  };
}
