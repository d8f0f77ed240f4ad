#include "media/priority.h"

#include <gio/gio.h>
#include <sched.h>
#include <sys/resource.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

namespace media {
namespace {

constexpr int kNice = -11;

/// Recognises a thread by its name, of which the system keeps 15 letters.
bool carriesSound(std::string_view thread) {
  constexpr std::string_view kNames[] = {
      "pulsesrc",       "source:src",       // from and to the devices
      "aqueue:src",                         // from a film
      "threaded-ml",                        // the connection to the sound server
      "livekit-audio",  "SyntheticAudioD",  // to and from the others
      "network_thread", "worker_thread",
  };
  return std::ranges::any_of(kNames, [&](auto name) { return thread.starts_with(name); });
}

// Users may not do it themselves, but every desktop with a sound server has a service that does it for them.
void askFor(id_t thread) {
  static constexpr auto answered = [](GObject* bus, GAsyncResult* result, gpointer) {
    if (GVariant* done = g_dbus_connection_call_finish(G_DBUS_CONNECTION(bus), result, nullptr)) g_variant_unref(done);
  };
  g_type_ensure(G_TYPE_PROXY_ADDRESS);  // see WakeUpNotifier
  g_bus_get(
      G_BUS_TYPE_SYSTEM, nullptr,
      [](GObject*, GAsyncResult* result, gpointer thread) {
        GDBusConnection* bus = g_bus_get_finish(result, nullptr);
        if (!bus) return;
        g_dbus_connection_set_exit_on_close(bus, FALSE);
        constexpr char kName[] = "org.freedesktop.RealtimeKit1";
        g_dbus_connection_call(bus, kName, "/org/freedesktop/RealtimeKit1", kName, "MakeThreadHighPriority",
                               g_variant_new("(ti)", guint64{GPOINTER_TO_UINT(thread)}, kNice), nullptr,
                               G_DBUS_CALL_FLAGS_NONE, -1, nullptr, answered, nullptr);
        g_object_unref(bus);
      },
      GUINT_TO_POINTER(thread));
}

}  // namespace

void letSoundGoFirst() {
  for (const auto& task : std::filesystem::directory_iterator("/proc/self/task")) {
    std::string name;
    std::getline(std::ifstream(task.path() / "comm"), name);
    const id_t thread = std::stoul(task.path().filename());
    if (!carriesSound(name) || getpriority(PRIO_PROCESS, thread) <= kNice) continue;
    if ((sched_getscheduler(thread) & ~SCHED_RESET_ON_FORK) != SCHED_OTHER) continue;  // for root, one is faster still
    // Not for the threads that it starts: some work on pictures.
    const sched_param none{};
    sched_setscheduler(thread, SCHED_OTHER | SCHED_RESET_ON_FORK, &none);
    if (setpriority(PRIO_PROCESS, thread, kNice) != 0) askFor(thread);
  }
}

}  // namespace media
