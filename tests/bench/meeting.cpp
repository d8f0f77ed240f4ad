// bench-meeting [MINUTES]: what a meeting of nine costs, and how long people wait in it.
//   - the page beside decoding: preparing the pictures of nine people who move and drawing them (no
//     more than 15 % of a core together), and how long a click takes to show meanwhile (50 ms), or a
//     panel to open (50 ms);
//   - the same for 49 people on one page (30 % of a core);
//   - from a camera in front of a QR code until it is read (1 s);
//   - what the page's thread does for a click while the list of a hundred people is open (50 ms);
//   - from "Join" in the lobby to the first picture of somebody else on the screen (400 ms);
//   - the mini window: three people who move in it (5 % of a core), from the lost focus until it is painted
//     (200 ms), and what 200 times there and back leave in memory (5 MB);
//   - from Space to the first sound that leaves, once the microphone was on (50 ms);
//   - how much memory grows while one sits there, for one minute or as many as told (5 MB in 60).
#include <algorithm>
#include <atomic>
#include <cstdio>

#include "bench/measure.h"
#include "core/utils/window_activity.h"
#include "look/people.h"
#include "look/room.h"
#include "look/screens.h"
#include "media/desktop.h"
#include "media/memory.h"
#include "providers/preferences/gallery_prefs_provider.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/room_panels.h"
#include "providers/room/room_provider.h"
#include "support/practice_server.h"
#include "ui/widgets/meetings/qr_code.h"
#include "ui/widgets/meetings/qr_scanner.h"
#include "ui/widgets/shell/desktop_pip.h"
#include "ui/widgets/shell/open_page.h"
#include "ui/widgets/shell/root_view.h"

using namespace std::chrono_literals;

extern "C" guint32 gdk_x11_get_server_time(GdkWindow* window);  // its header has names that stand here for others

namespace {

/// Without waking up meanwhile, which would be measured, too.
void wait(std::chrono::milliseconds time) {
  bool isOver = false;
  const auto end = +[](gpointer over) -> gboolean { return *static_cast<bool*>(over) = true, G_SOURCE_REMOVE; };
  g_timeout_add(guint(time.count()), end, &isOver);
  while (!isOver) g_main_context_iteration(nullptr, TRUE);
}

double slowest(GtkWidget* window, int times, const std::function<void()>& act) {
  double slowest = 0;
  for (int i = 0; i < times; ++i) {
    const gint64 start = g_get_monotonic_time();
    act();
    waitForPaint(window);
    slowest = std::max(slowest, milliseconds(start));
  }
  return slowest;
}

/// In percent of a core, during the next seconds.
struct Work {
  double all, drawing;
};
Work work(int seconds) {
  const double all = processorTime(RUSAGE_SELF), drawing = processorTime(RUSAGE_THREAD);
  wait(std::chrono::seconds(seconds));
  return {100 * (processorTime(RUSAGE_SELF) - all) / seconds, 100 * (processorTime(RUSAGE_THREAD) - drawing) / seconds};
}

void measureMoving(const char* what, GtkWidget* window, const std::vector<media::ParticipantPtr>& participants) {
  driver::settle();
  const Moving moving(participants);
  wait(1s);
  const Work seen = work(10);
  // The thread that brings the pictures stands for those that decode them: waking up for each one is their work.
  gtk_widget_hide(window);
  wait(1s);
  const double bringing = work(4).all;
  gtk_widget_show(window);
  std::printf("%s: %.1f %% of a core, %.1f %% of it for drawing\n", what, seen.all - bringing, seen.drawing);
}

void measurePage() {
  std::vector<PersonSample> people;
  for (int i = 0; i < 9; ++i) people.push_back({.name = "Person " + std::to_string(i + 1), .speaking = i == 4});
  const auto participants = meeting(people);
  GtkWidget* window = driver::open(room({.participants = participants}));
  measureMoving("nine people", window, participants);
  const Moving moving(participants);
  const auto click = [&] { driver::click(driver::find(window, "view")); };
  std::printf("the slowest of 20 clicks was answered after %.0f ms\n", slowest(window, 20, click));
  const auto panels = app::roomPanelsProvider("standup");
  const auto toggle = [&] { panels->toggle(app::RoomPanel::info); };
  std::printf("the slowest of 20 panels was there or gone after %.0f ms\n", slowest(window, 20, toggle));
  gtk_widget_destroy(window);
}

void measureCrowd() {
  app::galleryPageSizeProvider()->set(49, true);
  const auto participants = meeting(std::vector<PersonSample>(49, {.name = "Somebody"}));
  GtkWidget* window = driver::open(room({.participants = participants}), {1920, 1080});
  measureMoving("49 people", window, participants);
  gtk_widget_destroy(window);
}

/// The camera is in front of a code as the client shows it.
void measureScanner() {
  auto* code = new app::QrCode("code", 400);
  code->setText("https://meet.example.com/join/stand-up?pwd=2468");
  GtkWidget* window = driver::open(code->root(), {640, 480});
  driver::settle();
  const std::string file = std::string(g_get_tmp_dir()) + "/bench-code.png";
  cairo_surface_t* picture = driver::picture(window);
  cairo_surface_write_to_png(picture, file.c_str());
  cairo_surface_destroy(picture);

  const auto cameras = app::deviceListsProvider()->cameras;
  waitFor([&] { return !cameras->state().empty(); });  // its own search would come later, and win
  cameras->set({{.kind = app::Device::Kind::camera,
                 .id = "code",
                 .name = "Code",
                 .elements = "filesrc location=" + file +
                             " ! pngdec ! imagefreeze is-live=true ! videoconvert ! videoscale add-borders=true"}});
  std::vector<double> times;
  for (int i = 0; i < 11; ++i) {
    const gint64 start = g_get_monotonic_time();
    if (!await(app::scanMeetingCode(window))) throw std::runtime_error("no code is seen");
    times.push_back(milliseconds(start));
    wait(300ms);
  }
  std::ranges::sort(times);
  std::printf("a QR code is read after %.0f ms (%.0f to %.0f)\n", times[times.size() / 2], times.front(), times.back());
  gtk_widget_destroy(window);
}

void measureMiniPage() {
  const auto participants = meeting({{.name = "Ann"}, {.name = "Bob", .speaking = true}, {.name = "Cy"}});
  GtkWidget* window = driver::open(miniRoom({.participants = participants}), app::miniWindowSize(3));
  measureMoving("three people in the mini window", window, participants);
  gtk_widget_destroy(window);
}

/// A hundred people, as their host sees them.
void measureList() {
  std::vector<PersonSample> people;
  for (int i = 0; i < 100; ++i)
    people.push_back({.name = "Person " + std::to_string(i + 1), .camera = false, .speaking = i == 4});
  const auto participants = meeting(people);
  GtkWidget* window = driver::open(
      room({.participants = participants,
            .state = {.phase = app::RoomState::Phase::connected, .token = app::LiveKitTokenResponse{.host = true}}}));
  driver::settle();
  Times lists, views, hands;
  for (int i = 0; i < 21; ++i) {
    lists.add(window, [&] { driver::click(driver::find(window, "participants")); });
    driver::settle();
  }
  for (int i = 0; i < 20; ++i) {
    views.add(window, [&] { driver::click(driver::find(window, "view")); });
    hands.add(window, [&] { app::raisedHandsProvider()->set({participants[i]->identity}); });
    driver::settle();
  }
  lists.print("a list of a hundred people comes or goes");
  views.print("a click beside it");
  hands.print("a hand is raised");
  gtk_widget_destroy(window);
}

// ---- In a real meeting

/// Joins from the lobby, as a person does, and gives the milliseconds until somebody else is seen.
double join(GtkWidget* window) {
  app::openPreMeeting("stand-up");
  const auto find = [&](const char* id) { return driver::find(window, id); };
  if (!waitFor([&] { return find("join"); }, 5s)) throw std::runtime_error("no lobby");
  driver::click(find("camera"));
  driver::click(find("microphone"));
  wait(1500ms);  // a look at oneself
  const gint64 start = g_get_monotonic_time();
  driver::click(find("join"));
  const auto room = app::roomNotifierProvider();
  // Who is not seen has a card instead.
  if (!waitFor([&] { return room->state().participants.size() > 1 && find("leave") && !find("no-picture"); }, 10s))
    throw std::runtime_error("nobody is seen");
  waitForPaint(window);
  return milliseconds(start);
}

void measureJoining(GtkWidget* window) {
  std::vector<double> times;
  for (int i = 0; i < 11; ++i) {
    times.push_back(join(window));
    driver::click(driver::find(window, "leave"));
    wait(300ms);
  }
  std::ranges::sort(times);
  std::printf("somebody is seen %.0f ms after \"Join\" (%.0f to %.0f in %zu meetings)\n", times[times.size() / 2],
              times.front(), times.back(), times.size());
  wait(5s);
  std::printf("back on the home page: %.1f MB\n", memory());
}

/// In a meeting, while somebody works with another program, too.
void measureMiniWindow(GtkWidget* window) {
  join(window);
  const auto pip = app::desktopPipProvider();
  pip->manage(GTK_WINDOW(window));
  app::windowActiveProvider()->set(true);
  static gint64 left = 0;  // the window outlives this function
  ui::on(window, "notify::is-active", [window] {
    left = g_get_monotonic_time();
    app::windowActiveProvider()->set(gtk_window_is_active(GTK_WINDOW(window)));
  });
  GSubprocess* slides =
      g_subprocess_new(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDIN_PIPE | G_SUBPROCESS_FLAGS_STDOUT_SILENCE), nullptr,
                       "build/tests/client/slides", nullptr);
  const auto becomes = [&](bool isMini) {
    if (!waitFor([&] { return pip->state() == isMini; }, 10s)) throw std::runtime_error("the window keeps its form");
    waitForPaint(window);
  };
  std::vector<double> times;
  double before = 0;
  constexpr int kWarm = 20, kTimes = 200;
  for (int i = 0; i < kWarm + kTimes; ++i) {
    if (i == kWarm) before = memoryInUse();
    if (i) g_output_stream_write(g_subprocess_get_stdin_pipe(slides), "\n", 1, nullptr, nullptr);
    becomes(true);
    times.push_back(milliseconds(left));
    gtk_window_present_with_time(GTK_WINDOW(window), gdk_x11_get_server_time(gtk_widget_get_window(window)));
    pip->exitMini();
    becomes(false);
    waitFor([&] { return gtk_window_is_active(GTK_WINDOW(window)) && gtk_widget_get_allocated_width(window) > 600; });
    wait(150ms);
  }
  const double after = memoryInUse();
  std::ranges::sort(times);
  std::printf("the mini window is painted %.0f ms after the focus has gone (%.0f to %.0f)\n", times[times.size() / 2],
              times.front(), times.back());
  std::printf("after %d times there and back: %+.1f MB\n", kTimes, after - before);
  g_subprocess_force_exit(slides);
  g_object_unref(slides);
}

/// With a microphone that hears a tone all the time.
void measurePushToTalk(GtkWidget* window) {
  const Tone tone("wire_a");
  const auto media = app::localMediaProvider();
  std::atomic<gint64> heard = 0;
  const auto tap = media->microphone.track()->tap([&](const media::Piece& piece) {
    if (!heard && std::ranges::any_of(piece, [](int sample) { return std::abs(sample) > 100; }))
      heard = g_get_monotonic_time();
  });
  if (!waitFor([&] { return heard != 0; }, 10s)) throw std::runtime_error("the microphone hears nothing");
  await(media->setMicrophoneEnabled(false));
  std::vector<double> times;
  const auto key = [&](GdkEventType type) {
    driver::send(type, gtk_widget_get_window(window), [](GdkEvent* event) { event->key.keyval = GDK_KEY_space; });
  };
  for (int i = 0; i < 11; ++i) {
    wait(500ms);
    heard = 0;
    const gint64 start = g_get_monotonic_time();
    key(GDK_KEY_PRESS);
    if (!waitFor([&] { return heard != 0; }, 5s)) throw std::runtime_error("Space lets nobody hear the user");
    times.push_back(double(heard - start) / 1000);
    key(GDK_KEY_RELEASE);
  }
  std::ranges::sort(times);
  std::printf("the first sound leaves %.0f ms after Space (%.0f to %.0f)\n", times[times.size() / 2], times.front(),
              times.back());
}

void measureMemory(GtkWidget* window, PracticeServer& server, int minutes) {
  server.act("meeting/people", {{"count", 7}});
  join(window);
  wait(30s);  // until every buffer has its size
  const double before = memory();
  for (int minute = 1; minute <= minutes; ++minute) {
    wait(1min);
    if (minute % 10 && minute != minutes) continue;
    std::printf("after %d min in a meeting of nine: %.1f MB, %+.1f MB\n", minute, memory(), memory() - before);
  }
}

}  // namespace

int main(int argc, char** argv) {
  const int minutes = argc > 1 ? atoi(argv[1]) : 1;
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  media::keepMemoryTogether();  // as the client does
  Desktop::start();
  gtk_init(nullptr, nullptr);
  PracticeServer server;
  app::EnvConfig::runtime = {{"API_BASE_URL", server.api()}, {"WS_BASE_URL", server.realtime()}};
  setUpScreens("en");
  await(app::authNotifierProvider()->login("anna", "practice"));
  measureList();
  measurePage();
  measureMiniPage();
  measureCrowd();

  measureScanner();

  // The desktop's camera of software doesn't like to be opened again and again.
  app::deviceListsProvider()->cameras->set({{.kind = app::Device::Kind::camera,
                                             .id = "camera",
                                             .name = "Camera",
                                             .elements = "videotestsrc is-live=true pattern=ball"}});
  GtkWidget* window = driver::open(ui::make<app::RootView>());
  measureJoining(window);
  measureMiniWindow(window);
  measurePushToTalk(window);
  driver::click(driver::find(window, "leave"));
  measureMemory(window, server, minutes);
  gtk_widget_destroy(window);
  app::releaseKept();
  media::finish();
}
