// Two colleagues and their meetings, from the home page to the end, as they do it: two whole clients,
// used through their windows. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

// Text that only stands in for "the lobby has come": the tests wait for it before they press
// anything there.
constexpr const char* kLobby = "Audio & Video Settings";

/// As it is installed, but without what finds people in pictures. The program.
std::string clientWithoutModels(const TempFolder& folder) {
  namespace fs = std::filesystem;
  const fs::path client = Person::client(), assets = folder / "data/assets";
  fs::create_directories(assets);
  // The program is a real copy, the rest are links to the installed client. On Linux a process
  // started through a link is told the path of the link's target, so a linked program would appear
  // to run from the installation, where the models are.
  fs::copy(client / "clienthost", folder / "clienthost");
  // A link keeps its target as it is written. Were the client's path relative, it would be looked
  // up from the temporary folder and lead nowhere.
  fs::create_symlink(client / "libclientcore.so", folder / "libclientcore.so");
  // Goes one level deep: a folder below the assets is linked as a whole, and "models" is left out
  // by its name.
  for (const auto& asset : fs::directory_iterator(client / "data/assets"))
    if (asset.path().filename() != "models") fs::create_symlink(asset, assets / asset.path().filename());
  return folder / "clienthost";
}

class FirstMeeting : public testing::Test {
 protected:
  // The newline after the password sends the form, so no button is pressed. Reaching /home is what
  // shows that the session stands.
  static void signIn(Person& person, const char* name) {
    person.fill("name", name);
    person.fill("password", "practice\n");
    person.reaches("/home");
  }
  // Comes by a link, so it works from whatever page the person is on, and stops before joining.
  // Tests that change something on the server or expect a refusal press "join" themselves.
  static void openLobby(Person& person, const std::string& meeting) {
    person.follow("zunaro://join/" + meeting);
    person.sees(kLobby);
  }
  // Waits for the lobby first, so it can directly follow a press that leads there. "leave" has to
  // be seen before the absence of "joining" means anything, because that could also hold before
  // the room has opened.
  static void passLobby(Person& person) {
    person.sees(kLobby);
    person.press("join");
    person.sees("leave");
    person.seesNoMore("joining");
  }
  static void join(Person& person, const std::string& meeting) {
    openLobby(person, meeting);
    passLobby(person);
  }
  /// The host's own meeting, where Mira is already. Its id.
  static std::string start(Person& host) {
    host.press("start");
    passLobby(host);
    // Cuts the six characters of "/room/" off the location, so "/room/design-review" gives
    // "design-review". This needs passLobby() to have ended in the room.
    return host.location().substr(std::string("/room/").size());
  }

  // The order matters: both people are given the server, and Ben's program lies in the temporary
  // folder. Members are destroyed in reverse, so the clients go before the folder and the server
  // they depend on. Each test gets a new set of all four.
  PracticeServer server;
  const TempFolder bensComputer;
  Person anna{server}, ben{server, {.program = clientWithoutModels(bensComputer)}};
};

TEST_F(FirstMeeting, IsStartedFromTheHomePage) {
  // A fresh account has no meetings, which the empty home page below needs. Ben's client signs in
  // with it.
  server.act("account", {{"username", "carla"}, {"firstName", "Carla"}, {"lastName", "Nunes"}});
  signIn(anna, "anna");
  signIn(ben, "carla");
  anna.sees("Design review");
  anna.keep("01-home");
  ben.sees("No upcoming meetings");
  ben.keep("01-home-without-meetings");

  // An impatient double press must not start two meetings. The count below is taken once the lobby
  // is there.
  anna.pressTwice("start");
  anna.sees("Your camera is turned off");
  EXPECT_EQ(server.count("POST /meetings/personal/start"), 1);
  anna.keep("04-lobby");
  anna.press("camera");
  anna.seesNoMore("Your camera is turned off");
  anna.keep("04-lobby-camera-on");
  // Each such request replaces the whole list of cameras. With no name in it the computer has
  // none, and further down it has a single one that is listed but cannot be used.
  anna.ask({"cameras"});
  anna.sees("No camera found. You can join with audio only.");
  anna.keep("05-no-camera");
  anna.ask({"cameras", "Broken camera"});
  anna.press("camera");
  anna.sees("Camera is unavailable or blocked. Continuing with audio only.");
  anna.keep("05-camera-busy");
  anna.press("join");
  anna.sees("Setting up audio and video.");
  anna.keep("06-joining");

  ben.press("join");
  ben.fill("meeting", "budget");
  // Only the last field ends with a newline, so the meeting and its wrong passcode are sent
  // together.
  ben.fill("passcode", "1234\n");
  ben.sees("Incorrect meeting password. Please check and try again.");
  ben.keep("03-wrong-passcode");
}

TEST_F(FirstMeeting, IsWaitedFor) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  ben.press("join");
  ben.fill("meeting", "design-review\n");
  ben.sees("The meeting hasn't started yet. Please wait for the host to start it.");
  ben.keep("16-not-started");
  ben.press("cancel");
  // The second way in, from the meeting's own entry on the home page, does lead to the lobby
  // before the start. Waiting then happens after "join" and no longer in the form.
  ben.press("join-meeting");
  ben.sees(kLobby);
  ben.press("join");
  ben.sees("Meeting hasn't started yet");
  ben.keep("16-waiting");
  server.act("waiting-room", {{"seconds", 1}});
  anna.press("start-meeting");
  passLobby(anna);
  // Ben presses nothing here: the start by the host has to bring him from waiting into the room.
  ben.reaches("/room/design-review");
  ben.sees("Anna Berger");
  ben.keep("16-let-in");

  ben.press("leave");
  ben.reaches("/home");
  // In place before the lobby opens, so that no earlier request can slip through. The server's own
  // message must reach the page as it is, below the general heading.
  server.act("rest/fail", {{"call", "POST /meetings/{m}/livekit/token"},
                           {"status", 403},
                           {"times", 2},
                           {"message", "Only members of Sales may join."}});
  openLobby(ben, "design-review");
  ben.press("join");
  ben.sees("Can't join this meeting");
  ben.sees("Only members of Sales may join.");
  ben.keep("15-refused");
}

TEST_F(FirstMeeting, HasEverybodySeeAndHear) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  const auto meeting = start(anna);
  anna.press("camera");
  anna.seesNoMore("no-picture");
  anna.keep("07-two-people");
  join(ben, meeting);
  ben.press("microphone");
  ben.press("camera");
  // Ben's name comes first. Without it, "no-picture" could be missing simply because he is not
  // there yet, as it already was for Anna alone.
  anna.sees("Ben Okafor");
  anna.seesNoMore("no-picture");
  anna.keep("08-speaking-and-muted");
  ben.press("view");
  ben.keep("09-speaker-view");
  // Back to the former view, so that the next pictures do not depend on the speaker view.
  ben.press("view");

  anna.press("camera-menu");
  anna.press("Blur my background");
  // A choice closes the menu, so it is opened again for the picture. It then stays open, and the
  // blur is turned off in it directly.
  anna.press("camera-menu");
  anna.keep("21-camera-menu");
  ben.keep("21-blurred");
  anna.press("Blur my background");
  ben.press("camera-menu");
  // Ben's client was set up without the models, so the effect has to fail for him, while his video
  // goes on as it is.
  ben.press("Blur my background");
  ben.sees("Background effect couldn't be applied — showing your original video.");
  ben.keep("21-no-blur");

  // The slow camera keeps the switch going long enough for its notice to be seen and kept.
  anna.ask({"cameras", "Laptop camera", "Slow camera"});
  anna.press("camera-menu");
  anna.press("Slow camera");
  anna.sees("Switching…");
  anna.keep("10-switching");
  anna.ask({"cameras", "Laptop camera"});
  anna.ask({"microphones", "Laptop", "Headset"});
  anna.press("microphone-menu");
  anna.press("Headset");
  anna.press("microphone-menu");
  // Seen in the open menu before the headset is pulled out, so that its later absence proves a
  // change.
  anna.sees("Headset");
  anna.ask({"microphones", "Laptop"});
  anna.sees("Headset disconnected. Using Laptop.");
  anna.seesNoMore("Headset");  // also in the open menu
  anna.keep("11-headset-pulled-out");
  anna.press("Laptop");

  // Seven more join Mira, Anna and Ben, which makes ten, more than one page holds. Tom Ellis is
  // looked for only after turning the page.
  server.act("meeting/people", {{"meeting", meeting}, {"count", 7}});
  anna.sees("next-page");
  anna.keep("07-ten-people");
  anna.press("next-page");
  anna.sees("Tom Ellis");
  anna.keep("07-ten-people-second-page");
}

TEST_F(FirstMeeting, IsSharedAndRecorded) {
  // Turned off before anybody signs in. The recordings below are made on the host's own device.
  server.act("feature", {{"feature", "cloud_recording"}, {"on", false}});
  signIn(anna, "anna");
  signIn(ben, "ben");
  const auto meeting = start(anna);
  join(ben, meeting);
  ben.press("share");
  ben.sees("Share Screen");
  // Waits for a preview, so that the kept picture does not show an empty choice.
  ben.sees("picture");
  ben.keep("12-what-to-share");
  ben.press("Quarterly results");
  ben.sees("You are presenting your screen");
  ben.keep("12-presenting");
  anna.sees("sharer");
  anna.keep("12-seen-by-others");
  anna.press("share");
  anna.sees("Share instead?");  // as the host
  anna.keep("12-share-instead");
  // The question alone must change nothing: Ben goes on presenting and can switch his screen
  // afterwards.
  anna.press("Cancel");
  anna.seesNoMore("Share instead?");
  ben.press("share");
  ben.sees("Switch screen");
  ben.keep("12-switch-or-stop");
  ben.press("Switch screen");
  ben.press("screen");
  // For the one who presents, "share" offers to switch or to stop, so it is pressed again before
  // each of the two.
  ben.press("share");
  ben.press("Stop sharing");
  ben.seesNoMore("share-notice");
  anna.seesNoMore("sharer");

  anna.press("more");
  anna.press("Record on this device");
  ben.sees("Recording is on");
  ben.sees("REC");
  ben.keep("21-recording-is-on");
  Person carla(server);  // comes late, and as a guest
  carla.follow("zunaro://join/" + meeting);
  carla.fill("name", "Carla\n");
  passLobby(carla);
  // The recording began before she came, so she must be told of the state and not only of the
  // change.
  carla.sees("Recording is on");
  carla.sees("REC");
  carla.keep("21-recording-was-on");
  anna.press("more");
  anna.press("Stop device recording");
  carla.seesNoMore("REC");
  carla.seesNoMore("Recording is on");
  anna.keep("21-recording-saved");

  carla.ask({"close"});
  anna.seesNoMore("Carla", 9s);  // she has left, and did not just fall silent: then it takes ten

  anna.press("more");
  anna.press("Record on this device");
  ben.sees("REC");
  anna.press("leave");
  // Leaves without ending the meeting for all. Ben stays, and can see that the recording ended
  // with the host's departure.
  anna.press("leave-meeting");
  anna.reaches("/home");
  anna.sees("toast");  // where it lies
  anna.keep("21-recording-saved-after-leaving");
  ben.seesNoMore("REC");
}

TEST_F(FirstMeeting, GoesOnAfterTrouble) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  join(anna, "stand-up");
  anna.press("camera");
  anna.seesNoMore("no-picture");
  openLobby(ben, "stand-up");
  // Thirteen seconds outlast the eight after which the client gives up, so Ben is sure to get the
  // error. About five are then left, so "Rejoin" begins while the silence still lasts and has to
  // get through it.
  server.act("media/silence", {{"seconds", 13}});  // the media client gives up after eight
  ben.press("join");
  ben.sees("Can't join this meeting");
  ben.keep("13-no-answer");
  anna.keep("13-picture-stands");
  ben.press("Rejoin");
  ben.sees("Anna Berger");
  anna.sees("Ben Okafor");

  Person carla(server);
  // This client uses Anna's account, whatever its variable is called, since it needs a home page
  // with a meeting on it.
  signIn(carla, "anna");
  server.act("media/restart", {{"seconds", 600}});  // until Ben has seen all of it
  ben.sees("Reconnecting…");
  ben.keep("14-reconnecting");
  server.act("rest/silence", {{"seconds", 12}});
  carla.press("join-meeting");
  // Eleven seconds are fewer than the twelve of silence, so the lobby must open without the answer
  // and not because it came after all.
  carla.sees(kLobby, 11s);
  carla.keep("13-lobby-without-an-answer");
  ben.sees("Reconnecting", 60s);  // the media client has given up
  ben.keep("14-getting-back");
  // Without a duration this ends the 600 seconds set above. Ben has to return by himself, and is
  // given up to 80 seconds for it.
  server.act("media/restart");  // it is back
  ben.sees("Anna Berger", 80s);
  ben.keep("14-back");
}

TEST_F(FirstMeeting, GoesOnForBothWhenOneWasWithoutNetwork) {
  // "Red camera" gives the first colour and "Camera" the second. A colour thus tells from which
  // camera, and so from which time, a picture comes.
  constexpr int kRed = 0xE60000, kGreen = 0x14FF0D;  // the middle of each picture
  for (Person* person : {&anna, &ben}) {
    // A microphone that hums gives hears() something to find. The devices are set before the
    // sign-in, so the meeting begins with them.
    person->ask({"microphones", "Humming microphone"});
    person->ask({"cameras", "Red camera"});
  }
  signIn(anna, "anna");
  signIn(ben, "ben");
  const auto meeting = start(anna);
  join(ben, meeting);
  for (Person* person : {&anna, &ben}) {
    person->press("microphone");
    person->press("camera");
  }
  // Picture and sound in both directions, since a connection can come back for one of them and not
  // for the other.
  const auto seeAndHearEachOther = [&](int colour) {
    anna.seesColour("Ben Okafor", colour);
    ben.seesColour("Anna Berger", colour);
    anna.hears("Ben Okafor");
    ben.hears("Anna Berger");
  };
  seeAndHearEachOther(kRed);

  // Must have been there once, or its disappearance below would prove nothing.
  ben.sees("Excellent");
  ben.ask({"network", "off"});
  ben.seesNoMore("Excellent");  // the media server's last word, and it takes long until the loss is certain
  for (const char* connection : {"realtime/drop", "member/drop"})
    server.act(connection, {{"meeting", meeting}, {"user", "ben"}, {"seconds", 25}});
  // Taken after both connections were dropped, so both periods of 25 seconds are over when it is
  // reached. The wait below may take 26, one second more, so that the clock ends it and not its
  // limit.
  const auto back = std::chrono::steady_clock::now() + 25s;
  ben.sees("Reconnecting…");
  for (Person* person : {&anna, &ben}) person->ask({"cameras", "Camera"});  // no old picture is taken for a new one
  waitFor([&] { return std::chrono::steady_clock::now() > back; }, 26s);
  ben.ask({"network", "on"});
  // Green was not shown before the break, so a last red picture that merely stands cannot pass for
  // a restored connection.
  seeAndHearEachOther(kGreen);
}

TEST_F(FirstMeeting, IsLeftAndEnded) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  const auto meeting = start(anna);
  join(ben, meeting);

  // A second client with the same account: the first one must give way, and Ben must stay where he
  // is.
  Person annasLaptop(server);
  signIn(annasLaptop, "anna");
  openLobby(annasLaptop, meeting);
  annasLaptop.press("join");
  annasLaptop.sees("Already in this meeting");
  annasLaptop.keep("19-already-in-this-meeting");
  annasLaptop.press("Join here");
  anna.sees("This meeting was opened from another device.");
  anna.keep("19-opened-from-another-device");
  annasLaptop.sees("Ben Okafor");

  // Fails a single call: the first attempt to end the meeting is refused and leaves everybody in
  // it, the second goes through.
  server.act("rest/fail", {{"call", "POST /meetings/{m}/end"}});
  annasLaptop.press("leave");
  annasLaptop.sees("End Meeting for All");
  annasLaptop.keep("17-leave-or-end");
  annasLaptop.press("End Meeting for All");
  annasLaptop.sees("Unable to end meeting right now.");
  annasLaptop.keep("17-unable-to-end");
  annasLaptop.press("leave");
  annasLaptop.press("End Meeting for All");
  ben.sees("The meeting has been ended by the host.");
  ben.reaches("/home");
  ben.keep("18-ended-by-the-host");
  annasLaptop.reaches("/home");
}

// Uses no fixture, because the size of the screen has to be given when the client starts.
TEST(SmallScreen, ShowsAWholeMeetingAlsoInLargeText) {
  PracticeServer server;
  Person anna(server, {.screen = "1024x600"});
  anna.ask({"text size", "1.5"});
  anna.signIn("anna");
  anna.join("stand-up");
  anna.ask({"size", "1000", "560"});  // what a title bar and borders leave
  // A window takes its new size some time after it was asked to, so the picture has to wait for
  // it.
  anna.windowBecomes("1000x560");
  anna.keep("22-small-screen");
  anna.press("leave");
  anna.reaches("/home");
}

TEST_F(FirstMeeting, ReadsFromRightToLeft) {
  Person noor(server, {.language = "ar"});
  // From here on things are found by their names, because the visible texts are Arabic. "Quarterly
  // results" can still be pressed by its text, as it names what is shared.
  noor.sees("password");
  noor.ask({"size", "900", "600"});
  noor.follow("zunaro://join/budget");
  noor.fill("name", "Noor\n");
  noor.fill("passcode", "1234\n");
  noor.sees("error");
  noor.keep("20-guest");
  noor.press("login");  // all of it fits
  noor.ask({"size", "1280", "720"});
  noor.windowBecomes("1280x720");
  signIn(noor, "anna");
  noor.sees("design-review");
  noor.keep("20-home");
  noor.press("start");
  noor.sees("cameras");
  noor.press("camera");
  noor.keep("20-lobby");
  noor.press("join");
  // Has to be seen before it may be gone: only then does its absence below mean that the room is
  // open.
  noor.sees("joining");
  noor.keep("20-joining");
  noor.seesNoMore("joining");
  noor.press("camera-menu");
  noor.keep("20-camera-menu");
  // Nothing was chosen in the menu, so its own button closes it before the next one is opened.
  noor.press("camera-menu");
  noor.press("share");
  noor.sees("picture");
  noor.keep("20-what-to-share");
  noor.press("Quarterly results");
  noor.sees("share-notice");
  noor.press("leave");
  noor.sees("end-meeting");
  noor.keep("20-leave-or-end");
  noor.press("leave-meeting");
  noor.reaches("/home");
}

}  // namespace
