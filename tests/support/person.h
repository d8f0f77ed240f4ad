// Somebody at a computer of their own: the whole client, as it is installed, in a desktop session and
// a home that nobody else uses. What the person does is done in the client's window, and whatever
// takes a moment is waited for.
#pragma once

#include <fcntl.h>
#include <gio/gio.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include "core/utils/json.h"
#include "support/own_desktop.h"
#include "support/practice_server.h"
#include "support/temp_folder.h"

inline void PrintTo(WindowManager manager, std::ostream* out) {
  *out << (manager == WindowManager::gnome ? "gnome" : "openbox");
}

struct Computer {
  std::string language = "en", program = "";  // none: the client as it is built
  std::string locale = "de_DE.UTF-8";         // where numbers have a decimal comma
  std::string screen = "1920x1200";
  WindowManager manager = WindowManager::openbox;
  std::string bus = "";     // of the session; none: one of its own
  bool fillsFreed = false;  // what still uses freed memory then fails sooner
};

class Person {
 public:
  explicit Person(const PracticeServer& server, const Computer& computer = {})
      : server_(server),
        language_(computer.language),
        program_(computer.program.empty() ? client() + "/clienthost" : computer.program),
        locale_(computer.locale),
        bus_(computer.bus),
        fillsFreed_(computer.fillsFreed),
        desktop_(client() + "/slides", computer.screen, computer.manager) {
    start();
  }
  Person(const Person&) = delete;
  /// The client ends with its input, unless it hangs.
  ~Person() {
    g_socket_shutdown(socket_, FALSE, TRUE, nullptr);
    const char* group = g_subprocess_get_identifier(client_);  // null once it has ended
    if (hangs_ && group) kill(-std::stoi(group), SIGKILL);
    EXPECT_TRUE(end() || hangs_) << "the client failed at its end";
  }

  /// Closes the window, and starts the client anew. False: it did not end as it should.
  bool startAnew() {
    expect([&] { return isTrue({"leave"}); }, "to close the window", std::chrono::seconds(60));
    const bool well = end();
    start();
    return well;
  }

  /// The folder with the program and all that it needs.
  static std::string client() { return std::filesystem::canonical("/proc/self/exe").parent_path() / "client"; }

  void signIn(const std::string& name) {
    fill("name", name);
    fill("password", "practice\n");
    reaches("/home");
  }
  /// Joins a meeting through its lobby.
  void join(const std::string& meeting) {
    follow("zunaro://join/" + meeting);
    sees("Your camera is turned off");
    press("join");
    sees("leave");
    seesNoMore("joining");
  }

  /// Presses a control, named by its id or its text.
  void press(const std::string& what) {
    expect([&] { return isTrue({"press", what}); }, "to press: " + what);
  }
  void pressTwice(const std::string& what) {
    expect([&] { return isTrue({"press twice", what}); }, "to press: " + what);
  }
  /// With the pressed mouse, so many pixels to the right and down.
  void drag(const std::string& what, int right, int down) {
    expect([&] { return isTrue({"drag", what, std::to_string(right), std::to_string(down)}); }, "to drag: " + what);
  }
  /// Keys of the real keyboard, all together: {"Alt_L", "F9"}. Whoever has the keyboard gets them.
  void strike(std::vector<std::string> keys) {
    keys.insert(keys.begin(), "strike");
    ask(std::move(keys));
  }
  void holdKey(const std::string& key, bool down) { ask({down ? "hold" : "let go", key}); }
  /// Drags the picture out of the slides and drops it here. What the client said while it was above.
  std::string dragPictureTo(const std::string& what) { return text({"drag picture", what}); }
  /// Goes to a control with the keyboard, which brings into view what has been scrolled away.
  void reach(const std::string& what) {
    expect([&] { return isTrue({"reach", what}); }, "to reach: " + what);
  }
  void type(const std::string& text) { ask({"type", text}); }
  void fill(const std::string& field, const std::string& text) { press(field), type(text); }
  /// Picks a file in the desktop's dialog.
  void choose(const std::string& file) {
    expect([&] { return isTrue({"choose", file}); }, "to choose " + file);
  }
  void sees(const std::string& what, std::chrono::seconds within = std::chrono::seconds(30)) {
    expect([&] { return isTrue({"sees", what}); }, "to see: " + what, within);
  }
  void seesNoMore(const std::string& what, std::chrono::seconds within = std::chrono::seconds(30)) {
    expect([&] { return !isTrue({"sees", what}); }, "no more to see: " + what, within);
  }
  /// Waits for a colour in the middle of somebody's picture, or of a preview.
  void seesColour(const std::string& whose, int colour) {
    const auto isNear = [&] {
      unsigned seen = 0;
      if (sscanf(text({"colour of", whose}).c_str(), "#%x", &seen) != 1) return false;
      const auto differs = [&](int shift) { return std::abs(int(seen >> shift & 255) - (colour >> shift & 255)) > 9; };
      return !differs(0) && !differs(8) && !differs(16);
    };
    expect(isNear, "to see the colour of " + whose);
  }
  /// Waits for the hum of somebody's microphone, or of a film.
  void hears(const std::string& whom) {
    expect([&] { return *ask({"pitch of", whom}).as<std::int64_t>() > 100; }, "to hear " + whom);
  }
  void reaches(const std::string& location) {
    expect([&] { return this->location() == location; }, "to reach " + location);
  }
  /// Sooner after the mini window was opened, it passes for the second of two quick presses.
  void workWithSlides(std::chrono::milliseconds pause = std::chrono::milliseconds(500)) {
    letPass(pause);
    desktop_.workWithSlides();
  }
  /// Nobody else is there then to have the keyboard.
  void minimiseSlides() { desktop_.minimiseSlides(); }
  /// Another program takes hold of the keyboard, or lets go of it.
  void losesKeyboard(bool on) { desktop_.holdKeyboard(on); }
  void docks() { desktop_.dock(); }
  void undocks() { desktop_.undock(); }
  void worksOnWayland() { desktop_.passForWayland(); }
  void hasASlowWindowManager() { desktop_.slowDown(std::chrono::milliseconds(900)); }
  /// The window's size and what the window manager does with it: "330x400 above".
  std::string window() { return text({"window"}); }
  /// On the way to another form it may pass through this one, which doesn't count.
  void windowBecomes(const std::string& form) {
    const auto hasIt = [&] { return window() == form; };
    expect([&] { return hasIt() && (letPass(std::chrono::milliseconds(300)), hasIt()); }, "for a window " + form);
  }
  /// Opens a link, as the desktop does when somebody follows one.
  void follow(const std::string& link) { ask({"open", link}); }
  std::string location() { return text({"location"}); }

  void keep(const std::string& name) {
    g_mkdir_with_parents("build/pictures", 0755);
    ask({"keep", "build/pictures/" + name + ".png"});
  }

  app::Value ask(std::vector<std::string> order) {
    const std::string line = app::toJsonText(app::ValueList(order.begin(), order.end())) + "\n";
    g_output_stream_write_all(g_io_stream_get_output_stream(G_IO_STREAM(connection_)), line.data(), line.size(),
                              nullptr, nullptr, nullptr);
    while (char* answer = g_data_input_stream_read_line(answers_, nullptr, nullptr, nullptr)) {
      const std::string text = answer;
      g_free(answer);
      if (text.starts_with("> ")) return app::parseJson(text.substr(2)).value();
    }
    hangs_ = true;
    throw std::runtime_error("the client does not answer: " + line);
  }

 private:
  void start() {
    int ends[2];
    socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends);
    GSubprocessLauncher* launcher = g_subprocess_launcher_new(G_SUBPROCESS_FLAGS_NONE);
    g_subprocess_launcher_take_stdin_fd(launcher, ends[1]);
    g_subprocess_launcher_take_stdout_fd(launcher, fcntl(ends[1], F_DUPFD_CLOEXEC, 0));
    const std::string origin = server_.api().substr(0, server_.api().rfind("/api"));
    const std::pair<const char*, std::string> environment[] = {
        {"DISPLAY", desktop_.name()},
        {"HOME", home_ / ""},
        {"XDG_CONFIG_HOME", home_ / "config"},
        {"XDG_DATA_HOME", home_ / "data"},
        {"XDG_CACHE_HOME", home_ / "cache"},
        {"XDG_RUNTIME_DIR", home_ / ""},
        {"DBUS_SESSION_BUS_ADDRESS", bus_},
        {"GSETTINGS_BACKEND", "memory"},
        // Looking through all plugins takes seconds; once is enough.
        {"GST_REGISTRY", client() + "/gstreamer-plugins"},
        {"LOCPATH", client() + "/locales"},
        {"LC_ALL", locale_},
        {"LANGUAGE", language_},
        {"API_BASE_URL", server_.api()},
        {"WS_BASE_URL", server_.realtime()},
        {"VIDEO_SITE_URL", origin},
        {"VIDEO_PICTURE_URL", origin},
        {"WEB_APP_BASE_URL", origin}};
    for (const auto& [name, value] : environment) g_subprocess_launcher_setenv(launcher, name, value.c_str(), TRUE);
    if (fillsFreed_) g_subprocess_launcher_setenv(launcher, "MALLOC_PERTURB_", "165", TRUE);
    g_subprocess_launcher_set_child_setup(launcher, [](gpointer) { setpgid(0, 0); }, nullptr, nullptr);
    client_ = g_subprocess_launcher_spawn(launcher, nullptr, "tools/session", program_.c_str(), nullptr);
    g_object_unref(launcher);
    socket_ = g_socket_new_from_fd(ends[0], nullptr);
    g_socket_set_timeout(socket_, 30);
    connection_ = g_socket_connection_factory_create_connection(socket_);
    answers_ = g_data_input_stream_new(g_io_stream_get_input_stream(G_IO_STREAM(connection_)));
  }
  bool end() {
    g_subprocess_wait(client_, nullptr, nullptr);
    const bool well = g_subprocess_get_if_exited(client_) && g_subprocess_get_exit_status(client_) == 0;
    g_object_unref(answers_);
    g_object_unref(connection_);
    g_object_unref(socket_);
    g_object_unref(client_);
    return well;
  }
  bool isTrue(std::vector<std::string> order) { return ask(std::move(order)) == app::Value(true); }
  std::string text(std::vector<std::string> order) {
    const auto answer = ask(std::move(order));
    const auto* text = answer.as<std::string>();
    return text ? *text : "";
  }
  void expect(const std::function<bool()>& condition, const std::string& wish,
              std::chrono::seconds within = std::chrono::seconds(30)) {
    bool met = false;  // then it isn't asked again: that would press a button twice
    if (!waitFor([&] { return met = met || condition(); }, within))
      throw std::runtime_error("waited in vain " + wish + "\n" + location() + ", " + window() + ": " +
                               text({"read all"}));
  }

  const PracticeServer& server_;
  const std::string language_, program_, locale_, bus_;
  const bool fillsFreed_;
  const TempFolder home_;
  OwnDesktop desktop_;
  bool hangs_ = false;
  GSubprocess* client_;
  GSocket* socket_;
  GSocketConnection* connection_;
  GDataInputStream* answers_;
};
