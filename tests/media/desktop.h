// The devices of a desktop, for tests that need real ones; see the script `desktop`.
#pragma once

#include <gio/gio.h>
#include <glib/gstdio.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "support/await.h"

/// What runs until it goes.
class Program {
 public:
  explicit Program(const std::string& command) {
    const char* words[] = {"sh", "-c", command.c_str(), nullptr};
    process_ = g_subprocess_newv(words, G_SUBPROCESS_FLAGS_STDERR_SILENCE, nullptr);
  }
  ~Program() {
    g_subprocess_force_exit(process_);
    g_subprocess_wait(process_, nullptr, nullptr);
    g_object_unref(process_);
  }

 private:
  GSubprocess* process_;
};

/// A tone that the microphone at this wire hears. It is there once this is made, however busy the machine.
class Tone : Program {
 public:
  explicit Tone(const std::string& wire, double volume = 0.3)
      : Program("exec gst-launch-1.0 -q audiotestsrc freq=300 volume=" + std::to_string(volume) +
                " ! pulsesink device=" + wire) {
    const std::string plays = "pactl list short sink-inputs | cut -f 2 | grep -qx \"$(pactl list short sinks | grep " +
                              wire + " | cut -f 1)\"";
    waitFor([&] { return std::system(plays.c_str()) == 0; });
  }
};

class Desktop {
 public:
  /// Started when first needed; ends with the tests.
  static void start() { instance(); }
  /// The sound server is away for a second. Returns at once.
  static void restartSound() {
    GOutputStream* script = g_subprocess_get_stdin_pipe(instance().script_);
    g_output_stream_write(script, "\n", 1, nullptr, nullptr);
  }

 private:
  static const Desktop& instance() {
    static const Desktop desktop;
    return desktop;
  }
  Desktop() {
    for (const char* name : {"XDG_RUNTIME_DIR", "PULSE_RUNTIME_PATH", "PIPEWIRE_RUNTIME_DIR"})
      setenv(name, home_.c_str(), true);
    const char* command[] = {"tests/media/desktop", nullptr};  // run from the project's folder
    script_ = g_subprocess_newv(
        command, GSubprocessFlags(G_SUBPROCESS_FLAGS_STDIN_PIPE | G_SUBPROCESS_FLAGS_STDOUT_PIPE), nullptr);
    char answer[6] = "";
    if (script_) g_input_stream_read_all(g_subprocess_get_stdout_pipe(script_), answer, 5, nullptr, nullptr, nullptr);
    if (answer != std::string("ready")) throw std::runtime_error("no devices; see " + home_ + "/log");
  }
  ~Desktop() {
    g_output_stream_close(g_subprocess_get_stdin_pipe(script_), nullptr, nullptr);
    g_subprocess_wait(script_, nullptr, nullptr);
    g_object_unref(script_);
    std::error_code gone;  // programs that just end may still tidy up inside
    std::filesystem::remove_all(home_, gone);
  }

  const std::string home_ = g_dir_make_tmp("desktop-XXXXXX", nullptr);
  GSubprocess* script_;
};
