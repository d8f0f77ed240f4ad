// Replies that break off, however they are framed and packed: none of them passes for a whole one. And large requests.
#include <gio/gio.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <fstream>
#include <sstream>

#include "core/network/http_client.h"
#include "support/await.h"
#include "support/end_with_us.h"
#include "support/temp_folder.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// Each test starts a server process with a fresh certificate and works in fresh folders. SetUp
// makes the certificate, trusts it, starts the server and reads its addresses, in this order, as
// each step needs the one before.
class Transfers : public testing::Test {
 protected:
  void SetUp() override {
    const std::string key = secrets / "key", certificate = secrets / "certificate";
    const std::string make =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=test"
        " -addext subjectAltName=IP:127.0.0.1 2>/dev/null -keyout " +
        key + " -out " + certificate;
    ASSERT_EQ(std::system(make.c_str()), 0);
    // The certificate is self-signed, so it has to be its own authority. The default database
    // holds for the whole process, which is why the destructor takes it out again.
    g_autoptr(GTlsDatabase) trusted = g_tls_file_database_new(certificate.c_str(), nullptr);
    g_tls_backend_set_default_database(g_tls_backend_get_default(), trusted);

    g_autoptr(GSubprocessLauncher) launcher = g_subprocess_launcher_new(G_SUBPROCESS_FLAGS_STDOUT_PIPE);
    g_subprocess_launcher_set_child_setup(launcher, endWithUs, nullptr, nullptr);
    server = g_subprocess_launcher_spawn(launcher, nullptr, "node", "tests/data/transfer_server.mjs", key.c_str(),
                                         certificate.c_str(), nullptr);
    g_autoptr(GDataInputStream) output = g_data_input_stream_new(g_subprocess_get_stdout_pipe(server));
    // Blocks until the server has printed its line, so no test begins before the addresses are
    // known. If the server ends without a line, this is null and the test stops.
    g_autofree char* line = g_data_input_stream_read_line(output, nullptr, nullptr, nullptr);
    ASSERT_TRUE(line);
    std::istringstream(line) >> plain >> secure >> http2;
  }
  // Runs also when SetUp stopped at an ASSERT, possibly before there was a server; hence the check
  // for null.
  ~Transfers() override {
    g_tls_backend_set_default_database(g_tls_backend_get_default(), nullptr);
    if (server) g_subprocess_force_exit(server);
    g_clear_object(&server);
  }
  // Looks at the whole folder and not for the file's name, so a partial file under another name
  // counts too.
  bool keepsNothing() const { return std::filesystem::is_empty(folder / ""); }
  Future<Result<HttpReply>> sendFilm(HttpClient& client, const char* path, const std::shared_ptr<Transfer>& transfer) {
    // resize_file needs an existing file, so an empty one is made first and then stretched to its
    // 20,000,000 bytes without writing them out.
    std::ofstream(file).close();
    std::filesystem::resize_file(file, kFilmSize);
    const HttpPart film{.name = "file", .fileName = "film.mp4", .contentType = "video/mp4", .file = file};
    // Started but not awaited, so that a test can watch the progress and stop it on the way.
    return start(client.send({.method = "POST", .path = path, .parts = {film}, .transfer = transfer}));
  }
  static constexpr int kFilmSize = 20'000'000;

  // Must stay before the file's path below: members are initialised in the order of their
  // declaration, and the path is built from the folder.
  const TempFolder secrets, folder;
  const std::string file = folder / "film.mp4";
  GSubprocess* server = nullptr;
  std::string plain, secure, http2;
};

TEST_F(Transfers, AreWholeOrFail) {
  for (const std::string& address : {plain, secure, http2}) {
    HttpClient client({.baseUrl = address, .log = false});
    // Over HTTP/2 only the silence tells, which would take long.
    HttpClient impatient({.baseUrl = address, .silence = address == http2 ? 200ms : 30s, .log = false});
    // Three addresses, four framings and two packings make 24 combinations. Each is tried whole
    // and with two ways of breaking off, into memory and into a file.
    for (const std::string framing : {"/chunks", "/chunks-last", "/length", "/length-last"}) {
      for (const char* packing : {"", "?gzip"}) {
        SCOPED_TRACE((address == http2 ? "HTTP/2" : address) + framing + packing);
        const std::string whole = framing + "/whole" + packing;
        // A failed request turns into an empty reply of size 0, so it fails the comparison instead
        // of reading a value that isn't there.
        EXPECT_EQ(await(client.send({.path = whole})).value_or(HttpReply()).data.size(), 100'000u);
        ASSERT_TRUE(await(client.send({.path = whole, .saveTo = file})));
        EXPECT_EQ(std::filesystem::file_size(file), 100'000u);
        for (const char* ending : {"/closed", "/reset"}) {
          // Takes away the whole file saved above, so that whatever is found in the folder
          // afterwards was left by the broken transfer.
          std::filesystem::remove(file);
          EXPECT_FALSE(await(impatient.send({.path = framing + ending + packing}))) << ending;
          EXPECT_FALSE(await(impatient.send({.path = framing + ending + packing, .saveTo = file}))) << ending;
          EXPECT_TRUE(keepsNothing()) << ending;
        }
      }
    }
  }
}

TEST_F(Transfers, LeaveNothingWhenTheProgramEnds) {
  g_autoptr(GApplication) program = g_application_new(nullptr, G_APPLICATION_NON_UNIQUE);
  g_application_set_default(program);
  HttpClient client({.baseUrl = plain, .log = false});
  const auto saving = start(client.send({.path = "/chunks/never", .saveTo = file}));
  // Waits until something has been written, or the check after the shutdown would pass without a
  // thing to clean up.
  ASSERT_TRUE(waitFor([&] { return !keepsNothing(); }));
  g_signal_emit_by_name(program, "shutdown");
  // Signal handlers run inside the emission, so the folder must be empty as soon as it returns,
  // without another turn of the main loop.
  EXPECT_TRUE(keepsNothing());
  // Breaks the connection, so that the open call gets its end and can be awaited.
  g_subprocess_force_exit(server);
  EXPECT_FALSE(await(saving));
}

TEST_F(Transfers, GoOutOnceTheyAreWantedAndUntilTheyAreStopped) {
  for (const std::string& address : {plain, secure, http2}) {
    SCOPED_TRACE(address == http2 ? "HTTP/2" : address);
    HttpClient client({.baseUrl = address, .log = false});
    const auto refused = std::make_shared<Transfer>(), taken = std::make_shared<Transfer>(),
               stopped = std::make_shared<Transfer>();
    const auto begin = std::chrono::steady_clock::now();
    // Five refusals within 5 seconds leave less than a second for each on average. A share of 0
    // shows that the refusal came before any of the film went out.
    for (int i = 0; i < 5; ++i) {
      const auto refusal = await(sendFilm(client, "/refused", refused));
      EXPECT_EQ(refusal ? "" : refusal.error().message, "Too large.");
      EXPECT_EQ(refused->sent.state(), 0);
    }
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
    const auto reply = await(sendFilm(client, "/taken", taken));
    ASSERT_TRUE(reply);
    // The server answers with a number of bytes. It exceeds the film's 20,000,000 because the
    // multipart wrapping is counted too.
    EXPECT_GT(std::stoi(reply->data), kFilmSize);
    EXPECT_EQ(taken->sent.state(), 1);
    const auto sending = sendFilm(client, "/taken", stopped);
    ASSERT_TRUE(waitFor([&] { return stopped->sent.state() > .1; }));
    stopped->stop.request_stop();
    // Read right after the stop. From here at most another hundredth, 200,000 bytes of the film,
    // may be reported as sent.
    const double share = stopped->sent.state();
    EXPECT_FALSE(await(sending));
    EXPECT_LT(stopped->sent.state(), share + .01);
  }
}

TEST_F(Transfers, GoOutWhereNobodySaysWhetherTheyAreWanted) {
  for (const std::string& address : {plain, secure}) {
    HttpClient client({.baseUrl = address, .silence = 5s, .log = false});
    for (const char* path : {"/deaf", "/slow", "/cross"}) {
      SCOPED_TRACE(address + path);
      const auto taken = std::make_shared<Transfer>();
      const auto reply = await(sendFilm(client, path, taken));
      EXPECT_GT(reply ? std::stoi(reply->data) : 0, kFilmSize);
      EXPECT_EQ(taken->sent.state(), 1);
    }
    const auto refusal = await(sendFilm(client, "/refused-late", std::make_shared<Transfer>()));
    // The first text stands for an unexpected success and makes the failure message say what it
    // means.
    EXPECT_EQ(refusal ? "It was sent twice." : refusal.error().message, "Not a film.");
    const auto stopped = std::make_shared<Transfer>();
    const auto sending = sendFilm(client, "/deaf", stopped);
    ASSERT_TRUE(waitFor([&] { return stopped->sent.state() > .1; }));
    stopped->stop.request_stop();
    EXPECT_FALSE(await(sending));
    // Asks for less than the test above: the film must not have gone out whole, however far it
    // came.
    EXPECT_LT(stopped->sent.state(), 1);
  }
}

TEST_F(Transfers, StopAtOnceWhereNobodyReadsThem) {
  HttpClient client({.baseUrl = secure, .log = false});
  const auto stopped = std::make_shared<Transfer>();
  const auto sending = sendFilm(client, "/unread", stopped);
  ASSERT_TRUE(waitFor([&] { return stopped->sent.state() > 0; }));
  letPass(1s);  // until the system takes no more
  // Taken before the request to stop, so that time spent blocked inside that call counts as well.
  const auto begin = std::chrono::steady_clock::now();
  stopped->stop.request_stop();
  EXPECT_FALSE(await(sending));
  EXPECT_LT(std::chrono::steady_clock::now() - begin, 15s) << "the whole program stood still";
}

/// From now on, the system hears nothing more on our connections to that server.
void cutLine(const std::string& address) {
  const int port = std::stoi(address.substr(address.rfind(':') + 1));
  for (int file = 0; file < 1000; ++file) {
    sockaddr_in to{};
    socklen_t size = sizeof to;
    // Passes over numbers that aren't connected sockets, for which getpeername fails, and
    // connections to other ports. The port comes in network byte order, hence ntohs.
    if (getpeername(file, reinterpret_cast<sockaddr*>(&to), &size) != 0 || ntohs(to.sin_port) != port) continue;
    // A socket filter returns how many bytes of a packet to keep. This single instruction returns
    // 0, so everything that arrives is dropped, a close or reset included, and our side sees a
    // connection that is merely silent.
    sock_filter nothing[] = {BPF_STMT(BPF_RET, 0)};
    const sock_fprog program{.len = 1, .filter = nothing};
    EXPECT_EQ(setsockopt(file, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program), 0);
  }
}

TEST_F(Transfers, AreAskedForAgainWhenTheLineDiesBeforeTheAnswer) {
  HttpClient client({.baseUrl = http2, .log = false});
  // Opens the HTTP/2 connection, so that the next request can go out on one already in use.
  ASSERT_TRUE(await(client.send({.path = "/length/whole"})));
  const auto waiting = start(client.send({.path = "/forgotten/whole"}));
  letPass(1s);  // until the server has been asked
  cutLine(http2);
  // No answer can come through the cut line, so success means that the request was made again on
  // another connection.
  EXPECT_TRUE(await(waiting));
}

}  // namespace
}  // namespace app
