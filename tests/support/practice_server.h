// A practice server of its own for a test.
#pragma once

#include <gio/gio.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <ranges>
#include <sstream>

#include "core/network/http_client.h"
#include "core/utils/json.h"
#include "support/await.h"
#include "support/end_with_us.h"

class PracticeServer {
 public:
  PracticeServer() {
    GSubprocessLauncher* launcher = g_subprocess_launcher_new(G_SUBPROCESS_FLAGS_STDOUT_PIPE);
    g_subprocess_launcher_set_child_setup(launcher, endWithUs, nullptr, nullptr);
    process_ = g_subprocess_launcher_spawn(launcher, nullptr, "node", "practice/server.mjs", nullptr);
    g_object_unref(launcher);
    GDataInputStream* output = g_data_input_stream_new(g_subprocess_get_stdout_pipe(process_));
    char* line = g_data_input_stream_read_line(output, nullptr, nullptr, nullptr);
    std::istringstream words(line ? line : "");
    for (std::string word; words >> word;) {
      const auto equals = word.find('=');
      if (equals != word.npos) addresses_[word.substr(0, equals)] = word.substr(equals + 1);
    }
    g_free(line);
    g_object_unref(output);
    if (addresses_.empty()) throw std::runtime_error("the practice server does not start");
  }
  PracticeServer(const PracticeServer&) = delete;
  ~PracticeServer() {
    g_subprocess_send_signal(process_, SIGTERM);
    g_subprocess_wait(process_, nullptr, nullptr);
    g_object_unref(process_);
  }

  const std::string& api() const { return addresses_.at("api"); }
  const std::string& page() const { return addresses_.at("page"); }
  const std::string& realtime() const { return addresses_.at("realtime"); }

  /// The calls of the practice page: server.act("revoke", {{"user", "anna"}});
  app::Value act(std::string name, app::ValueMap parameters = {}) {
    return call({.method = "POST", .path = name, .body = std::move(parameters)});
  }
  /// The next call of this kind is turned down, for this reason: server.refuse("POST /meetings", "Not now.")
  void refuse(const char* call, const char* reason) {
    act("rest/fail", {{"call", call}, {"status", 409}, {"message", reason}});
  }
  /// What the server knows: server.look("realtime")
  app::Value look(std::string name, app::HttpRequest::Pairs query = {}) { return call({.path = name, .query = query}); }
  /// How often the server got a call: "POST /auth/refresh".
  std::size_t count(std::string name) { return look("log", {{"call", name}}).get<app::ValueList>("log")->size(); }
  /// Writes its latest answers into the test's log: they show where a failed test got stuck.
  void tellLastCalls() {
    const auto log = *look("log").get<app::ValueList>("log");
    for (const auto& call : log | std::views::drop(std::max<int>(log.size() - 30, 0)))
      g_message("%s", app::toJsonText(call).c_str());
  }

 private:
  app::Value call(app::HttpRequest request) {
    app::HttpClient http({.baseUrl = page() + "/", .log = false});
    const auto reply = await(http.send(request));
    if (!reply) throw std::runtime_error(request.path + ": " + reply.error().message);
    return reply->json();
  }

  GSubprocess* process_ = nullptr;
  std::map<std::string, std::string> addresses_;
};
