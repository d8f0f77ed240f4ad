// What people do with each other in a meeting, on its page: who is let in, who asks for what.
#include "core/utils/window_activity.h"
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/chat/chat_provider.h"
#include "providers/devices/backgrounds_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/preferences/notification_settings_provider.h"
#include "providers/room/participant_requests_provider.h"
#include "providers/room/reactions_provider.h"
#include "providers/room/room_panels.h"
#include "providers/room/waiting_room_provider.h"
#include "rooms/room_engine.h"
#include "services/desktop_notifications.h"
#include "support/notification_server.h"
#include "ui/widgets/room/stage/participant_visibility.h"

namespace app {
namespace {

using namespace std::chrono_literals;

class People : public ClientTest {
 protected:
  void SetUp() override {
    // The lists are filled before anybody signs in, so the client finds its devices from the
    // start.
    deviceListsProvider()->microphones->set({{.kind = Device::Kind::microphone,
                                              .id = "microphone",
                                              .name = "Microphone",
                                              .elements = "audiotestsrc is-live=true samplesperbuffer=480"}});
    // It is never opened, but without any a notice would take the place of others after a while.
    deviceListsProvider()->speakers->set(
        {{.kind = Device::Kind::speaker, .id = "speaker", .name = "Speaker", .elements = "nothing"}});
  }
  /// Into a meeting of theirs, or somebody else's.
  void join(const char* user, const char* meeting) {
    // The meeting is started before its page is opened. More than one participant means that
    // somebody besides the user is there, which the tests need to act on.
    signIn(user);
    server->act("meeting/start", {{"meeting", std::string(meeting)}});
    openAt("/room/" + std::string(meeting));
    ASSERT_TRUE(waitFor([] { return room().participants.size() > 1 && channel().isConnected(); }));
  }
  static const RoomState& room() { return roomNotifierProvider()->state(); }
  static const WebSocketState& channel() { return webSocketNotifierProvider()->state(); }
  // Press and release are sent apart, so that a test can hold the key for as long as it likes, or
  // press it repeatedly without a release.
  void space(GdkEventType type) {
    driver::send(type, gtk_widget_get_window(window), [](GdkEvent* event) { event->key.keyval = GDK_KEY_space; });
  }
  static bool isWanted() { return preMeetingPreferencesProvider()->state().micEnabled; }
};

TEST_F(People, AHostLetsInWhoKnocks) {
  server->act("waiting-room", {{"seconds", 0}});
  join("anna", "design-review");
  // The list behind the notices. It shows whether somebody was really let in, whatever the notice
  // says.
  const auto waiting = waitingRoomParticipantsNotifierProvider("design-review");
  const auto knock = [](const char* name) {
    server->act("waiting-room/knock", {{"meeting", "design-review"}, {"name", std::string(name)}});
  };
  knock("Noor Aziz");
  EXPECT_TRUE(reads("Noor Aziz entered the waiting room"));
  knock("Omar Diaz");
  EXPECT_TRUE(reads("Omar Diaz entered the waiting room"));
  // Omar's notice has just taken the place of Noor's under the pointer. Such a press must admit
  // neither, so both are still waiting after a whole second.
  clickText("Admit");  // which was meant for Noor
  EXPECT_FALSE(waitFor([&] { return waiting->state().size() != 2; }, 1s));

  // One goes as another comes.
  server->act("waiting-room/decide", {{"meeting", "design-review"}});
  knock("Ben Keller");
  EXPECT_TRUE(reads("Ben Keller entered the waiting room"));
  // A press right after a notice has changed is ignored, as seen above. The pause makes the next
  // one count.
  letPass(1s);

  // The refusal has to show the service's own text and then offer the person again, so that the
  // host can repeat the press.
  server->refuse("POST /meetings/{m}/waiting-room/admit", "Try again.");
  clickText("Admit");
  EXPECT_TRUE(reads("Try again."));
  EXPECT_TRUE(waitFor([&] { return waiting->state().size() == 1; }));
  EXPECT_TRUE(reads("Ben Keller entered the waiting room"));
  clickText("Admit");
  // Two requests: the refused one and the one that went through. The press that was ignored at the
  // beginning sent none.
  EXPECT_TRUE(waitFor([] { return server->count("POST /meetings/{m}/waiting-room/admit") == 2; }));
  EXPECT_TRUE(waitFor([&] { return waiting->state().empty(); }));

  // The knock comes while the realtime connection is down, so the client has to learn of it once
  // it is back.
  server->act("realtime/drop", {{"seconds", .2}});
  knock("Ida Lund");
  EXPECT_TRUE(reads("Ida Lund entered the waiting room"));
}

TEST_F(People, WhoWasAwayWhenTheHostTurnedSomethingOffIsToldAgain) {
  constexpr const char* kMuting = "POST /meetings/{m}/livekit/participants/{identity}/mute";
  const Other omar("omar-omar");
  join("ben", "stand-up");
  // With Mira gone, two participants can only be Ben and Omar, and the only camera to stop is
  // Omar's.
  server->act("member/remove", {{"user", "Mira Holm"}});
  media::Camera camera([](auto&&) {}, "Omar's");
  await(camera.turnOn(kCamera));
  const std::string identity = *omar.seat.participantId;
  // Takes a null publication as off, so it can be asked before anything is published.
  const auto isOn = [](const media::Publication* sent) { return sent && !sent->muted; };
  const auto isSeen = [&] { return room().find(identity) && isOn(room().find(identity)->find(Source::camera)); };
  // Drops Omar in such a way that he returns as a new session: his identity stays, his sid
  // changes. Comparing sids tells the return from the state before the drop, in which he would
  // also be found with a camera.
  const auto connectsAnew = [&] {
    const std::string former = room().find(identity)->sid;
    server->act("member/drop", {{"user", identity}, {"forget", true}});
    return waitFor([&] {
      const auto now = room().find(identity);
      return now && now->sid != former && now->find(Source::camera) && omar.room->isConnected();
    });
  };
  await(omar.room->publish(Source::camera, camera.track(), {}));
  ASSERT_TRUE(waitFor([&] { return isSeen() && room().participants.size() == 2; }));
  roomPanelsProvider("stand-up")->open(RoomPanel::participants);
  ASSERT_TRUE(sees("person-camera"));

  // Omar has to be away when the host presses, so that the order can't reach him. The wait makes
  // sure that his own client has noticed it.
  server->act("member/drop", {{"user", identity}, {"slow", 600}});
  ASSERT_TRUE(waitFor([&] { return !omar.room->isConnected(); }));
  // Each row may have a button of this widget name, so the accessible name picks the one that now
  // offers to stop a camera.
  driver::click(ui::findShown(window, [](GtkWidget* each) {
    const char* name = atk_object_get_name(gtk_widget_get_accessible(each));
    return gtk_widget_get_name(each) == std::string("person-camera") && name == std::string("Stop video");
  }));
  ASSERT_TRUE(waitFor([&] { return !isSeen(); }));
  ASSERT_TRUE(connectsAnew());
  // Checked on both sides: Omar's own client has to have his camera muted, and Ben must not see it
  // any more.
  ASSERT_TRUE(waitFor([&] { return !isOn(omar.find(identity, Source::camera)) && !isSeen(); }));

  // Who has heard it and turns it on again is left alone. LiveKit's core tells it twice, one right after the other.
  letPass(300ms);
  omar.room->setMuted(Source::camera, false);
  ASSERT_TRUE(waitFor(isSeen));
  ASSERT_TRUE(connectsAnew());
  // Two requests in all: the host's press and the repeat after the first return. Omar turned the
  // camera on himself after that, so his second return must not add a third.
  EXPECT_FALSE(waitFor([&] { return server->count(kMuting) != 2; }, 1s));
}

TEST_F(People, WhoDidNotHearThatAllAreMutedIsMutedAlone) {
  // Their clients don't hear what the service tells all.
  const Other omar("omar-omar"), ida("ida-ida"), noor("noor-noor");
  join("ben", "stand-up");
  media::Microphone microphone(std::make_shared<media::Processing>(), [](auto&&) {}, "theirs");
  await(microphone.use(kMicrophone));
  await(microphone.turnOn());
  // Looks the person up anew each time, as they come and go. Whoever is absent or sends no
  // microphone counts as not heard.
  const auto isHeard = [](const Other& who) {
    const auto person = room().find(*who.seat.participantId);
    const auto* sent = person ? person->find(Source::microphone) : nullptr;
    return sent && !sent->muted;
  };
  // Everybody publishes the same local track, so one microphone is enough for three speakers.
  const auto speaks = [&](const Other& who) {
    await(who.room->publish(Source::microphone, microphone.track()));
    return waitFor([&] { return isHeard(who); });
  };
  ASSERT_TRUE(speaks(omar) && speaks(ida));
  roomPanelsProvider("stand-up")->open(RoomPanel::participants);
  // Omar is away when all are muted and misses it. Ida is there, and Noor hasn't spoken yet, which
  // makes the three cases this test tells apart.
  server->act("member/drop", {{"user", *omar.seat.participantId}, {"slow", 600}});
  ASSERT_TRUE(waitFor([&] { return !omar.room->isConnected(); }));
  click("mute-all");
  // Ida mutes herself and later unmutes, after the host's press. That is her own decision and has
  // to stand, as does Noor's first word.
  ida.room->setMuted(Source::microphone, true);
  EXPECT_TRUE(reads("All participants muted"));
  ASSERT_TRUE(waitFor([&] { return !isHeard(ida); }));
  ida.room->setMuted(Source::microphone, false);
  ASSERT_TRUE(speaks(noor));  // for the first time

  ASSERT_TRUE(waitFor([&] { return !isHeard(omar); }));
  // Gives an empty text while Omar is absent, so the wait below can tell his being away from his
  // return under a new sid.
  const auto sid = [&] {
    const auto person = room().find(*omar.seat.participantId);
    return person ? person->sid : "";
  };
  const std::string former = sid();
  server->act("member/drop", {{"user", *omar.seat.participantId}, {"forget", true}});
  ASSERT_TRUE(waitFor([&] { return !sid().empty() && sid() != former && omar.room->isConnected(); }));
  // Nobody pressed mute on a single person here. Both requests come from the client itself,
  // following up on the one press for all.
  ASSERT_TRUE(waitFor([] { return server->count("POST /meetings/{m}/livekit/participants/{identity}/mute") == 2; }));
  EXPECT_TRUE(waitFor([&] { return !isHeard(omar); }));
  // Following up on Omar must not touch those who began to speak after the press.
  EXPECT_TRUE(isHeard(ida) && isHeard(noor));
}

TEST_F(People, OnlyHostsAskOneToSpeakAndMuteEverybody) {
  const auto requests = participantRequestsProvider();
  // The first counts each request packet that arrives, the second only those that the client takes
  // up. Their difference is what was turned down.
  int received = 0, accepted = 0;
  const auto packets = roomNotifierProvider()->onData("request", [&](auto&&) { ++received; });
  const auto listener = requests->listen([&](const auto& request) { accepted += request.has_value(); });
  join("ben", "design-review");
  const auto ask = [](const char* source, const char* id) {
    server->act("member/ask",
                {{"meeting", "design-review"}, {"user", "Mira Holm"}, {"to", "ben"}, {"source", source}, {"id", id}});
  };
  ask("microphone", "1");  // a participant like any other
  ASSERT_TRUE(waitFor([&] { return received == 1; }));
  server->act("member/co-host", {{"meeting", "design-review"}, {"user", "Mira Holm"}});
  // The client has to know of her new role before she asks again, or the request would still be
  // judged as a participant's.
  ASSERT_TRUE(waitFor([] { return !coHostProvider()->state().empty(); }));
  ask("camera", "2");
  EXPECT_TRUE(reads("Mira Holm asked you to start your video"));
  // Two packets have arrived but one was accepted: the first, from before she was co-host, has
  // left no trace.
  EXPECT_EQ(accepted, 1);
  clickText("Later");
  EXPECT_TRUE(gone("room-toast"));
  EXPECT_FALSE(room().cameraWanted);
  // The same id means the same request. The packet arrives, which makes three received, but it is
  // not shown again and accepted stays at one.
  ask("camera", "2");  // her connection broke, and she can't know that it had arrived
  ASSERT_TRUE(waitFor([&] { return received == 3; }));
  EXPECT_EQ(accepted, 1);

  const auto isHeard = [] { return room().isMicrophoneEnabled(); };
  ask("microphone", "3");
  EXPECT_TRUE(reads("Mira Holm asked you to unmute"));
  clickText("Unmute");
  EXPECT_TRUE(waitFor(isHeard));
  server->act("member/mute", {{"meeting", "design-review"}, {"user", "ben"}});
  EXPECT_TRUE(reads("The host muted your microphone"));
  // Both have to fall. If only the sending stopped, the remaining wish could bring the microphone
  // back.
  EXPECT_TRUE(waitFor([&] { return !room().microphoneWanted && !isHeard(); }));
  letPass(1s);  // until Ben has read it
  clickText("Unmute");
  // Checked without waiting, so the wish is there while the microphone may not have been published
  // yet. Muting everybody has to withdraw a mere wish, too.
  EXPECT_TRUE(room().microphoneWanted);  // and is still on its way when everybody is muted
  server->act("meeting/mute-all", {{"meeting", "design-review"}});
  EXPECT_TRUE(reads("Host muted all participants"));
  EXPECT_TRUE(waitFor([&] { return !room().microphoneWanted && !isHeard(); }));
  letPass(1s);
  ask("microphone", "4");
  EXPECT_TRUE(reads("Mira Holm asked you to unmute"));
  // Once the microphone is on, the question is answered, so its notice has to go without a press
  // on it.
  await(localMediaProvider()->setMicrophoneEnabled(true));  // by another button
  EXPECT_TRUE(gone("room-toast"));
}

TEST_F(People, AHostDoesWithOthersWhatTheirMenuOffers) {
  join("anna", "design-review");
  // The plan is loaded on its own time, and the co-host entries are chosen further down.
  ASSERT_TRUE(waitFor([] { return planAllowsCoHostProvider()->state(); }));
  // Asks the room anew at each call, because its state is replaced as things change. The result is
  // null while nobody else is there.
  const auto mira = [] { return room().participants.size() > 1 ? room().participants[1] : nullptr; };
  // Climbs from her name to the nearest ancestor that also holds a menu button, which is her own
  // row or tile and not somebody else's. Then it waits until the chosen entry is gone, so the next
  // call doesn't press into a menu that is still closing.
  const auto choose = [&](const std::string& item) {
    GtkWidget* name = nullptr;
    ASSERT_TRUE(waitFor([&] { return (name = gtk_test_find_label(window, "Mira Holm")) != nullptr; }));
    while (gtk_widget_get_parent(name) && !driver::find(name, "participant-menu")) name = gtk_widget_get_parent(name);
    driver::click(driver::find(name, "participant-menu"));
    clickText(item);
    ASSERT_TRUE(waitFor([&] { return !isShown(item); }));
  };
  // Muting and stopping the video need something that she sends, so both tracks have to be there
  // first.
  ASSERT_TRUE(waitFor([&] { return mira() && mira()->find(Source::microphone) && mira()->find(Source::camera); }));
  choose("Mute");
  EXPECT_TRUE(reads("Mira Holm has been muted"));
  EXPECT_TRUE(waitFor([&] { return isMuted(*mira()); }));
  choose("Ask to unmute");
  EXPECT_TRUE(reads("Asked Mira Holm to unmute"));
  choose("Stop video");
  EXPECT_TRUE(reads("Stopped Mira Holm's video"));
  choose("Pin");
  EXPECT_TRUE(waitFor([&] { return roomViewPrefsProvider()->state().isPinned(mira()->identity); }));
  choose("Make co-host");
  EXPECT_TRUE(reads("Mira Holm is now a co-host"));
  EXPECT_TRUE(waitFor([&] { return isCoHost(*mira()); }));
  // The service answers the revocation with a conflict, and the host has to be told instead of
  // seeing nothing happen.
  server->act("rest/fail", {{"call", "POST /meetings/{m}/co-hosts/revoke"}, {"status", 409}});
  choose("Revoke co-host");
  EXPECT_TRUE(reads("Couldn't update co-host"));
  choose("Allow recording on their device");
  EXPECT_TRUE(reads("Mira Holm may now record on their device"));
  // A third person joins by phone, so that removing Mira can be told from an empty meeting: three
  // become two.
  server->act("meeting/people", {{"meeting", "design-review"}, {"phone", true}});
  ASSERT_TRUE(waitFor([] { return room().participants.size() == 3; }));
  EXPECT_TRUE(room().participants[2]->isPhone);
  choose("Remove from meeting");
  // The menu entry only asks back. This second press, in the question, is what removes her.
  clickText("Remove");
  EXPECT_TRUE(reads("Mira Holm has been removed"));
  EXPECT_TRUE(waitFor([] { return room().participants.size() == 2; }));
}

TEST_F(People, WhoHasJustMutedThemselvesIsNotAskedToUnmuteByAHostWhoPressedMute) {
  server->act("waiting-room", {{"seconds", 0}});
  join("anna", "design-review");
  roomPanelsProvider("design-review")->open(RoomPanel::participants);
  // One button changes its name between muting and asking, so it is looked up by widget name and
  // current accessible name. That also tells when the change has arrived on the page.
  const auto button = [&](const std::string& name) {
    return ui::findShown(window, [&](GtkWidget* each) {
      const char* now = atk_object_get_name(gtk_widget_get_accessible(each));
      return gtk_widget_get_name(each) == std::string("person-microphone") && now && now == name;
    });
  };
  // Sends the press with an earlier time than now, as if it had waited in the queue while the page
  // changed.
  const auto pressAt = [&](guint32 time) {  // a busy client gets to a press late
    driver::click(button("Ask to unmute"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  };
  ASSERT_TRUE(waitFor([&] { return button("Mute"); }));
  // Taken while the button still says Mute. The press delivered later with this time was meant to
  // mute, so it must not become a question to Mira.
  guint32 time = driver::now();
  server->act("member/mute", {{"meeting", "design-review"}, {"user", "Mira Holm"}});
  ASSERT_TRUE(waitFor([&] { return button("Ask to unmute"); }));
  pressAt(time);
  EXPECT_FALSE(isShown("Asked Mira Holm to unmute"));
  letPass(1s);
  // The second case: the button keeps its name, but the waiting room pushes the rows down. A press
  // from before that may have been aimed at another row.
  time = driver::now();
  server->act("waiting-room/knock", {{"meeting", "design-review"}, {"name", "Noor Aziz"}});
  ASSERT_TRUE(reads("Waiting room (1)"));  // above, so that everybody stands lower
  pressAt(time);
  EXPECT_FALSE(isShown("Asked Mira Holm to unmute"));
  letPass(1s);
  // A press of the present moment on the same button does ask, so the two before were ignored for
  // their time alone.
  driver::click(button("Ask to unmute"));
  EXPECT_TRUE(reads("Asked Mira Holm to unmute"));
}

TEST_F(People, TheListOfParticipantsShowsEverybodyAndWhoWaits) {
  server->act("waiting-room", {{"seconds", 0}});
  join("anna", "design-review");
  server->act("meeting/people", {{"meeting", "design-review"}, {"phone", true}});
  for (const char* name : {"Omar Diaz", "Noor Aziz", "Ida Lund"})
    server->act("waiting-room/knock", {{"meeting", "design-review"}, {"name", name}});
  EXPECT_TRUE(sees("knock-pulse"));
  click("participants");
  // The pulse draws attention to a closed list, so opening the list ends it.
  EXPECT_TRUE(gone("knock-pulse"));
  // Anna, Mira and the one on the phone. Those who wait are counted under their own heading.
  EXPECT_TRUE(reads("In the Meeting (3)"));
  EXPECT_TRUE(reads("Anna * (You)"));
  EXPECT_TRUE(reads("Waiting room (3)"));

  // Another host has just let in the first, for whom this press was meant.
  const std::string first = waitingRoomParticipantsNotifierProvider("design-review")->state()[0].participantKey;
  // Goes to the service directly, past the page, as another host's client would. It also counts as
  // the first of the two admit requests checked below.
  EXPECT_TRUE(await(meetingRepositoryProvider()->admitWaitingParticipant(room().pass(), first)));
  EXPECT_TRUE(reads("Waiting room (2)"));
  driver::click(find("accept"));
  // The first row has just become somebody else's, so the press must admit nobody and the count
  // stays at two.
  EXPECT_FALSE(waitFor([&] { return !isShown("Waiting room (2)"); }, 1s));

  // Who decides with a double click decides on one, not also on the next in the list.
  GtkSettings* settings = gtk_settings_get_default();
  // A minute between two clicks still makes a double click, so a slow machine can't split the
  // pair. The settings are shared by the whole process, so this is undone right after the second
  // click.
  g_object_set(settings, "gtk-double-click-time", 60'000, nullptr);
  click("accept");
  EXPECT_TRUE(reads("Waiting room (1)"));
  driver::click(find("accept"));
  gtk_settings_reset_property(settings, "gtk-double-click-time");
  // One request came from the other host and one from the first click. The second click of the
  // pair has added none.
  EXPECT_TRUE(waitFor([] { return server->count("POST /meetings/{m}/waiting-room/admit") == 2; }));
  EXPECT_TRUE(isShown("Waiting room (1)"));
  server->refuse("POST /meetings/{m}/waiting-room/deny", "Try again.");
  // Presses again and again, since presses are ignored until the double click is over. The button
  // goes as soon as one is taken, and comes back with the person when the service refuses.
  EXPECT_TRUE(waitFor([&] {
    if (find("reject")) driver::click(find("reject"));  // as soon as it is no double click any more
    return !find("reject");
  }));
  EXPECT_TRUE(reads("Try again."));
  EXPECT_TRUE(reads("Waiting room (1)"));

  // Only the first attempt fails, so the same button has to work again after an error.
  server->act("rest/fail", {{"call", "POST /meetings/{m}/livekit/participants/mute-all"}});
  click("mute-all");
  EXPECT_TRUE(reads("Failed to mute all participants"));
  click("mute-all");
  EXPECT_TRUE(reads("All participants muted"));
}

/// What screen readers are told by the way, wherever the keyboard is.
static std::vector<std::string> notices;
// Called for each state change of any accessible object. The values are the object, the state's
// name and whether it was set, so a notice that disappears is left out.
static gboolean noteNotice(GSignalInvocationHint*, guint, const GValue* values, gpointer) {
  auto* const spoken = ATK_OBJECT(g_value_get_object(&values[0]));
  const bool comes = g_value_get_string(&values[1]) == std::string("showing") && g_value_get_boolean(&values[2]);
  if (comes && atk_object_get_role(spoken) == ATK_ROLE_NOTIFICATION)
    notices.emplace_back(atk_object_get_name(spoken) ?: "");
  // GLib removes an emission hook that returns FALSE, so this would otherwise hear a single change
  // only.
  return TRUE;
}

TEST_F(People, WhoOnlyHearsTheClientIsToldOnceWhatComesToAnOpenPanel) {
  server->act("waiting-room", {{"seconds", 0}});
  join("anna", "design-review");
  const std::string other = room().participants.at(1)->name;
  const auto act = [](const char* what, ValueMap details) {
    details["meeting"] = "design-review";
    server->act(what, details);
  };
  const guint signal = g_signal_lookup("state-change", ATK_TYPE_OBJECT);
  // The hook belongs to the signal and not to one object, so it also sees notices that are created
  // later.
  const gulong noting = g_signal_add_emission_hook(signal, 0, noteNotice, nullptr, nullptr);
  // Waits for as many notices as wanted, then a little longer to catch a repetition. Taking them
  // out leaves the next call with only what came since. With an empty list the first wait ends at
  // once and the rest checks for silence.
  const auto hears = [](const std::vector<std::string>& wanted) {
    waitFor([&] { return notices.size() >= wanted.size(); });
    letPass(300ms);
    EXPECT_EQ(std::exchange(notices, {}), wanted);
  };
  const auto panels = roomPanelsProvider("design-review");
  panels->open(RoomPanel::participants);
  act("waiting-room/knock", {{"name", "Noor Aziz"}});
  hears({"Noor Aziz entered the waiting room"});
  act("member/hand", {{"user", other}});
  hears({other + ", ✋"});

  act("member/say", {{"user", other}, {"text", "Before"}});
  hears({other + ": Before"});  // the toast
  // Opening the panel shows the message that the toast has already told, so nothing may be said
  // again.
  panels->open(RoomPanel::chat);
  ASSERT_TRUE(reads("Before"));
  hears({});
  act("member/say", {{"user", other}, {"text", "Hello"}});
  hears({other + ": Hello"});
  const auto chat = chatNotifierProvider("design-review");
  chat->write("My own");
  chat->submit();
  ASSERT_TRUE(reads("My own"));
  // One's own message appears in the panel but is not announced.
  hears({});
  // The hook would outlive the test otherwise and go on filling the shared list.
  g_signal_remove_emission_hook(signal, noting);
}

TEST_F(People, AHostAtAnotherWindowHearsOfKnocksAndMessagesFromTheDesktop) {
  const MessageBus bus;
  NotificationServer desktop(bus);
  // The client gets a connection of its own to the test's bus, so its notifications reach the
  // server above and not the real desktop.
  GDBusConnection* connection = bus.connect();
  const auto notifications =
      desktopNotificationsProvider.replace([connection] { return std::make_shared<DesktopNotifications>(connection); });
  // Asks for exactly one notification, so a second knock has to take the place of the first and
  // not pile up beside it.
  const auto shows = [&](const char* text) {
    return waitFor([&] { return desktop.shown.size() == 1 && desktop.shown.begin()->second.text == text; });
  };
  server->act("waiting-room", {{"seconds", 0}});
  join("anna", "design-review");
  // Notifications are for a host who looks elsewhere, so the window has to lose the focus first.
  driver::giveFocus(window, false);
  const auto knock = [](const char* name) {
    server->act("waiting-room/knock", {{"meeting", "design-review"}, {"name", std::string(name)}});
  };
  knock("Noor Aziz");
  EXPECT_TRUE(shows("Noor Aziz is waiting to be admitted. Tap to admit."));
  knock("Ida Lund");
  EXPECT_TRUE(shows("Ida Lund is waiting to be admitted. Tap to admit."));
  // Pressing the notification has to lead to the list with both people, not admit the one it
  // names.
  desktop.click(desktop.shown.begin()->first);
  EXPECT_TRUE(reads("Waiting room (2)"));

  knock("Ben Keller");
  EXPECT_TRUE(shows("Ben Keller is waiting to be admitted. Tap to admit."));

  const std::string speaker = room().participants.at(1)->name;
  const auto say = [&](const char* text) {
    server->act("member/say", {{"meeting", "design-review"}, {"user", speaker}, {"text", std::string(text)}});
    return reads(speaker + "*: " + text);
  };
  EXPECT_TRUE(say("Before"));
  // A message doesn't replace the knock: each has its own notification, which makes two.
  EXPECT_TRUE(waitFor([&] { return desktop.shown.size() == 2; }));
  // Kept as a copy, because the comparison below has to notice a replaced text as well as an added
  // entry.
  const auto before = desktop.shown;

  notificationSettingsProvider()->setNotificationsEnabled(false);
  knock("Otto Quist");
  // Reading both on the page first proves that the knock and the message have arrived. Without
  // that, an unchanged desktop could just mean that they are still on their way.
  EXPECT_TRUE(reads("Otto Quist"));
  EXPECT_TRUE(say("After"));
  driver::settle();
  EXPECT_EQ(desktop.shown, before);
  click("leave");
  click("leave-meeting");
  EXPECT_TRUE(waitFor([&] { return desktop.shown.empty(); })) << "nothing of a meeting that one has left";
  // The window and all that the client keeps go before the connection, which the replaced service
  // was given and may still use.
  gtk_widget_destroy(std::exchange(window, nullptr));
  releaseKept();
  g_object_unref(connection);
}

TEST_F(People, AreOfferedBlurOnlyWhereTheMachineCanDoIt) {
  for (const bool can : {true, false}) {
    SCOPED_TRACE(can);
    // Stands in for the machine's answer. It is given before the meeting is joined, so the client
    // never gets another one in this round.
    const auto host = hostServicesProvider()->handle("zunaro/background_effects",
                                                     [can](auto, auto) -> Task<MethodReply> { co_return can; });
    join("anna", "design-review");
    // The plan has to allow it in both rounds, so that only the machine's answer makes the
    // difference.
    ASSERT_TRUE(waitFor([] { return planAllowsVirtualBackgroundProvider()->state(); }));
    EXPECT_TRUE(waitFor([&] { return backgroundsOfferedProvider()->state() == can; }));
    click("camera-menu");
    // An entry that is always in this menu shows that it is open. Only then does a missing blur
    // entry mean anything.
    EXPECT_TRUE(reads("Test camera"));
    EXPECT_EQ(isShown("Blur my background"), can);
    // Takes the client down completely, so that the second round asks the machine anew instead of
    // remembering the first answer.
    gtk_widget_destroy(std::exchange(window, nullptr));
    releaseKept();
  }
}

TEST_F(People, ABrokenDeviceWithoutAnotherIsNotTriedForEver) {
  join("ben", "design-review");
  click("microphone");
  ASSERT_TRUE(waitFor([] { return room().isMicrophoneEnabled(); }));
  const auto media = localMediaProvider();
  int attempts = 0;
  // Counts the changes of the media state. A client that kept trying to open the device would
  // change it over and over.
  const auto counting = media->listen([&](const auto&) { ++attempts; });
  const auto plugIn = [](Device::Kind kind, const std::string& id) {
    const auto lists = deviceListsProvider();
    (kind == Device::Kind::microphone ? lists->microphones : lists->speakers)
        ->set({{.kind = kind, .id = id, .name = id, .elements = "nothing"}});
  };
  // The working microphone is replaced while in use, and there is no other to turn to. A few
  // changes are fine, a steady stream of them is not.
  plugIn(Device::Kind::microphone, "broken while heard");
  letPass(500ms);
  EXPECT_LT(attempts, 20);

  await(media->setMicrophoneEnabled(false));
  // Set back after the muting, whose own changes don't belong to the count.
  attempts = 0;
  plugIn(Device::Kind::microphone, "broken while muted");
  letPass(500ms);
  EXPECT_LT(attempts, 20);

  plugIn(Device::Kind::speaker, "broken speakers");
  // With speakers the failure is told by the result, so the caller learns that the switch didn't
  // happen.
  EXPECT_FALSE(await(media->switchAudioOutputDevice("broken speakers")));
}

TEST_F(People, HandsAndReactionsAreOnTheTiles) {
  // Replaced before the meeting is joined, so that its page uses this one from the start.
  const auto brief = reactionsProvider.replace([] { return std::make_shared<ReactionsNotifier>(2s); });
  const auto reactions = reactionsProvider();
  join("ben", "design-review");
  const auto act = [](const char* what, ValueMap details = {}) {
    details.insert({{"meeting", "design-review"}, {"user", "Mira Holm"}});
    server->act(what, details);
  };
  const auto width = [&](const char* id) { return gtk_widget_get_allocated_width(find(id)); };
  act("member/hand");
  ASSERT_TRUE(sees("hand"));
  driver::settle();
  EXPECT_EQ(width("hand"), 24);

  // Other clients can send any text. Words, two emoji in a row and nothing at all are dropped; the
  // last is one emoji, although it is made of several code points. One of four therefore remains.
  for (const char* text : {"Buy now", "👏👏", "", "👩‍💻"}) act("member/react", {{"emoji", text}});
  ASSERT_TRUE(sees("reaction"));
  // Lets the layout finish, as a widget that has just appeared may not have its width yet.
  driver::settle();
  EXPECT_EQ(width("reaction"), 34);
  ASSERT_EQ(reactions->state().size(), 1);
  EXPECT_EQ(reactions->state()[0].emoji, "👩‍💻");
  EXPECT_TRUE(gone("reaction"));

  displayPrefsProvider()->setShowReactions(false);
  reactions->send("👍");
  act("member/react");
  // Turning reactions off only hides them: the state still holds one while no tile shows it.
  EXPECT_TRUE(waitFor([&] { return reactions->state().size() == 1; }));
  EXPECT_FALSE(find("reaction"));
  act("member/hand", {{"up", false}});
  EXPECT_TRUE(gone("hand"));
  // One's own goes the same way round.
  click("react");
  EXPECT_TRUE(isShown("Reactions are turned off in Display & controls."));
  click("raise-hand");
  EXPECT_TRUE(sees("hand"));
  click("react");
  clickText("Lower Hand");
  EXPECT_TRUE(gone("hand"));

  displayPrefsProvider()->setShowReactions(true);
  for (int i = 0; i < 100; ++i) reactions->send("👍");
  // A hundred in a row leave fewer than 25, so the number kept at one time is limited, however
  // fast somebody presses.
  EXPECT_LT(reactions->state().size(), 25u) << "nobody hides the stage";
  EXPECT_TRUE(waitFor([&] { return reactions->state().empty(); }));
  click("react");
  clickText("🔥");
  EXPECT_TRUE(waitFor([&] { return !reactions->state().empty() && reactions->state()[0].emoji == "🔥"; }));
}

TEST_F(People, WhoTypesOnInAFieldThatHasGoneIsNotHeard) {
  join("anna", "stand-up");
  const auto chatBecomes = [](const char* permission) { server->act("meeting/chat", {{"permission", permission}}); };
  // Two ways to lose the field while typing: the host closes the chat, or the window becomes too
  // small for the panel.
  const std::function<void()> losses[] = {[&] { chatBecomes("NO_ONE"); }, [&] { resize({720, 540}); }};
  roomPanelsProvider("stand-up")->open(RoomPanel::chat);
  for (const auto& lose : losses) {
    // The first round has taken the permission away, so each begins by giving it back.
    chatBecomes("EVERYONE");
    click("chat-field");
    ASSERT_TRUE(GTK_IS_TEXT_VIEW(ui::focusOf(window)));
    lose();
    ASSERT_TRUE(gone("chat-field"));
    // Keys go to the focused widget, so the focus has to move elsewhere when the field goes.
    EXPECT_TRUE(ui::focusOf(window)) << "Escape would be told nobody";
    // Two words typed on blindly bring two short presses of space, and neither may open the
    // microphone, not even for a moment.
    for (int word = 0; word < 2; ++word) {
      space(GDK_KEY_PRESS);
      EXPECT_FALSE(isWanted());
      space(GDK_KEY_RELEASE);
    }
    // Held down, the same key does open it, only later than usual. Letting go closes it at once.
    space(GDK_KEY_PRESS);  // who holds it means it
    EXPECT_TRUE(waitFor(isWanted));
    space(GDK_KEY_RELEASE);
    EXPECT_FALSE(isWanted());
  }

  roomPanelsProvider("stand-up")->closeAll();
  resize({1280, 720});
  roomPanelsProvider("stand-up")->open(RoomPanel::chat);
  // The photo is needed as one of the things to press below.
  server->act("member/say", {{"user", "Mira Holm"}, {"file", "photo"}});
  ASSERT_TRUE(sees("chat-photo"));
  click("chat-field");
  // Each of these takes the focus away from the field. Escape closes what was opened and has to
  // bring the focus back, so that one can write on.
  for (const char* tool : {"chat-emoji", "chat-attach", "chat-menu", "chat-photo", "new-chat"}) {
    click(tool);
    driver::settle();
    driver::press(window, GDK_KEY_Escape);
    EXPECT_TRUE(waitFor([&] { return GTK_IS_TEXT_VIEW(ui::focusOf(window)); })) << tool;
  }
  // Here the user leaves the field on purpose, so the very next space counts as talking and opens
  // the microphone without delay.
  driver::press(window, GDK_KEY_Escape);  // the user's own doing
  space(GDK_KEY_PRESS);
  EXPECT_TRUE(isWanted());
  space(GDK_KEY_RELEASE);

  // A letter that reaches no field shows that somebody believes to be writing. The space after it
  // is taken as part of the text.
  driver::press(window, GDK_KEY_a);  // which no field gets
  space(GDK_KEY_PRESS);
  EXPECT_FALSE(isWanted());
}

TEST_F(People, WhoHoldsSpaceIsHeardForThatLong) {
  join("ben", "design-review");
  space(GDK_KEY_PRESS);
  EXPECT_TRUE(sees("on-air"));
  // A held key repeats its press without a release in between. The repetition must neither end the
  // talking nor begin it anew.
  space(GDK_KEY_PRESS);  // as a held key does
  EXPECT_TRUE(waitFor([] { return room().isMicrophoneEnabled(); }));
  space(GDK_KEY_RELEASE);
  EXPECT_FALSE(isWanted());
  EXPECT_TRUE(gone("on-air"));

  // Waits until the room has heard of the end, so that the next wait for an open microphone can't
  // be met by the old state.
  ASSERT_TRUE(waitFor([] { return !room().isMicrophoneEnabled(); }));
  space(GDK_KEY_PRESS);
  ASSERT_TRUE(waitFor([] { return room().isMicrophoneEnabled(); }));
  server->act("member/mute", {{"meeting", "design-review"}, {"user", "ben"}});
  EXPECT_TRUE(gone("on-air"));
  // The host has already ended it, so this release has nothing left to end and must not turn
  // anything on.
  space(GDK_KEY_RELEASE);
  space(GDK_KEY_PRESS);  // which would have pressed a button a moment ago
  EXPECT_FALSE(isWanted() || find("on-air"));
  space(GDK_KEY_RELEASE);
  // Lets the time pass in which a press after the host's order is ignored.
  letPass(1s);

  space(GDK_KEY_PRESS);
  // Set to true first, so that false is a change and gets told. The release of a key held in a
  // window that is no longer active may never arrive, so losing activity has to end the talking.
  windowActiveProvider()->set(true);
  windowActiveProvider()->set(false);
  EXPECT_FALSE(isWanted());

  space(GDK_KEY_PRESS);
  EXPECT_TRUE(isWanted());
  // Leaves with the key still held. The wish is a preference that outlives the page, so leaving
  // has to take it back, as no release follows here.
  appRouterProvider()->go("/home");
  server->act("meeting/end", {{"meeting", "design-review"}});
  EXPECT_TRUE(reaches("/home"));
  EXPECT_TRUE(waitFor([&] { return !isWanted(); }));
}

}  // namespace
}  // namespace app
