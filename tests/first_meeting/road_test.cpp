// Two colleagues and their meeting, from the home page to the end, as they do it.
#include <gtk/gtk.h>

#include "support/person.h"

namespace {

/// A desktop with something to show on it.
class Desktop {
 public:
  Desktop() {
    gtk_init(nullptr, nullptr);
    windowManager_ = g_subprocess_new(G_SUBPROCESS_FLAGS_STDERR_SILENCE, nullptr, "openbox", nullptr);
    slides_ = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    gtk_window_set_title(GTK_WINDOW(slides_), "Quarterly results");
    gtk_window_set_default_size(GTK_WINDOW(slides_), 960, 540);
    gtk_container_add(GTK_CONTAINER(slides_), gtk_image_new_from_file("docs/meeting.png"));
    gtk_widget_show_all(slides_);
  }
  ~Desktop() {
    gtk_widget_destroy(slides_);
    g_subprocess_send_signal(windowManager_, SIGTERM);
    g_subprocess_wait(windowManager_, nullptr, nullptr);
    g_object_unref(windowManager_);
  }

 private:
  GSubprocess* windowManager_;
  GtkWidget* slides_;
};

/// The client as it is installed, but without what finds people in pictures. The program.
std::string clientWithoutModels(const TempFolder& folder) {
  namespace fs = std::filesystem;
  const fs::path client = Person::client();
  fs::create_directories(folder / "data/assets");
  fs::copy(client / "clienthost", folder / "clienthost");
  fs::create_symlink(client / "libclientcore.so", folder / "libclientcore.so");
  for (const auto& asset : fs::directory_iterator(client / "data/assets"))
    if (asset.path().filename() != "models") fs::create_symlink(asset, folder / "data/assets" / asset.path().filename());
  return folder / "clienthost";
}

class FirstMeeting : public testing::Test {
 protected:
  static void signIn(Person& person, const char* name) {
    person.fill("name", name);
    person.fill("password", "practice\n");
    person.reaches("/home");
  }
  /// By a link, as from a mail.
  static void join(Person& person, const std::string& meeting = "stand-up") {
    person.follow("zunaro://join/" + meeting);
    passLobby(person);
  }
  static void passLobby(Person& person) {
    person.sees("Audio & Video Settings");
    person.press("join");
    person.sees("leave");
    person.seesNoMore("joining");
  }
  /// Anna's own meeting, begun from the home page. Its id.
  std::string start(Person& host) {
    host.press("start");
    passLobby(host);
    return host.location().substr(std::string("/room/").size());
  }

  const Desktop desktop;
  PracticeServer server;
  const TempFolder bensFolder;
  Person anna{server}, ben{server, "en", clientWithoutModels(bensFolder)};
};

TEST_F(FirstMeeting, HomeAndLobby) {
  server.act("account", {{"username", "carla"}, {"firstName", "Carla"}, {"lastName", "Nunes"}});
  signIn(anna, "anna");
  signIn(ben, "carla");
  anna.sees("Design review");
  anna.keep("01-home");
  ben.sees("no-meetings");
  ben.keep("01-home-without-meetings");

  anna.pressTwice("start");
  anna.sees("Your camera is turned off");
  anna.keep("04-lobby");
  anna.press("camera");
  anna.seesNoMore("Your camera is turned off");
  anna.keep("04-lobby-camera-on");
  anna.ask({"cameras"});
  anna.sees("No camera found. You can join with audio only.");
  anna.keep("05-no-camera");
  anna.ask({"cameras", "Broken camera"});
  anna.press("camera");
  anna.sees("Camera is unavailable or blocked. Continuing with audio only.");
  anna.keep("05-camera-busy");
  anna.ask({"cameras", "Front camera", "Document camera"});
  anna.press("camera");
  anna.press("join");
  anna.sees("Setting up audio and video.");
  anna.keep("06-joining");
  anna.seesNoMore("joining");

  ben.press("join");
  ben.fill("meeting", "budget");
  ben.fill("passcode", "1234\n");
  ben.sees("Incorrect meeting password. Please check and try again.");
  ben.keep("03-wrong-passcode");
}

TEST_F(FirstMeeting, Leaving) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  const auto meeting = start(anna);
  join(ben, meeting);

  Person annasLaptop(server);
  signIn(annasLaptop, "anna");
  annasLaptop.follow("zunaro://join/" + meeting);
  annasLaptop.sees("Audio & Video Settings");
  annasLaptop.press("join");
  annasLaptop.sees("Already in this meeting");
  annasLaptop.keep("19-already-in-this-meeting");
  annasLaptop.press("Join here");
  anna.sees("This meeting was opened from another device.");
  anna.keep("19-opened-from-another-device");
  annasLaptop.seesNoMore("joining");
  annasLaptop.keep("19-joined-here");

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

TEST_F(FirstMeeting, Meeting) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  const auto meeting = start(anna);  // Mira is there already
  anna.press("camera");
  anna.seesNoMore("no-picture");
  anna.keep("07-two-people");

  join(ben, meeting);
  ben.press("microphone");
  ben.press("camera");
  ben.press("view");
  ben.keep("09-speaker-view");
  ben.press("view");
  anna.press("camera-menu");
  anna.press("Blur my background");
  anna.press("camera-menu");
  anna.keep("21-camera-menu");
  ben.keep("21-blurred");
  anna.press("Blur my background");
  ben.press("camera-menu");
  ben.press("Blur my background");
  ben.sees("Background effect couldn't be applied — showing your original video.");
  ben.keep("21-no-blur");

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
  anna.keep("11-microphone-menu");
  anna.ask({"microphones", "Laptop"});
  anna.sees("Headset disconnected. Using Laptop.");
  anna.seesNoMore("Headset");
  anna.keep("11-headset-pulled-out");
  anna.press("Laptop");

  ben.press("share");
  ben.sees("Share Screen");
  ben.seesNoMore("no-picture");
  ben.keep("12-what-to-share");
  ben.press("Quarterly results");
  ben.sees("You are presenting your screen");
  ben.keep("12-presenting");
  anna.sees("sharer");
  anna.keep("12-seen-by-others");
  anna.press("share");
  anna.sees("Ben Okafor is sharing their screen. Ask them to stop first.");
  anna.keep("12-ask-them-to-stop");
  ben.press("share");
  ben.sees("Switch screen");
  ben.keep("12-switch-or-stop");
  ben.press("Switch screen");
  ben.press("screen");
  anna.keep("12-switched");
  ben.press("share");
  ben.press("Stop sharing");
  ben.seesNoMore("share-notice");
  anna.seesNoMore("sharer");

  anna.press("more");
  anna.press("Record on this device");
  ben.sees("Recording is on");
  ben.sees("recording-badge");
  ben.keep("21-recording-is-on");
  Person carla(server);
  carla.follow("zunaro://join/" + meeting);
  carla.fill("name", "Carla\n");
  passLobby(carla);
  carla.sees("Recording is on");
  carla.sees("recording-badge");
  carla.keep("21-recording-was-on");
  anna.press("more");
  anna.press("Stop device recording");
  carla.seesNoMore("recording-badge");
  anna.keep("21-recording-saved");

  carla.ask({"close"});
  anna.seesNoMore("Carla", std::chrono::seconds(5));  // she has left, and did not just fall silent
  server.act("meeting/people", {{"meeting", meeting}, {"count", 7}});
  anna.sees("next-page");
  anna.keep("07-ten-people");
  anna.press("next-page");
  anna.keep("07-ten-people-second-page");
}

TEST_F(FirstMeeting, Trouble) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  join(anna);
  anna.press("camera");
  anna.seesNoMore("no-picture");
  server.act("media/silence", {{"seconds", 10}});
  ben.follow("zunaro://join/stand-up");
  ben.sees("Audio & Video Settings");
  ben.press("join");
  ben.sees("Disconnected from meeting");
  ben.keep("13-cannot-join");
  anna.keep("13-picture-stands");
  ben.press("Rejoin");
  ben.sees("Anna Berger");
  anna.sees("Ben Okafor");

  Person carla(server);
  signIn(carla, "anna");
  server.act("media/restart", {{"seconds", 31}});  // longer than the media client may try
  ben.sees("reconnecting");
  ben.keep("14-reconnecting");
  server.act("rest/silence", {{"seconds", 12}});
  carla.press("join-meeting");
  carla.sees("Audio & Video Settings", std::chrono::seconds(11));
  carla.keep("13-lobby-without-an-answer");
  ben.sees("Reconnecting", std::chrono::seconds(40));
  ben.keep("14-getting-back");
  ben.sees("Anna Berger", std::chrono::seconds(20));
  ben.keep("14-back");
}

TEST_F(FirstMeeting, NotStarted) {
  signIn(anna, "anna");
  signIn(ben, "ben");
  ben.press("join");
  ben.fill("meeting", "design-review\n");
  ben.sees("The meeting hasn't started yet. Please wait for the host to start it.");
  ben.keep("16-not-started");
  ben.press("cancel");
  ben.press("join-meeting");
  ben.sees("Audio & Video Settings");
  ben.press("join");
  ben.sees("Meeting hasn't started yet");
  ben.keep("16-waiting-page");
  server.act("waiting-room", {{"seconds", 1}});
  anna.press("start-meeting");
  passLobby(anna);
  ben.reaches("/room/design-review");
  ben.seesNoMore("joining");
  ben.keep("16-let-in");

  server.act("rest/fail", {{"call", "POST /meetings/{m}/livekit/token"}, {"status", 403}, {"times", 3}, {"message", "Only members of Sales may join."}});
  ben.press("leave");
  ben.reaches("/home");
  ben.follow("zunaro://join/design-review");
  ben.sees("Audio & Video Settings");
  ben.press("join");
  ben.sees("Can't join this meeting");
  ben.keep("15-cannot-join");
}

TEST_F(FirstMeeting, Arabic) {
  Person noor(server, "ar");
  noor.sees("password");
  noor.ask({"size", "900", "600"});
  noor.follow("zunaro://join/budget");
  noor.fill("name", "Noor\n");
  noor.fill("passcode", "1234\n");
  noor.sees("error");
  noor.keep("20-guest");
  noor.press("login");  // all of it fits
  noor.ask({"size", "1280", "720"});
  signIn(noor, "anna");
  noor.sees("design-review");
  noor.keep("20-home");
  noor.press("start");
  noor.sees("cameras");
  noor.press("camera");
  noor.keep("20-lobby");
  noor.press("join");
  noor.sees("leave");
  noor.keep("20-joining");
  noor.seesNoMore("joining");
  noor.press("camera-menu");
  noor.keep("20-camera-menu");
}

}  // namespace
