/*
 * Runs the HTTP client against real local servers and checks paths, error answers, redirections,
 * limits of size and time, dead connections, uploads and the log. Some tests use PracticeServer,
 * which can be told to fail a call; others set up small libsoup servers on a free port, whose
 * handlers leave what they received where the test can look at it. Those handlers run on this
 * process's main loop, so they answer while await() lets it turn. Many steps build on the
 * connection, token or prepared failure left by the step before, so their order matters.
 */
#include "core/network/http_client.h"

#include <libsoup/soup.h>
#include <linux/filter.h>
#include <sys/socket.h>

#include <fstream>

#include "core/network/api_path.h"
#include "core/network/form_stream.h"
#include "support/clocks.h"
#include "support/device.h"
#include "support/practice_server.h"
#include "support/temp_folder.h"

namespace app {
namespace {

using namespace std::chrono_literals;

TEST(ApiPath, KeepsIdsInTheirPlaces) {
  // The slash is escaped, so an id cannot add segments to the path, and the dots between escaped
  // slashes are mere text. The é becomes two escapes because it is two bytes in UTF-8.
  EXPECT_EQ(ApiPath("/meetings/public/{}", std::string("a/../x?y#z%é")).text(),
            "/meetings/public/a%2F..%2Fx%3Fy%23z%25%C3%A9");
  EXPECT_EQ(ApiPath("/meetings/{}/chat/{}/pin", std::string("stand-up"), 7).text(), "/meetings/stand-up/chat/7/pin");
  // Escaping does not help here, since dots need none and a segment of dots would still climb. The
  // whole path comes out empty instead.
  for (const std::string wrong : {"", ".", ".."}) EXPECT_EQ(ApiPath("/users/{}", wrong).text(), "");
}

TEST(Http, SaysWhatTheServerSays) {
  PracticeServer server;
  Device device(server.api());
  // Prepares one failing answer and fetches it at once, so each refusal() stands for itself.
  const auto refusal = [&](ValueMap answer) {
    answer["call"] = "GET /public/config";
    server.act("rest/fail", answer);
    return await(device.client->get("/public/config")).error();
  };
  const auto invalid = refusal({{"status", 422}, {"message", "no"}, {"errors", ValueMap{{"a", "A"}, {"b", "B"}}}});
  // Errors of single fields win over the general message and are joined with line breaks. The
  // answer's own message stays available in fields.
  EXPECT_EQ(invalid.message, "A\nB");
  EXPECT_EQ(invalid.status, 422);
  EXPECT_EQ(*invalid.fields.get<std::string>("message"), "no");
  EXPECT_EQ(refusal({{"message", "no"}, {"errors", ValueMap{}}}).message, "no");
  EXPECT_EQ(refusal({{"message", Value()}, {"error", "why"}}).message, "why");
  EXPECT_EQ(refusal({{"message", ""}, {"error", "why"}}).message, "why");
  // Values of the wrong type are not turned into text: a number as the message leaves it empty.
  EXPECT_EQ(refusal({{"message", 5}, {"code", 7}}).message, "");
  EXPECT_EQ(refusal({{"message", "no"}, {"code", "SOME_CODE"}}).code, "SOME_CODE");
  // Taken literally, the path would lead up to /meetings. It ends as a 404 instead.
  EXPECT_EQ(await(device.client->get({"/meetings/public/{}", std::string("..")})).error().status, 404);
}

// The servers listen on port 0, which lets the system choose, so the port can be asked for only
// after listening has begun. The list and its URIs belong to the caller, hence the full release.
int portOf(SoupServer* server) {
  GSList* uris = soup_server_get_uris(server);
  const int port = g_uri_get_port(static_cast<GUri*>(uris->data));
  g_slist_free_full(uris, reinterpret_cast<GDestroyNotify>(g_uri_unref));
  return port;
}

/// Answers every request with a redirection to itself by another name, and keeps the last one.
class Elsewhere {
 public:
  Elsewhere() {
    soup_server_add_handler(
        server_, nullptr,
        [](SoupServer* server, SoupServerMessage* message, const char* path, GHashTable*, gpointer self) {
          auto* headers = soup_server_message_get_request_headers(message);
          const auto* body = soup_server_message_get_request_body(message);
          const char* token = soup_message_headers_get_one(headers, "Authorization");
          // Overwritten by each request, so after a redirection this is what the second request
          // carried. A missing header gives an empty text, which differs from the initial "none
          // yet" of a server that was not asked at all.
          static_cast<Elsewhere*>(self)->token = token ? token : "";
          static_cast<Elsewhere*>(self)->body.assign(body->data, body->length);
          soup_server_message_set_status(message, 200, nullptr);
          if (!g_str_equal(path, "/away")) return;
          const std::string address = "http://localhost:" + std::to_string(portOf(server)) + "/here";
          soup_server_message_set_redirect(message, 302, address.c_str());
        },
        this, nullptr);
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  }
  ~Elsewhere() { g_object_unref(server_); }
  HttpClient client() { return HttpClient({.baseUrl = "http://127.0.0.1:" + std::to_string(portOf(server_))}); }

  std::string token = "none yet", body;

 private:
  SoupServer* server_ = soup_server_new(nullptr, nullptr);
};

TEST(Http, GivesCredentialsOnlyToTheServiceItself) {
  Elsewhere server;
  auto client = server.client();
  EXPECT_TRUE(await(client.send({.path = "/here", .headers = {{"Authorization", "Bearer x"}}})));
  // Shows that the header does arrive without a redirection; otherwise the empty token below would
  // prove nothing.
  EXPECT_EQ(server.token, "Bearer x");
  EXPECT_TRUE(await(client.send({.path = "/away", .headers = {{"Authorization", "Bearer x"}}})));
  EXPECT_EQ(server.token, "");
}

/// A million spaces, packed.
std::string packed() {
  const std::string spaces(1'000'000, ' ');
  std::string data(10'000, 0);
  gsize read = 0, written = 0;
  GZlibCompressor* packer = g_zlib_compressor_new(G_ZLIB_COMPRESSOR_FORMAT_GZIP, 9);
  // One call does the whole work because the input is marked as complete and the output has room:
  // a million equal bytes shrink to about a thousand, far below the 10,000 provided.
  g_converter_convert(G_CONVERTER(packer), spaces.data(), spaces.size(), data.data(), data.size(),
                      G_CONVERTER_INPUT_AT_END, &read, &written, nullptr);
  g_object_unref(packer);
  data.resize(written);
  return data;
}

TEST(Http, KeepsNoMoreInMemoryThanItShouldAndForNoLongerThanItTakes) {
  SoupServer* server = soup_server_new(nullptr, nullptr);
  // The plus turns the lambda into a plain function pointer, as the C interface needs. Such a
  // lambda cannot capture, so shared state travels through the user data pointer.
  const auto pack = +[](SoupServer*, SoupServerMessage* message, const char*, GHashTable*, gpointer) {
    const std::string data = packed();
    soup_server_message_set_status(message, 200, nullptr);
    soup_message_headers_replace(soup_server_message_get_response_headers(message), "Content-Encoding", "gzip");
    soup_server_message_set_response(message, "image/png", SOUP_MEMORY_COPY, data.data(), data.size());
  };
  const auto begin = +[](SoupServer*, SoupServerMessage* message, const char*, GHashTable*, gpointer endless) {
    soup_server_message_set_status(message, 200, nullptr);
    // Chunked, because no length can be announced for an answer without an end. The message is
    // kept for drip(), which does nothing until a request has come.
    soup_message_headers_set_encoding(soup_server_message_get_response_headers(message), SOUP_ENCODING_CHUNKED);
    *static_cast<SoupServerMessage**>(endless) = message;
  };
  const auto drip = +[](gpointer endless) -> gboolean {
    if (auto* message = *static_cast<SoupServerMessage**>(endless)) {
      soup_message_body_append(soup_server_message_get_response_body(message), SOUP_MEMORY_STATIC, " ", 1);
      soup_server_message_unpause(message);
    }
    return G_SOURCE_CONTINUE;
  };
  const auto photo = +[](SoupServer*, SoupServerMessage* message, const char*, GHashTable*, gpointer slow) {
    soup_server_message_set_status(message, 200, nullptr);
    // Announces 10 × 65,536 = 655,360 bytes at once, although none is there yet; comeSlowly()
    // delivers them.
    soup_message_headers_set_content_length(soup_server_message_get_response_headers(message), 10 << 16);
    *static_cast<SoupServerMessage**>(slow) = message;
  };
  const auto comeSlowly = +[](gpointer slow) -> gboolean {
    auto* message = *static_cast<SoupServerMessage**>(slow);
    if (!message) return G_SOURCE_CONTINUE;
    SoupMessageBody* body = soup_server_message_get_response_body(message);
    const std::string part(1 << 16, 'x');
    soup_message_body_append(body, SOUP_MEMORY_COPY, part.data(), part.size());
    soup_server_message_unpause(message);
    // Ends the timer by itself after the tenth part. At one part in 300 ms, the photo takes 3 s.
    return body->length < 10 << 16;
  };
  SoupServerMessage *endless = nullptr, *slow = nullptr;
  soup_server_add_handler(server, "/packed", pack, nullptr, nullptr);
  soup_server_add_handler(server, "/endless", begin, &endless, nullptr);
  soup_server_add_handler(server, "/photo", photo, &slow, nullptr);
  soup_server_listen_local(server, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  // Both slow answers outlast these two seconds while bytes keep coming. The photo, with 64 KiB at
  // a time, must get through; the drip of single bytes must not.
  HttpClient client({.baseUrl = "http://127.0.0.1:" + std::to_string(portOf(server)), .whole = 2s});

  EXPECT_EQ(await(client.send({.path = "/packed"}))->data.size(), 1'000'000u);
  // The limit counts unpacked bytes: one fewer than a million is too few, even though only about a
  // thousand travel.
  EXPECT_EQ(await(client.send({.path = "/packed", .limit = 999'999})).error().message, "The answer is too large.");
  const TempFolder folder;
  // A limit of 10 does not stop an answer that goes to a file, as it is not kept in memory.
  EXPECT_TRUE(await(client.send({.path = "/packed", .saveTo = folder / "picture", .limit = 10})));
  g_timeout_add(300, comeSlowly, &slow);
  EXPECT_TRUE(await(client.send({.path = "/photo"})));  // after 3 s
  const guint dripping = g_timeout_add(10, drip, &endless);
  EXPECT_EQ(await(client.send({.path = "/endless"})).error().message,
            "Connection timeout. Please check your internet connection.");
  // The timer reads a local variable and a message of the server, so it has to stop before both
  // are gone.
  g_source_remove(dripping);
  g_object_unref(server);
}

/// A server whose connections can go dead without a word.
class Forgotten {
 public:
  Forgotten() {
    const auto answer = +[](SoupServer*, SoupServerMessage* message, const char*, GHashTable*, gpointer self) {
      // Borrowed from the message, not owned. forget() needs a request to have been answered
      // first.
      static_cast<Forgotten*>(self)->last_ = soup_server_message_get_socket(message);
      static_cast<Forgotten*>(self)->calls += soup_server_message_get_method(message);
      soup_server_message_set_status(message, 200, nullptr);
    };
    soup_server_add_handler(server_, nullptr, answer, this, nullptr);
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  }
  ~Forgotten() { g_object_unref(server_); }
  std::string address() const { return "http://127.0.0.1:" + std::to_string(portOf(server_)); }

  /// From now on, not even the system hears what comes through the last connection.
  void forget() {
    // A filter of one instruction that keeps 0 bytes of each packet, so the kernel drops whatever
    // arrives on this socket and confirms nothing. The client gets no end and no reset, just
    // silence. The listening socket has no such filter, so new connections work.
    sock_filter nothing[] = {BPF_STMT(BPF_RET, 0)};
    const sock_fprog program{.len = 1, .filter = nothing};
    ASSERT_EQ(setsockopt(g_socket_get_fd(last_), SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program), 0);
  }

  std::string calls;

 private:
  SoupServer* const server_ = soup_server_new(nullptr, nullptr);
  GSocket* last_ = nullptr;
};

TEST(Http, GoesPastConnectionsThatHaveDied) {
  Forgotten server;
  HttpClient client({.baseUrl = server.address()});
  const auto seconds = [&](const char* method) {
    const gint64 start = g_get_monotonic_time();
    const auto reply = await(client.send({.method = method, .path = "/"}));
    EXPECT_TRUE(reply) << reply.error().message;
    return double(g_get_monotonic_time() - start) / G_USEC_PER_SEC;
  };
  // Opens the connection that is forgotten next.
  seconds("GET");
  server.forget();
  EXPECT_LT(seconds("GET"), 15) << "nobody has told the client";
  server.forget();
  // Must be done far sooner than the GET above, though again nobody has told the client of the
  // dead connection.
  EXPECT_LT(seconds("POST"), 3);
  server.forget();
  // Pretends that the network has changed. With that hint the GET has 3 s, where it had 15
  // without.
  g_signal_emit_by_name(g_network_monitor_get_default(), "network-changed", TRUE);
  EXPECT_LT(seconds("GET"), 3);
  server.forget();
  timeAsleep += 60;
  EXPECT_LT(seconds("GET"), 3);
  // The variable outlives this test, so it has to be put back for the others.
  timeAsleep = 0;
  // Five calls, five entries. What goes into a dead connection does not reach the handler, so a
  // sixth entry would mean that a request was carried out twice, which matters most for the POST.
  EXPECT_EQ(server.calls, "GETGETPOSTGETGET");
}

TEST(Http, AsksAgainWhenAConnectionEndsWhileARequestGoesOut) {
  PracticeServer server;
  HttpClient client({.baseUrl = server.api()});
  const auto ask = [&] { return start(client.send({.path = "/public/config"})); };
  // Both are started before either is awaited, so one connection cannot serve them in turn.
  const auto first = ask(), second = ask();  // from now on, there are two connections
  ASSERT_TRUE(await(first) && await(second));
  server.act("rest/fail", {{"call", "GET /public/config"}, {"status", 0}});
  // Holds up the client's thread right after a request's headers have gone out, so that the
  // connection has ended by the time the client looks for the answer. An emission hook sees the
  // signal of any message, so the client's own need not be at hand.
  const auto waitForTheEnd = +[](GSignalInvocationHint*, guint, const GValue*, gpointer) -> gboolean {
    g_usleep(300'000);  // on a slower machine, it ends later, which is no problem
    return FALSE;       // once
  };
  g_signal_add_emission_hook(g_signal_lookup("wrote-headers", SOUP_TYPE_MESSAGE), 0, waitForTheEnd, nullptr, nullptr);
  const auto reply = await(ask());
  EXPECT_TRUE(reply) << reply.error().message;
  // The first two, the one cut off and its repetition.
  EXPECT_EQ(server.count("GET /public/config"), 4u);
}

TEST(Http, KeepsFileNamesWithinTheirHeader) {
  Elsewhere server;
  auto client = server.client();
  const auto upload = [&](const char* name, const char* type) {
    const HttpPart part{"file", name, type, std::make_shared<std::string>("data")};
    return await(client.send({.method = "POST", .path = "/here", .parts = {part}})).has_value();
  };
  // A file name is the user's own, so it is made to fit: the upload goes through, but the line
  // break in it must not start a header line.
  EXPECT_TRUE(upload("a\r\nX-Own: 1\".png", "image/png"));
  EXPECT_FALSE(server.body.contains("\nX-Own"));
  EXPECT_TRUE(server.body.contains("data"));
  // A content type is not repaired but refused, and so is one without a subtype.
  EXPECT_FALSE(upload("a", "video/mp4\r\nX-Own: 1"));
  EXPECT_FALSE(upload("a", "video"));
}

TEST(Http, ReadsAFormAnewWhenItIsSentAgain) {
  const TempFolder folder;
  const std::string path = folder / "film", film(100'000, 'x');
  // The temporary stream closes at the end of the statement, so the file is complete before the
  // form measures it.
  std::ofstream(path) << film;
  const FormBody form = formBody({{.name = "a", .data = std::make_shared<std::string>("data")}, {.file = path}});
  const auto read = [&] {
    // One byte more than announced, so that a stream longer than its length shows up as a
    // difference in size.
    std::string text(form.length + 1, ' ');
    gsize size = 0;
    g_input_stream_read_all(form.stream.get(), text.data(), text.size(), &size, nullptr, nullptr);
    return text.substr(0, size);
  };
  const std::string text = read();
  EXPECT_EQ(std::int64_t(text.size()), form.length);
  EXPECT_TRUE(text.contains("data\r\n--") && text.contains(film));
  EXPECT_TRUE(g_seekable_seek(G_SEEKABLE(form.stream.get()), 0, G_SEEK_SET, nullptr, nullptr));
  // Equal to the last byte, so the boundary stays the same too. It has to, because the headers
  // naming it are already made.
  EXPECT_EQ(read(), text);
  EXPECT_FALSE(formBody({{.file = folder / "nothing"}}).stream);
}

TEST(HttpLog, HidesEverySecret) {
  // Static because the handler is a plain function pointer and cannot capture a local variable.
  static std::string log;
  g_log_set_default_handler([](const char*, GLogLevelFlags, const char* text, gpointer) { log += text; }, nullptr);
  {
    // Server and device live in a block of their own, so that whatever they log on their way out
    // is still collected.
    PracticeServer server;
    Device device(server.api(), true);
    device.signIn();
    await(device.session->refresh());
    const auto post = [&](const char* path, ValueMap body, ApiClient::Options options = {}) {
      await(device.client->post(path, std::move(body), std::move(options)));
    };
    // The made-up secrets share the word "hush", so one search at the end covers them, whether
    // they went out in a body, a header or otherwise.
    post("/auth/verify-email", {{"email", "uma@example.org"}, {"code", "hush1"}});
    post("/sso/consume", {{"ticket", "hush2"}});
    post("/meetings/budget/livekit/token", {{"meetingPassword", "hush3"}}, {.chatToken = "hush4"});
    await(device.auth.changePassword({.currentPassword = "practice", .newPassword = "hush5"}));
    await(device.auth.isResetTokenValid("hush6"));
    // The long title makes the body long enough to be cut, which the search for the truncation
    // mark relies on.
    post("/meetings", {{"title", std::string(2500, 'x')}, {"dialInPin", "hush7"}});
    // Whatever signing in and refreshing left in the store must be absent too, whatever its value.
    for (const auto& [key, secret] : device.secrets->entries) {
      if (key != "user_data") EXPECT_FALSE(log.contains(secret)) << key;
    }
    Device(server.api()).signIn("ben");
  }
  g_log_set_default_handler(g_log_default_handler, nullptr);
  EXPECT_FALSE(log.contains("hush"));
  EXPECT_FALSE(log.contains("\"practice\""));
  // These marks show that requests were logged at all; with an empty log, the checks for absence
  // would pass for nothing.
  EXPECT_TRUE(log.contains("Authorization: <redacted>"));
  EXPECT_TRUE(log.contains("X-Chat-Token: <redacted>"));
  EXPECT_TRUE(log.contains("...<truncated "));
  EXPECT_FALSE(log.contains("username: ben")) << "logged with the flag off";
}

}  // namespace
}  // namespace app
