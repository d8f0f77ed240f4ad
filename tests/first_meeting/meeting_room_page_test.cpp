// The meeting's page against the practice server, where a practice participant is always there.
#include "ui/pages/room/meeting_room_page.h"

#include "core/utils/window_activity.h"
#include "data/repositories/meeting_repository.h"
#include "look/screens.h"
#include "providers/chat/chat_provider.h"
#include "providers/room/room_panels.h"
#include "providers/websocket_keepalive_provider.h"
#include "providers/whiteboard/whiteboard_provider.h"
#include "services/desktop_notifications.h"
#include "support/driver.h"
#include "support/logind.h"
#include "support/memory_secrets.h"
#include "support/person.h"
#include "toolkit/channel/module.h"
#include "ui/widgets/common/session_ended_dialog.h"
#include "ui/widgets/room/ended_recording_notice.h"
#include "ui/widgets/room/stage/participant_menu.h"
#include "ui/widgets/shell/root_view.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

// Runs the whole app in one window against a practice server that the suite shares. The providers
// that reach outside are replaced before RootView is built, so nothing asks for the real ones
// first. Meetings, plans and counts at the server outlast a test: several tests therefore compare
// counts with an earlier value, reset the server at their end or take a meeting that no other test
// needs.
struct RoomPage : driver::UiTest {
  // A static function hides the one of the base class, which therefore has to be called by name.
  static void SetUpTestSuite() {
    UiTest::SetUpTestSuite();
    setUpScreens("en");
    server = std::make_unique<PracticeServer>();
  }
  static void TearDownTestSuite() { server.reset(); }
  void SetUp() override {
    // Each replacement holds as long as its Subscription is kept in the list, and TearDown ends
    // them together.
    replaced.push_back(secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); }));
    replaced.push_back(httpClientProvider.replace(
        [] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = server->api(), .log = false}); }));
    replaced.push_back(
        reachabilityServiceProvider.replace([] { return std::make_shared<ReachabilityService>(server->api()); }));
    replaced.push_back(
        webSocketNotifierProvider.replace([] { return std::make_shared<WebSocketNotifier>(server->realtime()); }));
    deviceListsProvider()->cameras->set({{.kind = Device::Kind::camera,
                                          .id = "camera",
                                          .name = "Camera",
                                          .elements = "videotestsrc is-live=true pattern=ball"}});
    deviceListsProvider()->microphones->set(
        {{.kind = Device::Kind::microphone,
          .id = "microphone",
          .name = "Microphone",
          .elements = "audiotestsrc is-live=true wave=silence samplesperbuffer=480"}});
    // It is never opened, but without any a notice would take the place of others after a while.
    deviceListsProvider()->speakers->set(
        {{.kind = Device::Kind::speaker, .id = "speaker", .name = "Speaker", .elements = "nothing"}});
    show(ui::make<RootView>());
  }
  // The order matters: fading goes off first so that pages don't linger, then work still under way
  // gets 100 ms while the replacements stand, and only then are these and the kept providers let
  // go.
  void TearDown() override {
    letFade(false);
    UiTest::TearDown();
    letPass(100ms);
    replaced.clear();
    releaseKept();
  }
  // Goes straight into the room without the lobby, handing over what would have been typed there.
  // With {} the name is left to the account.
  void open(const std::string& meeting, ValueMap typed = {{"name", std::string("Anna")}}) {
    appRouterProvider()->go("/room/" + meeting, std::move(typed));
  }
  // GTK_IS_LABEL is false for null, so a widget that isn't there reads as "". An empty toast text
  // therefore also means that there is no toast.
  std::string text(const char* id) {
    GtkWidget* widget = find(id);
    return GTK_IS_LABEL(widget) ? gtk_label_get_text(GTK_LABEL(widget)) : "";
  }
  /// Pages that are left, as they do for users, until the test ends.
  static void letFade(bool on = true) {
    g_object_set(gtk_settings_get_default(), "gtk-enable-animations", on, nullptr);
  }
  // Oneself counts as a participant, so a size of 1 still means being alone. The practice
  // participant makes it 2.
  bool joins() {
    return waitFor([] { return roomNotifierProvider()->state().participants.size() > 1; },
                   30s);  // between two tries it may pause
  }
  // Saves the window as a picture below the working directory, for somebody to look at. No test
  // compares it with anything.
  void keep(const char* name) {
    cairo_surface_t* picture = driver::picture(window);
    g_mkdir_with_parents("build/pictures", 0755);
    cairo_surface_write_to_png(picture, (std::string("build/pictures/") + name + ".png").c_str());
    cairo_surface_destroy(picture);
  }

  /// Of the menu that is open.
  static GtkWidget* menuItem(GtkWidget* from, std::string name) {
    if (gtk_style_context_has_class(gtk_widget_get_style_context(from), "menu-item"))
      return atk_object_get_name(gtk_widget_get_accessible(from)) == name ? from : nullptr;
    std::pair<GtkWidget*, std::string> search(nullptr, name);
    // GTK wants a plain function, hence the + and the pair passed as data. The walk can't be
    // stopped early, so after a find the remaining children are merely skipped.
    const auto visit = +[](GtkWidget* widget, gpointer data) {
      auto& [found, wanted] = *static_cast<std::pair<GtkWidget*, std::string>*>(data);
      if (!found && gtk_widget_get_mapped(widget)) found = menuItem(widget, wanted);
    };
    if (GTK_IS_CONTAINER(from)) gtk_container_forall(GTK_CONTAINER(from), visit, &search);
    return search.first;
  }

  static inline std::unique_ptr<PracticeServer> server;
  std::vector<Subscription> replaced;
};

TEST_F(RoomPage, JoinsShowsTheOthersAndLeaves) {
  appRouterProvider()->go("/guest-join");
  ASSERT_TRUE(sees("meeting"));
  open("stand-up");
  ASSERT_TRUE(sees("joining"));
  keep("joining");
  // The press belongs to the page before. If it hit something here, joining would not go on.
  driver::press(window, GDK_KEY_Return);  // once more than the lobby needed
  ASSERT_TRUE(joins());
  driver::settle();
  EXPECT_TRUE(waitFor([] { return storageServiceProvider()->getRecentMeetings()[0].title == "Stand-up"; }));
  EXPECT_FALSE(roomNotifierProvider()->state().isMicrophoneEnabledForDisplay());
  driver::click(find("camera"));
  EXPECT_TRUE(waitFor([] { return roomNotifierProvider()->state().isCameraEnabled(); }));
  letPass(1s);
  keep("meeting");
  driver::click(find("view"));
  driver::settle();
  keep("meeting-speaker-view");
  // With fading on, the page that was left stays visible for a moment. It mustn't show a message
  // about the lost connection in that time.
  letFade();
  const auto givenBack = [] { return server->count("POST /meetings/{m}/waiting-room/leave"); };
  const auto before = givenBack();
  driver::click(find("leave"));
  EXPECT_FALSE(find("room-message"));  // while it fades out
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/guest-join"; }));
  EXPECT_TRUE(waitFor([&] { return givenBack() == before + 1; }));
}

TEST_F(RoomPage, AGuestKeepsANewNameWhenTheRealtimeChannelOpensAgain) {
  open("stand-up");
  ASSERT_TRUE(joins());
  const auto isCalled = [] { return roomNotifierProvider()->state().self()->name == "Anna Maria"; };
  const auto isAnnounced = [] {
    const Value seen = server->look("realtime");
    return std::ranges::any_of(*seen.get<ValueList>("frames"), [](const Value& frame) {
      const auto* guest = frame.get<std::string>("guest");
      return guest && *guest == "Anna Maria";
    });
  };
  ASSERT_TRUE(waitFor([] { return webSocketNotifierProvider()->state().isConnected(); }));
  ASSERT_TRUE(await(roomNotifierProvider()->updateDisplayName("Anna Maria")));
  ASSERT_TRUE(waitFor(isCalled));
  // The guest came as "Anna" and was renamed since. The channel opens anew, and what it then
  // announces has to be the present name.
  server->act("realtime/drop");
  EXPECT_TRUE(waitFor(isAnnounced));
}

TEST_F(RoomPage, ShowsANewProfilePictureAtOnce) {
  await(authNotifierProvider()->login("anna", "practice"));
  open("stand-up");
  ASSERT_TRUE(joins());
  ASSERT_TRUE(sees("no-picture"));  // Anna's: her camera is off
  const auto me = [] { return roomNotifierProvider()->state().participants.front(); };
  EXPECT_FALSE(me()->metadata.contains("avatarUrl"));
  // Reads the pixel in the middle of the card. With a width of 100, a height of 80 and a stride of
  // 400 that is byte 40 * 400 + 50 * 4 = 16200. Cairo stores blue, green, red on a little-endian
  // machine, so index 2 is red and index 1 green.
  const auto isRed = [&] {
    cairo_surface_t* card = driver::picture(find("no-picture"));
    const auto* row = cairo_image_surface_get_data(card) +
                      cairo_image_surface_get_height(card) / 2 * cairo_image_surface_get_stride(card);
    const auto* middle = row + cairo_image_surface_get_width(card) / 2 * 4;
    const bool red = middle[2] > 240 && middle[1] < 20;
    cairo_surface_destroy(card);
    return red;
  };

  GdkPixbuf* red = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 64, 64);
  gdk_pixbuf_fill(red, 0xff0000ff);
  char* bytes = nullptr;
  gsize size = 0;
  gdk_pixbuf_save_to_buffer(red, &bytes, &size, "png", nullptr, nullptr);
  EXPECT_TRUE(await(authNotifierProvider()->uploadAvatar(std::string(bytes, size), "image/png", "avatar.png")));
  g_free(bytes);
  g_object_unref(red);
  EXPECT_TRUE(waitFor(isRed));
  // The own card can change from what is known locally. The metadata is what the other
  // participants get to see.
  EXPECT_TRUE(waitFor([&] { return me()->metadata.contains("avatarUrl"); })) << "for the others";
}

TEST_F(RoomPage, LetsGoForGoodAlsoWhileItTriesToComeBack) {
  open("stand-up");
  ASSERT_TRUE(joins());
  driver::click(find("camera"));
  ASSERT_TRUE(waitFor([] { return roomNotifierProvider()->state().isCameraEnabled(); }));
  // Thrown out and unable to ask the service, the room begins to look for a way back, which is the
  // state in which it is to be left.
  server->act("member/lose", {{"user", roomNotifierProvider()->state().self()->identity}});
  server->act("rest/silence", {{"seconds", 3}});
  const auto silent = std::chrono::steady_clock::now();
  ASSERT_TRUE(waitFor([] { return !roomNotifierProvider()->state().isLive(); }));
  // It asks whether the service can be reached, and hears that it can while the page fades out.
  waitFor([&] { return std::chrono::steady_clock::now() > silent + 2930ms; });
  letFade();
  driver::click(find("leave"));
  // Waits 3 seconds for something that mustn't happen: any phase other than disconnected would
  // mean that the late answer had brought the user back.
  EXPECT_FALSE(waitFor([] { return roomNotifierProvider()->state().phase != RoomState::Phase::disconnected; }, 3s));
  EXPECT_FALSE(localMediaProvider()->camera.isOn());
}

TEST_F(RoomPage, TriesAgainForAWhileWhenAsked) {
  server->act("media/restart", {{"seconds", 600}});
  open("stand-up");
  ASSERT_TRUE(sees("rejoin"));
  EXPECT_EQ(text("network"), "Disconnected");
  driver::click(find("rejoin"));
  // Gives the first new try time to fail, so that joining takes a later one that nobody clicks
  // for.
  letPass(1s);
  server->act("media/restart");  // it is back
  EXPECT_TRUE(joins());
}

TEST_F(RoomPage, ANewNameWaitsForTheWayBack) {
  open("stand-up");
  ASSERT_TRUE(joins());
  changeDisplayName(window);
  ASSERT_TRUE(sees("modal-input"));
  type("modal-input", "Ann Lee");
  const auto canSave = [&] { return gtk_widget_is_sensitive(find("save")); };
  server->act("member/lose", {{"user", roomNotifierProvider()->state().self()->identity}});
  server->act("rest/silence", {{"seconds", 2}});
  ASSERT_TRUE(waitFor([&] { return !canSave(); }));
  // While the connection is away the name can't be saved. Return must then neither send it nor
  // close the dialog, or the second press would find no text to save.
  driver::press(window, GDK_KEY_Return);
  ASSERT_TRUE(waitFor(canSave, 30s));
  driver::press(window, GDK_KEY_Return);
  EXPECT_TRUE(waitFor([] { return displayNameOf(*roomNotifierProvider()->state().self()) == "Ann Lee"; }));
}

TEST_F(RoomPage, KeepsTheRealtimeChannelOfWhoMustWait) {
  await(authNotifierProvider()->login("anna", "practice"));
  server->act("waiting-room", {{"seconds", 0}});  // until somebody decides
  const auto channel = webSocketNotifierProvider();
  channel->connect();
  ASSERT_TRUE(waitFor([&] { return channel->state().isConnected(); }));
  int losses = 0;
  // Counts each reported state that isn't connected. Even a short break is caught this way, which
  // a look now and then could miss.
  const auto listening = channel->listen([&](const WebSocketState& now) { losses += !now.isConnected(); });
  open("interview", {});
  EXPECT_TRUE(waitFor([] { return server->count("POST /meetings/{m}/waiting-room/request") > 0; }));
  EXPECT_EQ(losses, 0);
}

TEST_F(RoomPage, TellsWhoComesBackTooLateThatItIsOver) {
  open("interview");
  server->act("waiting-room", {{"seconds", 0.1}});
  ASSERT_TRUE(joins());
  // The meeting ends while the guest is cut off and can't ask, so the page learns of it when the
  // service answers again. It then has to leave with the reason instead of trying on.
  server->act("rest/silence", {{"seconds", 3}});
  server->act("member/lose", {{"meeting", "interview"}, {"user", roomNotifierProvider()->state().self()->identity}});
  ASSERT_TRUE(waitFor([] { return !roomNotifierProvider()->state().isLive(); }));
  server->act("meeting/end", {{"meeting", "interview"}});
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/guest-join"; }));
  EXPECT_EQ(text("toast"), "The meeting has been ended by the host.");
}

TEST_F(RoomPage, LeadsToTheSameThingsInANarrowWindow) {
  await(authNotifierProvider()->login("ben", "practice"));
  open("stand-up", {});
  ASSERT_TRUE(joins());
  const auto here = [&](std::vector<const char*> ids) {
    return std::ranges::all_of(ids, [&](const char* id) { return find(id) != nullptr; });
  };
  // Picks an entry of the "more" menu by keyboard: the button around the label takes the focus,
  // which also scrolls to it in the small window, and Return presses it.
  const auto choose = [&](const char* entry) {
    driver::click(find("more"));
    const auto line = [&] { return gtk_test_find_label(window, entry); };
    ASSERT_TRUE(waitFor([&] { return line() != nullptr; })) << entry;
    driver::settle();
    gtk_widget_grab_focus(gtk_widget_get_ancestor(line(), GTK_TYPE_BUTTON));  // brings it into view
    keep("meeting-narrow-more");
    driver::press(window, GDK_KEY_Return);
    driver::settle();
  };
  resize({700, 500});
  EXPECT_TRUE(
      here({"chat", "participants", "microphone", "microphone-menu", "camera", "camera-menu", "more", "leave"}));
  for (const char* id : {"react", "share", "view", "chat-menu", "participants-menu"}) EXPECT_FALSE(find(id)) << id;
  keep("meeting-narrow");
  // The entry names the view that one would change to, so the second choice exists only after the
  // first has worked.
  choose(texts.room_speakerView);
  choose(texts.room_gridView);
  choose(texts.room_react);
  driver::click(find("raise-hand"));
  EXPECT_TRUE(waitFor([] { return localHandRaisedProvider()->state(); }));
  choose(texts.room_settings);
  ASSERT_TRUE(sees("close-device-settings"));
  keep("meeting-narrow-devices");
  driver::click(find("close-device-settings"));
  EXPECT_TRUE(gone("close-device-settings"));

  // In the narrow window "back" asks the same question as "leave" does. Escape closes it without
  // leaving.
  driver::click(find("back"));
  EXPECT_TRUE(sees("end-meeting"));
  keep("meeting-narrow-leave");
  driver::press(window, GDK_KEY_Escape);
  EXPECT_TRUE(gone("end-meeting"));
  resize({1280, 720});
  EXPECT_TRUE(here({"react", "share", "view", "chat-menu", "leave"}));
  EXPECT_FALSE(find("back"));
  driver::click(find("leave"));
  ASSERT_TRUE(sees("leave-meeting"));
  // Return must choose leaving alone and not ending the meeting for everybody, which the count of
  // 0 below confirms.
  driver::press(window, GDK_KEY_Return);  // as somebody does who presses it twice: they leave alone
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/home"; }));
  EXPECT_EQ(server->count("POST /meetings/{m}/end"), 0u);
}

TEST_F(RoomPage, LetsItsHostGoOnWhenTheServiceDoesNotEndIt) {
  await(authNotifierProvider()->login("ben", "practice"));
  open("budget", {});
  ASSERT_TRUE(joins());
  driver::settle();
  // The service stays silent for 9 seconds and the toast is due within 8, so the page has to give
  // up before any answer can come.
  server->act("rest/silence", {{"seconds", 9}});
  driver::click(find("leave"));
  ASSERT_TRUE(sees("end-meeting"));
  driver::click(find("end-meeting"));
  EXPECT_TRUE(waitFor([&] { return text("toast") == "Unable to end meeting right now."; }, 8s)) << text("toast");
  driver::click(find("leave"));
  EXPECT_TRUE(sees("end-meeting"));
  // The request was received in spite of the silence and ends the meeting later. The host, who has
  // the question open again by then, is led out.
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/home"; }));  // it did after all
  server->act("reset");
}

TEST_F(RoomPage, LeadsItsHostOnOnceItIsOverEvenBeforeTheServiceSaysSo) {
  await(authNotifierProvider()->login("ben", "practice"));
  open("budget", {});
  ASSERT_TRUE(joins());
  // Asking for another address brings up the question. That address is remembered and must be
  // where the host ends up.
  appRouterProvider()->go("/join/stand-up");
  ASSERT_TRUE(sees("end-meeting"));
  server->act("rest/silence", {{"seconds", 2}});
  driver::click(find("end-meeting"));
  // The meeting ends by another way while the answer to the click is still held back. The page
  // goes on at once, and shows no toast because the host wanted this end.
  server->act("meeting/end", {{"meeting", "budget"}});
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() != "/room/budget"; }));
  EXPECT_TRUE(appRouterProvider()->location().starts_with("/join/stand-up")) << appRouterProvider()->location();
  EXPECT_EQ(text("toast"), "");
  server->act("reset");
}

TEST_F(RoomPage, OutlastsTheSessionOfItsUserAndLetsThemGoWithoutAQuestion) {
  await(authNotifierProvider()->login("anna", "practice"));
  const auto keepAlive = webSocketKeepAliveProvider();
  const auto channel = webSocketNotifierProvider();
  open("stand-up", {});
  ASSERT_TRUE(joins());
  ASSERT_TRUE(waitFor([&] { return channel->state().isConnected(); }));
  // Ending the session closes the realtime channel at once. It then has to open again by itself,
  // without the user, because the meeting goes on.
  await(sessionProvider()->end());
  sessionExpiredProvider()->set(true);
  ASSERT_FALSE(channel->state().isConnected());
  EXPECT_TRUE(waitFor([&] { return channel->state().isConnected(); }));
  EXPECT_TRUE(roomNotifierProvider()->state().isLive());

  // Runs beside the test. Waiting for it here would never end, as the click that closes the dialog
  // comes afterwards.
  spawn(showSessionEndedDialog(window));
  ASSERT_TRUE(sees("session-ended-ok"));
  driver::click(find("session-ended-ok"));
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/login"; }));
  EXPECT_TRUE(waitFor([] { return !roomNotifierProvider()->state().isLive(); }));
}

TEST_F(RoomPage, AsksForThePasscodeUntilItIsRight) {
  open("budget");
  ASSERT_TRUE(sees("passcode"));
  EXPECT_TRUE(find("joining"));  // nothing is wrong yet
  type("passcode", "1");
  driver::click(find("join-with-passcode"));
  const auto checked = [] { return server->count("POST /meetings/{m}/livekit/verify-passcode"); };
  ASSERT_TRUE(waitFor([&] { return checked() == 1; }));
  // The count shows that the request has arrived. The time is for the answer, after which the
  // field must still be there.
  letPass(100ms);
  ASSERT_TRUE(find("passcode"));
  // The digits stand for 246810 and have to be turned into plain ones before they are compared.
  type("passcode", "২৪৬৮১০");  // as a Bengali keyboard writes it
  driver::click(find("join-with-passcode"));
  EXPECT_TRUE(joins());
}

// Plays the part of the host's recorder: "prepare" is answered with the bare path, and any other
// call with a map that holds it.
Task<MethodReply> recorder(std::string method, Value) {
  const Value path = "/videos/meeting.mp4";
  co_return method == "prepare" ? path : Value(ValueMap{{"path", path}});
}

// Adds a meeting that is to be recorded on the host's own device from its start, and opens it as
// that host.
struct PlannedRecording : RoomPage {
  /// The host's page.
  void SetUp() override {
    RoomPage::SetUp();
    await(authNotifierProvider()->login("anna", "practice"));
    // The time is taken from the server's clock and not from this computer's, so the meeting is
    // due now for the server too.
    const auto now = serverNow();
    const auto planned = await(meetingRepositoryProvider()->createMeeting({.title = "Lecture",
                                                                           .scheduledStartTime = now,
                                                                           .scheduledEndTime = now + 1h,
                                                                           .autoRecord = true,
                                                                           .recordingLocation = "LOCAL"}));
    ASSERT_TRUE(planned) << planned.error().message;
    meeting = planned->meetingUuid;
    // The meeting has to be running before the page opens, so that the page joins it and doesn't
    // meet one that is still to be started.
    ASSERT_TRUE(await(meetingRepositoryProvider()->startMeeting(meeting)));
    open(meeting);
  }
  std::string meeting;
};

TEST_F(PlannedRecording, BeginsByItselfOnceAndOnOneDevice) {
  // SetUp opened the room without waiting to be inside, so the recorder can still be put in place
  // before recording begins.
  const auto service = hostServicesProvider()->handle("zunaro/local_recording", recorder);
  const auto recording = localRecordingControllerProvider();
  EXPECT_TRUE(waitFor([&] { return recording->isActive(); }));
  // A second client takes part as co-host. Its menu offers to begin a recording and not to stop
  // one, so the automatic start has stayed with the first device.
  Person ben(*server);
  ben.signIn("ben");
  ben.join(meeting);
  server->act("member/co-host", {{"meeting", meeting}, {"user", "ben"}});
  ben.press("more");
  ben.sees("Record on this device");  // as a host may, but it hasn't begun
  EXPECT_TRUE(await(recording->stop()));
  // Having been stopped by hand, it mustn't begin again by itself although the meeting is still
  // marked for recording.
  EXPECT_FALSE(waitFor([&] { return recording->isActive(); }, 500ms));
}

TEST_F(PlannedRecording, SaysWhenItCannotBegin) {
  // The call fails with an error instead of an answer, and the page has to say so although nobody
  // clicked anything.
  const auto incapable = [](std::string, Value) -> Task<MethodReply> {
    co_return std::unexpected(MethodError{"unsupported", "ffmpeg is not available"});
  };
  const auto service = hostServicesProvider()->handle("zunaro/local_recording", incapable);
  EXPECT_TRUE(waitFor([&] { return text("toast") == texts.room_recordNotOnThisDevice; })) << text("toast");
}

TEST_F(RoomPage, TellsOfNewMessages) {
  open("stand-up");
  ASSERT_TRUE(joins());
  const auto chat = chatNotifierProvider("stand-up");
  // The chat must be loaded and the channel open before the message is sent. Otherwise it would
  // count as history or not arrive.
  ASSERT_TRUE(waitFor([&] { return !chat->state().loading && webSocketNotifierProvider()->state().isConnected(); }));
  // The mention is written with the name in brackets and an id behind it. The toast has to show
  // "@Anna" alone, after the word for the attached photo.
  server->act("member/say", {{"user", "Mira Holm"}, {"text", "Hi @[Anna](g:1)"}, {"file", "photo"}});
  EXPECT_TRUE(waitFor([&] { return text("toast") == "Mira Holm: Photo · Hi @Anna"; })) << text("toast");
  // A draft changes the chat's state and so wakes its listeners, which mustn't tell of the same
  // message again.
  chat->write("Half a sent");
  EXPECT_EQ(text("toast"), "Mira Holm: Photo · Hi @Anna") << "it is told once";
}

TEST_F(RoomPage, WhoeverMayRecordsOnThisDevice) {
  const auto service = hostServicesProvider()->handle("zunaro/local_recording", recorder);
  const EndedRecordingNotice notice(window);
  open("stand-up");
  ASSERT_TRUE(joins());
  const std::string me = roomNotifierProvider()->state().self()->identity;
  // A guest has no right to record by default here. Once it is granted, the entry appears in the
  // menu, which choose waits for.
  server->act("member/may-record", {{"user", me}});
  int opened = 0;
  const auto choose = [&] {
    driver::settle();
    driver::click(find("more"));
    EXPECT_TRUE(waitFor([&] { return menuItem(window, texts.room_recordToDevice) != nullptr; }));
    keep(("meeting-more-" + std::to_string(++opened)).c_str());
    driver::click(menuItem(window, texts.room_recordToDevice));
  };
  choose();
  EXPECT_TRUE(waitFor([] { return localRecordingControllerProvider()->isActive(); }));
  EXPECT_TRUE(sees("recording-badge"));  // as for everybody else
  driver::settle();
  driver::click(find("more"));  // and from there with the keyboard
  ASSERT_TRUE(waitFor([&] { return menuItem(window, texts.room_stopDeviceRecording) != nullptr; }));
  // The two presses count entries, so an entry added to this menu or moved within it can call for
  // another number.
  driver::press(window, GDK_KEY_Up);
  driver::press(window, GDK_KEY_Up);
  driver::press(window, GDK_KEY_Return);
  EXPECT_TRUE(waitFor([&] { return text("toast") == "Recording saved: /videos/meeting.mp4"; })) << text("toast");

  choose();
  ASSERT_TRUE(waitFor([] { return localRecordingControllerProvider()->isActive(); }));
  // Tells the app, as the host would, that the recorder stopped on its own. The controller is idle
  // as soon as the call returns, and the badge goes with it.
  await(hostServicesProvider()->call(kRecordingEvents, "ended", ValueMap{{"path", "/videos/half.mp4"}}));
  EXPECT_EQ(localRecordingControllerProvider()->state(), LocalRecordingStatus::idle);
  EXPECT_TRUE(gone("recording-badge"));
  const std::string lost = "Couldn't record on this device. Recording saved: /videos/half.mp4";
  // The toast of the first recording may still be showing, and this one comes after it.
  EXPECT_TRUE(waitFor([&] { return text("toast") == lost; })) << text("toast");  // after the other one
}

TEST_F(RoomPage, AHostRecordsOnlyIfThePlanIncludesIt) {
  const auto include = [](bool on) { server->act("feature", {{"feature", "local_recording"}, {"on", on}}); };
  // Both kinds of recording are taken out of the plan, so the missing entry can't be put down to
  // the user, who is the host.
  server->act("feature", {{"feature", "cloud_recording"}, {"on", false}});
  include(false);
  await(authNotifierProvider()->login("ben", "practice"));
  open("stand-up");
  ASSERT_TRUE(joins());
  ASSERT_TRUE(waitFor([] { return planLimitsProvider()->state().value.has_value(); }));
  EXPECT_TRUE(roomNotifierProvider()->state().token->host);
  driver::settle();
  driver::click(find("more"));
  const auto isOffered = [&] { return menuItem(window, texts.room_recordToDevice) != nullptr; };
  // An entry that is present anyway shows that the menu has been built. Without this wait the
  // missing one would prove nothing.
  ASSERT_TRUE(waitFor([&] { return menuItem(window, texts.room_meetingInfo) != nullptr; }));
  EXPECT_FALSE(isOffered());
  include(true);
  planLimitsProvider()->load();
  EXPECT_TRUE(waitFor(isOffered));  // in the open menu
  server->act("feature", {{"feature", "cloud_recording"}});
}

// Opens a control, lets somebody else change the state just before the click, and checks that the
// click does what the control said before and not the opposite.
TEST_F(RoomPage, AControlDoesWhatItSaidWhenSomebodyElseWasFaster) {
  await(authNotifierProvider()->login("ben", "practice"));
  open("stand-up");
  ASSERT_TRUE(joins());
  ASSERT_TRUE(waitFor([] { return webSocketNotifierProvider()->state().isConnected(); }));
  // The page's button counts if it carries the wanted name. Otherwise the menu is searched, so the
  // same steps serve both places.
  const auto control = [&](const char* name) {
    GtkWidget* button = find("record");  // of the page
    const char* said = button ? atk_object_get_name(gtk_widget_get_accessible(button)) : "";
    return g_str_equal(said, name) ? button : menuItem(window, name);
  };
  const auto openMenu = [&] { driver::click(find("more")); };
  const auto openPage = [] { roomPanelsProvider("stand-up")->openBeside(RoomPanel::settings, "recording"); };
  // Goes through the repository and not through the page, so the app hears of the change as if
  // another device had made it.
  const auto record = [](bool on) {
    const MeetingPass pass = roomNotifierProvider()->state().pass();
    const auto meetings = meetingRepositoryProvider();
    EXPECT_TRUE(on ? done(await(meetings->startRecording(pass))) : await(meetings->stopRecording(pass)));
  };
  const auto isRecorded = [] { return roomNotifierProvider()->state().recording; };
  const auto showBoard = [](bool on) { server->act("whiteboard", {{"on", on}}); };
  const auto hasBoard = [] { return whiteboardNotifierProvider("stand-up")->state().isOpen(); };
  const struct {
    const char *begin, *end;
    std::function<void()> open;
    std::function<void(bool)> somebodyElse;
    std::function<bool()> isOn;
  } controls[] = {{texts.room_whiteboardOpen, texts.room_whiteboardClose, openMenu, showBoard, hasBoard},
                  {texts.room_startRecording, texts.room_stopRecording, openMenu, record, isRecorded},
                  {texts.room_startRecording, texts.room_stopRecording, openPage, record, isRecorded}};
  // With on = true the control first reads begin, somebody else begins, and it turns to end. The
  // click right afterwards was meant to begin, so the state must stay on for 700 ms. With on =
  // false it is the other way round, which also leaves things switched off for the next row.
  for (const auto& [begin, end, open, somebodyElse, isOn] : controls) {
    for (const bool on : {true, false}) {
      open();
      ASSERT_TRUE(waitFor([&] { return control(on ? begin : end) != nullptr; })) << begin;
      driver::settle();
      somebodyElse(on);
      ASSERT_TRUE(waitFor([&] { return control(on ? end : begin) != nullptr; })) << end;
      // No time may pass between the new label and this click, as somebody who had already aimed
      // at the old one would press.
      driver::clickNow(control(on ? end : begin));
      EXPECT_FALSE(waitFor([&] { return isOn() != on; }, 700ms)) << (on ? begin : end);
    }
  }
  openMenu();
  ASSERT_TRUE(waitFor([&] { return control(texts.room_whiteboardOpen) != nullptr; }));
  driver::settle();
  GtkWidget* entry = control(texts.room_whiteboardOpen);
  showBoard(true);
  ASSERT_TRUE(waitFor([&] { return control(texts.room_whiteboardClose) != nullptr; }));
  // The entry has to be the same widget with a new label. A rebuilt one would lose a button press
  // that had begun on the old one.
  EXPECT_EQ(control(texts.room_whiteboardClose), entry);  // a press that has begun is not lost
  letPass(1s);                                            // and now it has been read
  driver::clickNow(control(texts.room_whiteboardClose));
  EXPECT_TRUE(waitFor([&] { return !hasBoard(); }));
}

TEST_F(RoomPage, GoesBackFromAPanelBeforeItAsksWhetherToLeave) {
  open("stand-up");
  ASSERT_TRUE(joins());
  driver::settle();
  const auto ownTile = [&] { return gtk_test_find_label(window, "Anna (You)"); };
  GtkWidget* tile = ownTile();
  ASSERT_TRUE(tile);
  const auto openInformation = [&] {
    // The keyboard has to start on "more", since closing the panel is expected to bring it back
    // there.
    gtk_widget_grab_focus(find("more"));
    driver::click(find("more"));
    ASSERT_TRUE(waitFor([&] { return menuItem(window, texts.room_meetingInfo) != nullptr; }));
    driver::click(menuItem(window, texts.room_meetingInfo));
    ASSERT_TRUE(sees("meeting-info"));
    driver::settle();
  };
  const auto hasKeyboard = [&](const char* id) {
    GtkWidget* focus = ui::focusOf(window);
    return focus && (focus == find(id) || gtk_widget_is_ancestor(focus, find(id)));
  };

  openInformation();
  keep("meeting-panel");
  // The same label widget is still there, so opening the panel hasn't rebuilt the tile and its
  // picture.
  EXPECT_EQ(ownTile(), tile);  // pictures go on
  driver::press(window, GDK_KEY_Escape);
  EXPECT_FALSE(find("meeting-info"));
  EXPECT_TRUE(hasKeyboard("more"));

  openInformation();
  // goesBack takes one step at a time: the first call closes the panel without a question, and the
  // second, with no panel left, asks.
  EXPECT_TRUE(roomExitCoordinatorProvider()->goesBack());
  EXPECT_FALSE(find("meeting-info"));
  EXPECT_FALSE(find("cancel"));
  EXPECT_TRUE(roomExitCoordinatorProvider()->goesBack());
  EXPECT_TRUE(sees("cancel"));  // and now it asks
}

TEST_F(RoomPage, ANotificationLeadsToTheConversationThatItTellsOf) {
  await(authNotifierProvider()->login("anna", "practice"));
  open("stand-up", {});
  ASSERT_TRUE(joins());
  const auto chat = chatNotifierProvider("stand-up");
  ASSERT_TRUE(waitFor([&] { return !chat->state().loading && webSocketNotifierProvider()->state().isConnected(); }));
  // Without the focus the message is one that the user hasn't seen, and so gets a notification.
  driver::giveFocus(window, false);
  // A message sent before the server knows the listener would be lost, so it is sent again
  // whenever 2 seconds bring nothing.
  ASSERT_TRUE(waitFor([&] {  // until the server knows that she listens
    server->act("member/say", {{"user", "Mira Holm"}, {"to", "anna"}, {"text", "Between us"}});
    return waitFor([&] { return chat->state().latestUnread != nullptr; }, 2s);
  }));
  const std::string mira = chat->state().latestUnread->senderChatId;
  driver::giveFocus(window, true);
  // Comes while the window has the focus. It is now the latest unread one, but the notification
  // told of the private message, and its tap must lead there.
  server->act("member/say", {{"user", "Mira Holm"}, {"text", "To all"}});
  ASSERT_TRUE(waitFor([&] { return chat->state().latestUnread->content == "To all"; }));
  // The payload names the meeting and not the conversation, so that has to be remembered from when
  // the notification was shown.
  notificationTapProvider()->set("chat:stand-up");
  EXPECT_TRUE(sees("chat-field"));
  EXPECT_EQ(chat->state().activePeer, mira);
}

TEST_F(RoomPage, StaysWithoutAQuestionWhenItsOwnLinkIsFollowed) {
  open("stand-up");
  ASSERT_TRUE(joins());
  // A link to the meeting one is in already, passcode included, must change nothing. The link to
  // another meeting below does bring the question.
  appRouterProvider()->go("/join/stand-up?pwd=MjQ2ODEw");
  driver::settle();
  EXPECT_EQ(appRouterProvider()->location(), "/room/stand-up");
  EXPECT_FALSE(find("cancel"));
  appRouterProvider()->go("/join/budget");
  EXPECT_TRUE(sees("cancel"));
}

TEST_F(RoomPage, WarnsOfTheEndAndReturnsWithTheReason) {
  const std::string meeting = "design-review";  // no other test needs it
  server->act("meeting/start", {{"meeting", meeting}});
  open(meeting);
  ASSERT_TRUE(joins());
  ASSERT_TRUE(waitFor([] { return webSocketNotifierProvider()->state().isConnected(); }));
  EXPECT_FALSE(find("ending"));
  // Sets an end 50 seconds ahead. The same order without seconds takes it back, and the warning
  // has to go with it.
  server->act("meeting/end-after", {{"meeting", meeting}, {"seconds", 50}});
  EXPECT_TRUE(sees("ending"));
  EXPECT_TRUE(waitFor([&] { return text("ending-text").ends_with(" · Time limit reached"); })) << text("ending-text");
  server->act("meeting/end-after", {{"meeting", meeting}});
  EXPECT_TRUE(gone("ending"));
  // A dialog is left open on purpose: it belongs to the meeting and must disappear when that ends.
  changeDisplayName(window);
  ASSERT_TRUE(sees("modal-input"));
  server->act("meeting/end", {{"meeting", meeting}, {"reason", "HOST_ALONE"}});
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/guest-join"; }));
  // The toast mustn't run out while nobody is looking. It goes once the window has become active.
  letPass(3500ms);  // the user works with another program
  EXPECT_EQ(text("toast"), "This meeting was closed because nobody else joined.");
  windowActiveProvider()->set(true);
  EXPECT_TRUE(gone("toast"));
  windowActiveProvider()->set(false);
  EXPECT_TRUE(gone("modal-input"));
}

TEST_F(RoomPage, ComesBackByItselfAfterStandbyOrWhenTheWindowWasHidden) {
  // Stands for the system's sleep service. It is declared before the notifier that listens to it,
  // so it is destroyed after that replacement.
  Logind logind;
  const auto wakeUps = wakeUpProvider.replace([&] { return std::make_shared<WakeUpNotifier>(logind.address()); });
  const auto isLost = [&] { return find("rejoin") != nullptr; };
  const auto sleep = [&] { logind.prepareForSleep(true), letPass(200ms); };

  server->act("media/restart", {{"seconds", 600}});
  open("stand-up");
  ASSERT_TRUE(waitFor(isLost));
  sleep();
  server->act("media/restart");  // it is back
  letPass(1s);
  // The media server is back, but the computer still counts as asleep. The app mustn't rejoin
  // until it is told of the waking.
  EXPECT_TRUE(isLost());  // not yet
  // false means that the computer has woken up. That alone brings the user back, without a click
  // on "rejoin".
  logind.prepareForSleep(false);
  EXPECT_TRUE(joins());
  driver::click(find("leave"));
  ASSERT_TRUE(waitFor([] { return appRouterProvider()->location() == "/guest-join"; }));

  // Behind a question or a final answer nothing happens.
  open("budget");
  ASSERT_TRUE(sees("passcode"));
  // Waking up and showing the window again mustn't fetch a new token while the passcode is being
  // asked for, so the number has to stay the same.
  const auto tokens = server->count("POST /meetings/{m}/livekit/token");
  logind.prepareForSleep(false);
  windowHiddenProvider()->set(true);
  windowHiddenProvider()->set(false);
  letPass(300ms);
  EXPECT_EQ(server->count("POST /meetings/{m}/livekit/token"), tokens);
}

TEST_F(RoomPage, AsksWhoeverWasAwayForLongBeforeTheyAreOnAirAgain) {
  Logind logind;
  const auto wakeUps = wakeUpProvider.replace([&] { return std::make_shared<WakeUpNotifier>(logind.address()); });
  // 7 seconds is the longest absence after which one comes back unasked. The sleeps of 200 ms and
  // 8 s below lie on either side of it.
  const auto rooms = roomNotifierProvider.replace([] { return std::make_shared<RoomNotifier>(7s); });
  const auto sleep = [&](auto time) {
    // Blocks the whole thread, so no timer or event runs meanwhile, much as in real standby.
    // letPass afterwards lets the app notice.
    std::this_thread::sleep_for(time);
    logind.prepareForSleep(false);
    letPass(1s);
  };
  open("stand-up");
  ASSERT_TRUE(joins());
  sleep(200ms);
  EXPECT_FALSE(find("rejoin"));
  sleep(8s);
  ASSERT_TRUE(sees("rejoin"));
  // Neither showing the window again nor another waking may answer the question. It takes the
  // user's click to be on air again.
  windowHiddenProvider()->set(true);
  windowHiddenProvider()->set(false);
  sleep(0s);
  EXPECT_TRUE(find("rejoin"));
  driver::click(find("rejoin"));
  EXPECT_TRUE(joins());
}

}  // namespace
