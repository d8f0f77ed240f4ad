// Stands in for the meeting service: gives each call the answer that a screen needs.
#pragma once

#include <libsoup/soup.h>

#include <cstring>
#include <map>
#include <string>

// A small HTTP server on this machine. Each call is looked up as it comes in, so answers can be
// changed between calls. libsoup runs answer() from the main loop, which has to turn for that.
class SampleServer {
 public:
  SampleServer() {
    // Port 0 lets the system choose a free one, which address() then reads back.
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
    soup_server_add_handler(server_, "/api", answer, this, nullptr);
  }
  std::string address() const {
    GSList* addresses = soup_server_get_uris(server_);
    const int port = g_uri_get_port(static_cast<GUri*>(addresses->data));
    g_slist_free_full(addresses, reinterpret_cast<GDestroyNotify>(g_uri_unref));
    return "http://127.0.0.1:" + std::to_string(port) + "/api";
  }
  /// JSON by path: answers["/auth/login"]. Every other call is refused, with status 404 or this one.
  std::map<std::string, std::string> answers;
  std::map<std::string, int> refusals;

 private:
  static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer data) {
    // Binds the data members in the order of their declaration, so a new member needs a name here
    // too.
    const auto& [answers, refusals, server] = *static_cast<SampleServer*>(data);
    // /api/users/search becomes /users/search. libsoup passes the query separately, so it plays no
    // part in the lookup.
    const std::string call = path + strlen("/api");
    const auto found = answers.find(call);
    const auto refusal = refusals.find(call);
    const int refused = refusal == refusals.end() ? 404 : refusal->second;
    soup_server_message_set_status(message, found == answers.end() ? refused : 200, nullptr);
    if (found == answers.end()) return;
    soup_server_message_set_response(message, "application/json", SOUP_MEMORY_COPY, found->second.data(),
                                     found->second.size());
  }
  SoupServer* const server_ = soup_server_new(nullptr, nullptr);
};

inline SampleServer& sampleServer() {
  static SampleServer server;
  return server;
}
