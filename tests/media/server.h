// The practice server's media part, for tests that need no accounts.
#pragma once

#include <gio/gio.h>

#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>
#include <string>

// Runs the server as a child process for as long as the object lives; seat() and act() reach it
// through curl, at the page address it prints first.
class MediaServer {
 public:
  struct Seat {
    std::string url, token, identity;
  };

  MediaServer() {
    process_ = g_subprocess_new(G_SUBPROCESS_FLAGS_STDOUT_PIPE, nullptr, "node",
                                "practice/server.mjs", nullptr);
    GDataInputStream* output = g_data_input_stream_new(g_subprocess_get_stdout_pipe(process_));
    // Blocks until the first line, which has to hold the page= word; if the output ends before
    // that, line is null and page_ stays empty.
    g_autofree char* line = g_data_input_stream_read_line(output, nullptr, nullptr, nullptr);
    std::istringstream words(line ? line : "");
    for (std::string word; words >> word;)
      if (word.starts_with("page=")) page_ = word.substr(5);
    g_object_unref(output);
    if (page_.empty()) throw std::runtime_error("the practice server does not start");
  }
  // A copy would stop and release the same process twice.
  MediaServer(const MediaServer&) = delete;
  ~MediaServer() {
    g_subprocess_send_signal(process_, SIGTERM);
    g_subprocess_wait(process_, nullptr, nullptr);
    g_object_unref(process_);
  }

  /// Lets a guest into a meeting; the name has to have at least eight letters.
  Seat seat(const std::string& name, const std::string& meeting = "stand-up") const {
    // Replaces the last part of the page's path: base/page becomes base/api.
    const auto api = page_.substr(0, page_.rfind('/')) + "/api";
    const auto token = post(
        api + "/meetings/" + meeting + "/livekit/token",
        {{"participantName", name}, {"guestParticipantId", name}, {"deviceId", name}})["token"];
    return {token["wsUrl"], token["accessToken"], token["participantId"]};
  }
  /// The calls of the practice page: act("media/restart", {{"seconds", 2}})
  void act(const std::string& name, const nlohmann::json& parameters) const {
    post(page_ + "/" + name, parameters);
  }

 private:
  // Blocks until curl ends. No shell is involved, so the JSON needs no quoting.
  static nlohmann::json post(const std::string& url, const nlohmann::json& body) {
    const std::string text = body.dump();
    const char* command[] = {"curl", "-sSf",       "-H",        "Content-Type: application/json",
                             "-d",   text.c_str(), url.c_str(), nullptr};
    GSubprocess* curl = g_subprocess_newv(command, G_SUBPROCESS_FLAGS_STDOUT_PIPE, nullptr);
    g_autofree char* answer = nullptr;
    g_subprocess_communicate_utf8(curl, nullptr, nullptr, &answer, nullptr, nullptr);
    // With -f, curl also fails on HTTP statuses from 400 up, so a refusal throws just as a lost
    // connection does.
    const bool done = g_subprocess_get_successful(curl);
    g_object_unref(curl);
    if (!done) throw std::runtime_error(url + " refused");
    // Text that is not JSON gives a discarded value here, not an exception; act() ignores the
    // answer anyway.
    return nlohmann::json::parse(answer, nullptr, false);
  }

  GSubprocess* process_;
  std::string page_;
};
