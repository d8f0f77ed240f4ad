/*
 * Checks the lobby, the waiting page and the background settings against the test server, with
 * generated pictures and silence for devices. Tests enter by an address through the router, or put
 * a single page into the window when it needs arguments of its own. They then change devices, plan
 * or meeting from outside and wait for the page, the providers or the server's counts to follow.
 * The device lists are filled before each test. Where a test stands for a new start of the
 * program, the window has to be destroyed before releaseKept is called and the next one is built.
 */
#include "ui/pages/lobby/pre_meeting_page.h"

#include <fstream>

#include "first_meeting/client.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/room/room_leave.h"
#include "support/save_dialog.h"
#include "ui/pages/meetings/waiting_room_page.h"
#include "ui/widgets/settings/background_grid.h"

namespace app {
namespace {

using namespace std::chrono_literals;

class Lobby : public ClientTest {
 protected:
  // Two cameras, so that one can be pulled out while another remains. The sources are GStreamer
  // test elements and need no hardware.
  void SetUp() override {
    plugIn({camera("front"), camera("other")});
    deviceListsProvider()->microphones->set(
        {{.kind = Device::Kind::microphone,
          .id = "microphone",
          .name = "Microphone",
          .elements = "audiotestsrc is-live=true wave=silence samplesperbuffer=480"}});
    deviceListsProvider()->speakers->set({});
  }
  // Id and name are the same, so a camera can be recognised by its id in the texts on the page.
  static Device camera(const char* id, const char* elements = "videotestsrc is-live=true pattern=white") {
    return {.kind = Device::Kind::camera, .id = id, .name = id, .elements = elements};
  }
  // Replaces the whole list: a camera left out of it counts as pulled out, and {} pulls out the
  // last one.
  static void plugIn(DeviceList cameras) { deviceListsProvider()->cameras->set(std::move(cameras)); }
  static bool isCameraOn() { return localMediaProvider()->camera.isOn(); }
  // The camera being on isn't enough, since the switch may still be pending, and a click in that
  // time could meet a half-finished change.
  bool cameraComesOn() {
    return waitFor([] { return isCameraOn() && !localMediaProvider()->state().cameraPending; });
  }
};

TEST_F(Lobby, ShowsOneselfOnlyWhenAskedAndTakesTheChoiceAlong) {
  // Both are saved as on, and yet the lobby has to begin with the camera off until it is asked
  // for.
  preMeetingPreferencesProvider()->set({.cameraEnabled = true, .micEnabled = true});
  signIn("ben");
  openAt("/room/stand-up/preview");
  ASSERT_TRUE(reads("Your camera is turned off"));
  EXPECT_FALSE(isCameraOn());
  EXPECT_TRUE(isShown("Join"));  // it runs already
  click("camera");
  EXPECT_TRUE(cameraComesOn());
  EXPECT_FALSE(isShown("Your camera is turned off"));
  // The page didn't order this change, so it mustn't take it for a failure. Settling first gives a
  // wrong notice the time to appear.
  await(localMediaProvider()->setCameraEnabled(false));  // by another switch, as in its settings
  driver::settle();
  EXPECT_FALSE(isShown("Camera is unavailable or blocked. Continuing with audio only."));
  click("camera");
  EXPECT_TRUE(cameraComesOn());

  plugIn({camera("other")});  // the one in use was pulled out
  EXPECT_TRUE(reads("front disconnected. Using other."));
  EXPECT_TRUE(cameraComesOn());
  plugIn({});
  EXPECT_TRUE(reads("No camera found. You can join with audio only."));
  EXPECT_TRUE(waitFor([] { return !isCameraOn(); }));
  click("camera");
  EXPECT_TRUE(reads("Camera is unavailable or blocked. Continuing with audio only."));
  // "nothing" names no GStreamer element, so this camera is listed but can't be opened.
  plugIn({camera("broken", "nothing")});
  click("camera");
  EXPECT_TRUE(waitFor([&] {
    GtkWidget* notice = find("device-notice");
    return notice && gtk_label_get_text(GTK_LABEL(notice)) ==
                         std::string("Camera is unavailable or blocked. Continuing with audio only.");
  }));

  // A single click leaves the microphone on, so it too had begun switched off in spite of the
  // saved choice. The camera that couldn't open is saved as off.
  click("microphone");
  click("join");
  EXPECT_TRUE(reaches("/room/stand-up"));
  EXPECT_TRUE(preMeetingPreferencesProvider()->state().micEnabled);
  EXPECT_FALSE(preMeetingPreferencesProvider()->state().cameraEnabled);
}

TEST_F(Lobby, FitsASmallWindowAndKeepsTheChoiceWhenThatGrows) {
  signIn("ben");
  openAt("/room/stand-up/preview");
  ASSERT_TRUE(sees("cameras"));
  // At this size the list of cameras leaves the page, and the devices are reached through a
  // dialog.
  resize({720, 540});
  ASSERT_TRUE(gone("cameras"));
  // Scrolled to 0 means that the page begins at its top and hasn't jumped down to the button for
  // joining.
  GtkWidget* scroller = gtk_widget_get_ancestor(find("join"), GTK_TYPE_SCROLLED_WINDOW);
  EXPECT_EQ(gtk_adjustment_get_value(gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(scroller))), 0);
  click("camera");
  EXPECT_TRUE(cameraComesOn());
  click("open-device-settings");
  ASSERT_TRUE(sees("device-settings"));

  // The wide layout returns while the dialog is open. It mustn't take the keyboard to its own
  // button, and the camera has to run on through the change.
  resize({1280, 720});
  EXPECT_NE(ui::focusOf(window), find("join"));  // behind the dialog
  click("close-device-settings");
  EXPECT_TRUE(reads("Audio & Video Settings"));
  EXPECT_TRUE(isCameraOn());
  resize({720, 540});
  plugIn({});
  EXPECT_TRUE(waitFor([&] { return !gtk_widget_is_sensitive(find("camera")); }));
  ASSERT_TRUE(sees("device-notice"));  // for which the picture makes room
  GtkWidget* page = gtk_widget_get_ancestor(find("join"), GTK_TYPE_SCROLLED_WINDOW);
  GtkAdjustment* way = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(page));
  driver::settle();
  // When the whole height equals the visible height there is nothing left to scroll. The layout
  // may need several rounds for that, hence the wait.
  EXPECT_TRUE(waitFor([&] { return gtk_adjustment_get_upper(way) == gtk_adjustment_get_page_size(way); }));
}

TEST_F(Lobby, KeepsTheBackgroundOfTheLastTimeIfThePlanStillIncludesIt) {
  const auto effect = [] { return preMeetingPreferencesProvider()->state().backgroundEffect.type; };
  // Plays the part of the host's effects engine: it claims support and answers any other call with
  // the track it was given, so such a call has to carry a "trackId".
  const auto engine = [](std::string method, Value asked) -> Task<MethodReply> {
    if (method == "isSupported") co_return true;
    co_return ValueMap{{"trackId", *asked.get<std::string>("trackId")}};  // the picture as it is
  };
  const auto service = hostServicesProvider()->handle("zunaro/background_effects", engine);
  signIn();
  backgroundEffectServiceProvider()->saveEffect({.type = BackgroundEffect::Type::blur});
  openAt("/room/stand-up/preview");
  // The saved blur applies before the plan is known, and must still apply once the plan has been
  // loaded and allows it.
  EXPECT_EQ(effect(), BackgroundEffect::Type::blur);
  EXPECT_TRUE(waitFor([] { return planAllowsVirtualBackgroundProvider()->state(); }));
  EXPECT_EQ(effect(), BackgroundEffect::Type::blur);

  server->act("feature", {{"feature", "virtual_background"}, {"on", false}});
  planLimitsProvider()->load();
  EXPECT_TRUE(waitFor([&] { return effect() == BackgroundEffect::Type::none; }));
  // Losing the feature changes the effect in use and leaves the saved one as it was, so the choice
  // isn't forgotten.
  EXPECT_EQ(backgroundEffectServiceProvider()->loadSavedEffect().type, BackgroundEffect::Type::blur);
  server->act("feature", {{"feature", "virtual_background"}});
}

TEST_F(Lobby, SaysWhenTheRoomBehindOneIsSeenAfterAll) {
  signIn();  // without a host that could blur anything
  backgroundEffectServiceProvider()->saveEffect({.type = BackgroundEffect::Type::blur});
  openAt("/room/stand-up/preview");
  click("camera");
  EXPECT_TRUE(reads(texts.room_bgEffectUnavailable));
}

TEST_F(Lobby, ItsSettingsAreWiderWhereBackgroundsCanRun) {
  // One round for a host without effects and one for a host with them: 460 wide without the two
  // extra entries, 820 with both.
  for (const auto& [can, width] : {std::pair(false, 460), std::pair(true, 820)}) {
    const auto host = hostServicesProvider()->handle("zunaro/background_effects",
                                                     [can](auto, auto) -> Task<MethodReply> { co_return can; });
    signIn();
    openAt("/room/stand-up/preview");
    click("background");
    ASSERT_TRUE(sees("device-settings"));
    EXPECT_TRUE(waitFor([&] { return gtk_widget_get_allocated_width(find("device-settings")) == width; })) << width;
    for (const char* more : {"Blur", "Maximum participants per screen"}) EXPECT_EQ(isShown(more), can) << more;
    // Clearing the pointer keeps later steps off the destroyed window. The next round then signs
    // in and builds its page under the other answer of the host.
    gtk_widget_destroy(std::exchange(window, nullptr));
    releaseKept();
  }
}

TEST_F(Lobby, TheBackgroundStaysIfAnotherPictureCantBeRead) {
  const TempFolder folder;
  // The ending promises a picture and the content is plain text, so the failure comes when it is
  // read and not when it is chosen.
  std::ofstream(folder / "broken.jpg") << "no picture";
  const BackgroundEffect blur{.type = BackgroundEffect::Type::blur};
  backgroundEffectServiceProvider()->saveEffect(blur);
  show(ui::make<BackgroundEffectGrid>(3));
  clickText("Custom");
  ASSERT_TRUE(waitFor(openFileDialog));
  auto* dialog = GTK_FILE_CHOOSER(openFileDialog());
  gtk_file_chooser_set_filename(dialog, (folder / "broken.jpg").c_str());
  // GTK takes up the file name asynchronously. Accepting before it is known would hand over no
  // file.
  ASSERT_TRUE(waitFor([&] { return gtk_file_chooser_get_filename(dialog) != nullptr; }));
  gtk_dialog_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
  EXPECT_TRUE(reads("Could not open the image. Please try another."));
  EXPECT_EQ(preMeetingPreferencesProvider()->state().backgroundEffect, blur);
}

TEST_F(Lobby, ShowsTheChosenCameraAlsoAfterARestart) {
  signIn();
  openAt("/room/stand-up/preview");
  ASSERT_TRUE(reads("front"));
  click("cameras");
  clickText("other");
  // The old name has to be gone before the window is, so that the choice has really been taken up.
  ASSERT_TRUE(waitFor([&] { return !isShown("front"); }));
  gtk_widget_destroy(std::exchange(window, nullptr));
  releaseKept();

  // Fills the device lists again after the release. Only what was stored can now tell that "other"
  // had been chosen.
  SetUp();
  signIn();
  openAt("/room/stand-up/preview");
  EXPECT_TRUE(reads("other"));
  click("camera");
  EXPECT_TRUE(cameraComesOn());
  EXPECT_EQ(localMediaProvider()->state().camera->id, "other");
}

TEST_F(Lobby, OpensAlsoWhenTheServiceIsSilentAndSaysWhenAMeetingIsClosed) {
  signIn();
  server->act("meeting/expire-link", {{"meeting", "weekly"}});
  openAt("/room/weekly/preview");
  EXPECT_TRUE(reads("This meeting link has expired. Please request a new meeting link from the host."));
  click("retry");
  EXPECT_TRUE(reaches("/home"));

  server->act("rest/silence", {{"seconds", 5}});
  gtk_widget_destroy(window);
  show(ui::make<PreMeetingPage>("stand-up", false, PageExtra(), 100ms));
  // The 4 seconds allowed are shorter than the 5 of silence, so the button can't have waited for
  // an answer.
  EXPECT_TRUE(waitFor([&] { return find("join") != nullptr; }, 4s));
}

TEST_F(Lobby, TellsSoonThatTheMeetingHasEndedMeanwhile) {
  openAt("/room/stand-up/preview");
  ASSERT_TRUE(waitFor([] { return server->count("POST /meetings/{m}/livekit/token") == 1; }));  // to be inside at once
  // The token was given out before the end, so the lobby can't learn of it from that answer and
  // has to find out after the click.
  server->act("meeting/end");
  click("join");
  EXPECT_TRUE(waitFor([&] { return isShown("The meeting has been ended by the host."); }, 8s));
}

TEST_F(Lobby, TellsALinkThatHasExpiredMeanwhileFromAMeetingThatIsOver) {
  constexpr const char* kToken = "POST /meetings/{m}/livekit/token";
  const auto before = server->count(kToken);
  server->act("rest/fail", {{"call", kToken}, {"status", 503}});  // so that it is asked for again
  openAt("/room/stand-up/preview");
  // The ordered failure must be used up by the lobby's early request. Otherwise it would strike
  // the one made on joining, whose answer is the point here.
  ASSERT_TRUE(waitFor([&] { return server->count(kToken) > before; }));
  server->act("meeting/expire-link");
  click("join");
  EXPECT_TRUE(reads("This meeting link has expired. Please request a new meeting link from the host."));
}

TEST_F(Lobby, TheHostStartsTheMeetingAndOthersWaitForIt) {
  signIn("ben");
  openAt("/room/design-review/preview");
  click("join");
  EXPECT_TRUE(reaches("/room/design-review/waiting"));
  EXPECT_TRUE(reads("Meeting hasn't started yet"));
  // A second Return mustn't press anything on the waiting page, least of all the button for
  // leaving.
  driver::press(window, GDK_KEY_Return);  // once more than the lobby needed
  EXPECT_EQ(appRouterProvider()->location(), "/room/design-review/waiting");
  click("leave");
  EXPECT_TRUE(reaches("/home"));
  EXPECT_TRUE(waitFor([&] { return server->count("POST /meetings/{m}/waiting-room/leave") == 1; }));

  await(authNotifierProvider()->logout());
  signIn("anna");
  appRouterProvider()->go("/room/design-review/preview");
  ASSERT_TRUE(reads("Start Meeting"));
  click("join");
  EXPECT_TRUE(reaches("/room/design-review"));
  EXPECT_EQ(server->count("POST /meetings/{m}/start"), 1);
}

TEST_F(Lobby, TheHostCanStartTheMeetingFromTheWaitingPage) {
  openAt("/room/design-review/waiting");
  EXPECT_TRUE(reads("Are you the host? Log in to start the meeting."));
  click("host-sign-in");
  EXPECT_TRUE(reaches("/login"));
  signIn("anna");
  EXPECT_TRUE(reaches("/join/design-review"));

  appRouterProvider()->go("/room/design-review/waiting");
  // The refusal is good for one call: its text is shown, and the next click starts the meeting.
  server->refuse("POST /meetings/{m}/start", "Not now.");
  click("start");
  EXPECT_TRUE(reads("Not now."));
  click("start");
  EXPECT_TRUE(reaches("/room/design-review"));
}

TEST_F(Lobby, WaitsToBeLetIn) {
  // With 0 seconds nobody is let in until the test decides, so the order of the steps below is the
  // test's own.
  server->act("waiting-room", {{"seconds", 0}});
  const auto requests = [] { return server->count("POST /meetings/{m}/waiting-room/request"); };
  const auto before = requests();
  for (const char* name : {"anna", ""}) {  // with an account, and without
    if (*name) signIn(name);
    const auto earlier = requests();
    show(ui::make<WaitingRoomPage>("interview", ValueMap{{"name", std::string("Anna")}}));
    EXPECT_TRUE(reads("Waiting to be admitted"));
    const std::string answers = std::string("/queue/participant/") + (*name ? "u:" : "g:");
    // Signed-in users get their answers on a queue with "u:" and guests on one with "g:". A
    // decision sent before the page listens there could be missed, so the test looks for the queue
    // at the server first.
    const auto hearsAnswers = [&] { return toJsonText(server->look("realtime")).contains(answers); };
    ASSERT_TRUE(waitFor([&] { return requests() > earlier && hearsAnswers(); }));
    server->act("waiting-room/decide", {{"meeting", "interview"}});
    EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/room/interview"; }, 4s));
    if (*name) await(authNotifierProvider()->logout());
    gtk_widget_destroy(std::exchange(window, nullptr));
    // Leaves the room's address, or the next round would find it already reached before anybody
    // was let in.
    appRouterProvider()->go("/login");
  }
  // Two rounds, two requests: a page that knocked twice would make this before + 3 or more.
  EXPECT_EQ(requests(), before + 2);

  show(ui::make<WaitingRoomPage>("design-review", PageExtra()));
  ASSERT_TRUE(waitFor([&] { return webSocketNotifierProvider()->state().isConnected() && requests() == before + 3; }));
  server->act("waiting-room/decide", {{"meeting", "design-review"}, {"admitted", false}});
  EXPECT_TRUE(reads("Access denied"));
  gtk_widget_destroy(std::exchange(window, nullptr));

  server->act("meeting/end", {{"meeting", "budget"}});
  show(ui::make<WaitingRoomPage>("budget", PageExtra()));
  EXPECT_TRUE(reads("Meeting Ended"));
}

TEST_F(Lobby, LeadsWhoMustSignInBackToTheMeetingWithThePasscode) {
  server->act("meeting/start", {{"meeting", "budget"}});
  server->act("meeting/require-sign-in", {{"meeting", "budget"}});
  show(ui::make<RootView>());
  // The passcode goes along beside the address and not in it. Reaching the lobby afterwards shows
  // that it outlasted the way through the sign-in.
  appRouterProvider()->go("/room/budget", ValueMap{{"name", std::string("Zoë")}, {"passcode", std::string("246810")}});
  EXPECT_TRUE(reaches("/login"));
  signIn("anna");
  EXPECT_TRUE(reaches("/room/budget/preview"));
}

TEST_F(Lobby, KnocksAgainIfNobodyHeardIt) {
  // With 50 ms the next try comes soon. The first request fails with 503, so a name on the
  // server's list proves that there was a second one.
  const auto impatient =
      waitingRoomNotifierProvider.replace([] { return std::make_shared<WaitingRoomNotifier>(50ms); });
  server->act("waiting-room", {{"seconds", 0}});
  server->act("rest/fail", {{"call", "POST /meetings/{m}/waiting-room/request"}, {"status", 503}});
  show(ui::make<WaitingRoomPage>("interview", ValueMap{{"name", std::string("Zoë")}}));
  EXPECT_TRUE(waitFor([] { return toJsonText(server->look("meetings")).contains("Zoë"); }));
}

TEST_F(Lobby, AsksWhoeverIsLetInWhileTheComputerSleeps) {
  const auto asleep =
      waitingRoomNotifierProvider.replace([] { return std::make_shared<WaitingRoomNotifier>(5s, 500ms); });
  server->act("waiting-room", {{"seconds", 0}});
  appRouterProvider()->go("/room/interview/waiting", ValueMap{{"name", std::string("Zoë")}});
  show(ui::make<RootView>());
  ASSERT_TRUE(waitFor([] { return toJsonText(server->look("meetings")).contains("Zoë"); }));
  // One second without a question is twice the 500 ms set above, so the page takes the computer to
  // have slept. It then leads to the lobby instead of straight into the room.
  letPass(1s);  // as if it were longer than between two questions
  server->act("waiting-room/decide", {{"meeting", "interview"}});
  ASSERT_TRUE(reaches("/room/interview/preview"));
  click("join");
  EXPECT_TRUE(reaches("/room/interview"));
}

TEST_F(Lobby, KnocksBeforeItAsksForAnythingElse) {
  server->act("waiting-room", {{"seconds", 0}});
  // The request for the meeting's details is broken off, and the name must reach the server's list
  // nevertheless.
  server->act("rest/break-off", {{"call", "GET /meetings/public/{m}"}, {"seconds", 25}});
  show(ui::make<WaitingRoomPage>("interview", ValueMap{{"name", std::string("Zoë")}}));
  EXPECT_TRUE(waitFor([] { return toJsonText(server->look("meetings")).contains("Zoë"); }));
}

TEST_F(Lobby, KnocksAgainAtTheNextSessionAndSaysGoodbyeAfterARefusal) {
  const auto impatient =
      waitingRoomNotifierProvider.replace([] { return std::make_shared<WaitingRoomNotifier>(50ms); });
  const ValueMap weekly{{"meeting", "weekly"}};
  const auto isListed = [] { return toJsonText(server->look("meetings")).contains("Zoë"); };
  server->act("waiting-room", {{"seconds", 0}});
  signIn("ben");
  // Changing the option takes the meeting's host, so the test signs in for this and then goes on
  // as a guest.
  ASSERT_TRUE(await(meetingDetailsNotifierProvider("weekly")->changeOption(&MeetingModel::waitingRoomEnabled, true)));
  await(authNotifierProvider()->logout());
  server->act("meeting/start", weekly);
  appRouterProvider()->go("/room/weekly/waiting", ValueMap{{"name", std::string("Zoë")}});
  show(ui::make<RootView>());
  ASSERT_TRUE(waitFor(isListed));

  // The list of those waiting belongs to one session. The page has to stay through the end and
  // knock anew when the next session starts.
  server->act("meeting/end", weekly);
  ASSERT_TRUE(reads(texts.meeting_notStartedTitle));
  server->act("meeting/start", weekly);
  ASSERT_TRUE(reads(texts.waitingSubtitle));
  EXPECT_TRUE(waitFor(isListed));

  server->act("meeting/restart", weekly);  // too soon for any answer to say "not started"
  EXPECT_TRUE(waitFor(isListed));
  // Six more polls have to pass while at most one more knock is counted. One is allowed because it
  // may have been under way when the numbers were taken.
  const auto knocks = server->count("POST /meetings/{m}/waiting-room/request");
  const auto polls = server->count("GET /meetings/{m}/livekit/join-readiness");
  ASSERT_TRUE(waitFor([&] { return server->count("GET /meetings/{m}/livekit/join-readiness") > polls + 5; }));
  EXPECT_LE(server->count("POST /meetings/{m}/waiting-room/request"), knocks + 1) << "once is enough";

  // Sends the refusal as a realtime event to the guest's own queue, past the server's own way of
  // deciding.
  server->act("realtime/publish", {{"destination", "/queue/participant/g:" + *guestParticipantId()},
                                   {"body", ValueMap{{"eventType", "PARTICIPANT_DENIED"}}}});
  ASSERT_TRUE(reads(texts.waitingDeniedTitle));
  click("leave");
  // Leaving after the refusal still has to tell the server.
  EXPECT_TRUE(waitFor([] { return server->count("POST /meetings/{m}/waiting-room/leave") == 1; }));
}

}  // namespace
}  // namespace app
