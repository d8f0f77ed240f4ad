// Films and sounds through real loudspeakers. Each second begins with a flash and a beep.
#include "media/playout/player.h"

#include <gtest/gtest.h>
#include <libsoup/soup.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <ranges>

#include "desktop.h"
#include "media/capture/microphone.h"
#include "support/await.h"
#include "support/temp_folder.h"

using namespace std::chrono_literals;
using media::Player;
using Kind = media::Device::Kind;
using Phase = media::PlayerState::Phase;

namespace {

// Plays short films and sounds, made by ffmpeg once for the whole suite, and checks what can be
// seen, heard and read from a player's state. The fixture sends the sound to the loudspeaker
// wire_a, and one test hears it again through the microphone mic_a. Tests give orders to a player
// and then poll its state with waitFor. Pictures and sound come through taps instead, which write
// into atomics or into a recorder with a lock. Later tests get the films from a small HTTP server
// in this process, which can also redirect or break off.
const auto kIgnore = [](const media::DeviceError&) {};

void pause(std::chrono::milliseconds time) { letPass(time); }

/// When something began, in ms.
class Beginnings {
 public:
  // Only the change from absent to present counts, so a beep that spans several pieces is noted
  // once: false, true, true, false, true gives two times. The clock counts microseconds, hence the
  // division.
  void note(bool there) {
    const std::lock_guard lock(mutex_);
    if (there && !was_) times_.push_back(g_get_monotonic_time() / 1000.);
    was_ = there;
  }
  // Empties the list but leaves was_ as it is, so something that is still going on is not counted
  // as a new beginning afterwards.
  std::vector<double> take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(times_, {});
  }

 private:
  std::mutex mutex_;
  std::vector<double> times_;
  bool was_ = false;
};

class PlayerTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    Desktop::start();
    folder = new TempFolder;
    // Four seconds in which picture and sound use the same condition, so flash and beep both last
    // from 0 to 100 ms of each second. The backslashes keep ffmpeg from taking the commas inside
    // the expressions for the end of a filter.
    const std::string make =
        "ffmpeg -v error -f lavfi -i "
        "'color=black:s=320x240:r=50:d=4,drawbox=color=white:t=fill:enable=lt(mod(t\\,1)\\,0.1)' "
        "-f lavfi -i 'aevalsrc=0.5*sin(2*PI*1000*t)*lt(mod(t\\,1)\\,0.1):s=44100:d=4' ";
    const std::string to = " -y " + *folder / "film";
    // One run writes all five files, and the extension chooses the container. With faststart the
    // index of the mp4 stands at its front; -vn leaves the picture out of the last three.
    ASSERT_EQ(std::system((make + "-c:v libx264 -pix_fmt yuv420p -c:a aac -movflags +faststart" + to + ".mp4" +  //
                           " -c:v libvpx -threads 1 -c:a libopus" + to + ".webm -vn" + to + ".mp3 -vn" + to +
                           ".ogg -vn" + to + ".wav")
                              .c_str()),
              0);
  }
  static void TearDownTestSuite() { delete folder; }

  void SetUp() override { await(speakers.use(find(Kind::speaker, "wire_a"))); }

  // Throws instead of returning an empty device, so a desktop without it fails with the name that
  // was missing.
  media::Device find(Kind kind, const std::string& id) {
    for (auto& device : devices.list(kind))
      if (device.id == id) return device;
    throw std::runtime_error("no " + id);
  }
  static std::string film(const std::string& kind = "mp4") { return *folder / ("film." + kind); }
  // Returns as soon as the phase is no longer opening, which may also mean failed: whoever calls
  // this has to look at the phase. After a timeout the test goes on with a player that is still
  // opening.
  std::shared_ptr<Player> open(const std::string& source) {
    auto player = std::make_shared<Player>(speakers, source);
    EXPECT_TRUE(waitFor([&] { return player->state().phase != Phase::opening; })) << source;
    return player;
  }

  static inline TempFolder* folder;
  media::Devices devices{[] {}};
  media::Speakers speakers{std::make_shared<media::Processing>(), kIgnore};
};

TEST_F(PlayerTest, PicturesAreSeenWhenTheirSoundIsHeard) {
  const auto plain = std::make_shared<media::Processing>();
  plain->enable(false);
  media::Microphone microphone(plain, kIgnore);
  await(microphone.use(find(Kind::microphone, "mic_a")));
  await(microphone.turnOn());
  Beginnings beeps, flashes;
  // A tone of 1000 Hz has a peak in each millisecond, so a piece that lasts longer than that can't
  // fall between two peaks and split one beep into several.
  const auto hearing = microphone.track()->tap(
      [&](const media::Piece& piece) { beeps.note(std::ranges::any_of(piece, [](int s) { return s > 3000; })); });
  const auto player = open(film("mp4"));
  // The first value of plane 0 is the brightness of the top left corner. Black and white lie far
  // to either side of 120.
  const auto seeing =
      player->picture()->tap([&](const media::FramePtr& frame) { flashes.note(frame->plane[0][0] > 120); });
  player->play();
  ASSERT_TRUE(waitFor([&] { return player->state().phase == Phase::ended; }));
  const auto heard = beeps.take(), seen = flashes.take();
  // A busy computer may hold up or swallow one of them, but not most.
  ASSERT_GE(heard.size(), 3u);
  ASSERT_GE(seen.size(), 3u);
  constexpr double kMicrophone = 15;  // takes so long itself
  std::vector<double> late;
  for (const double flash : seen | std::views::drop(1)) {  // the first picture stood before
    const auto distance = [&](double beep) { return std::abs(flash - beep); };
    // Positive means that the picture came after its sound. The microphone notes a beep 15 ms
    // late, so a flash at 2000 with its nearest beep noted at 2020 gives 2000 - 2020 + 15 = -5:
    // the picture was 5 ms early.
    late.push_back(flash - std::ranges::min(heard, {}, distance) + kMicrophone);
  }
  std::ranges::sort(late);
  // The median, so that one picture that was held up doesn't decide. At least three flashes less
  // the first leave two values or more, so the index is valid: 0 for two, 1 for three.
  EXPECT_NEAR(late[(late.size() - 1) / 2], 0, 40) << testing::PrintToString(late);
}

TEST_F(PlayerTest, GoesWhereItIsSentAndStandsStillThere) {
  for (const std::string kind : {"mp4", "webm", "mp3", "ogg", "wav"}) {
    SCOPED_TRACE(kind);
    const auto player = open(film(kind));
    // A reference, not a copy: the conditions below see each change through it.
    const auto& now = player->state();
    EXPECT_EQ(now.phase, Phase::open) << now.error;
    EXPECT_NEAR(now.length.count(), 4000, 100);
    EXPECT_FALSE(now.playing);

    // Stays at -1 until a picture comes, which is how sound files are told from films further
    // down.
    std::atomic<int> brightness = -1;
    const auto seeing = player->picture()->tap([&](const media::FramePtr& frame) { brightness = frame->plane[0][0]; });
    // 251 seeks without a pause between them. The last one has to win, and playing has to work
    // right after it.
    for (int to = 0; to <= 2500; to += 10) player->seek(std::chrono::milliseconds(to));  // a slider is dragged
    player->play();
    EXPECT_TRUE(waitFor([&] { return now.position > 2700ms; }));
    player->pause();
    // Pausing may take a moment to have effect, so this compares two positions 300 ms apart and is
    // repeated until they are equal.
    const auto standsStill = [&] {
      const auto before = now.position;
      pause(300ms);
      return now.position == before;
    };
    EXPECT_TRUE(waitFor(standsStill));
    // Well before the end at 4000 ms, so it was the pause that stopped it and not the end of the
    // film.
    EXPECT_LT(now.position, 3500ms);
    const bool isFilm = kind == "mp4" || kind == "webm";
    if (isFilm) {
      // Lies within the flash from 1000 to 1100 ms. The player is paused, and has to show the
      // picture there all the same.
      player->seek(1050ms);
      EXPECT_TRUE(waitFor([&] { return brightness > 120; }));
    }
    EXPECT_EQ(brightness >= 0, isFilm);

    player->seek(3800ms);
    player->play();
    EXPECT_TRUE(waitFor([&] { return now.phase == Phase::ended; }));
    EXPECT_EQ(now.position, now.length);
    EXPECT_FALSE(now.playing);
    player->play();
    EXPECT_TRUE(waitFor([&] { return now.phase == Phase::open && now.position > 100ms; }));
    // Playing after the end starts from the front; a position near 4000 ms would mean that it had
    // stayed there.
    EXPECT_LT(now.position, 1500ms);
  }
}

TEST_F(PlayerTest, SaysWhatCannotBePlayed) {
  std::ofstream(film("broken")) << std::string(50'000, 'x');
  std::filesystem::copy_file(film("mp4"), film("short.mp4"));
  // With the index at the front, 500 bytes hold only the beginning of it.
  std::filesystem::resize_file(film("short.mp4"), 500);
  // The address without a host has a path that climbs to the root and down to a film that exists.
  // It has to fail like the others, and not be read from the disk.
  for (const auto& source : {film("nothing"), film("broken"), film("short.mp4"), std::string(),
                             "http:/../../../../../../../.." + film("mp4"), std::string("http://127.0.0.1:1/film.mp4"),
                             std::string("rtsp://127.0.0.1/film")}) {
    const auto player = open(source);
    EXPECT_EQ(player->state().phase, Phase::failed) << source;
    EXPECT_NE(player->state().error, "");
    // Orders to a player that failed must do no harm, nor make it look as if it were playing.
    player->play();
    player->seek(1s);
    player->pause();
    EXPECT_FALSE(player->state().playing);
  }
}

TEST_F(PlayerTest, TwoPlaySideBySideAndOneAgainAndAgain) {
  const auto one = open(film("wav")), other = open(film("mp3"));
  one->repeat(true);
  for (const auto& player : {one, other}) {
    player->seek(3500ms);
    player->play();
  }
  EXPECT_TRUE(waitFor([&] { return other->state().phase == Phase::ended; }));
  // Asked only after the other one has ended, when this one has played for about as long. Starting
  // at 3500 ms, it can be below one second only by having begun again.
  EXPECT_TRUE(waitFor([&] { return one->state().position < 1s; }));
  EXPECT_TRUE(one->state().playing);
}

TEST_F(PlayerTest, CanBeLetGoAtAnyTime) {
  // Thirty players, destroyed 0 to 145 ms after they were told to play. They are made without
  // open(), so the early ones go while they are still opening.
  for (int ms = 0; ms < 150; ms += 5) {
    Player player(speakers, film());
    player.play();
    pause(std::chrono::milliseconds(ms));
  }
}

/// Hands out a film, and remembers what it was asked with.
class FilmServer {
 public:
  explicit FilmServer(const std::string& file) {
    g_file_get_contents(file.c_str(), &film_, &size_, nullptr);
    // Without a path the handler answers for all of them. Port 0 below lets the system choose a
    // free one, which at() looks up.
    soup_server_add_handler(server_, nullptr, answer, this, nullptr);
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  }
  ~FilmServer() {
    g_object_unref(server_);
    g_free(film_);
  }
  // The host can be given as localhost, which leads to the same server but is another host to a
  // client.
  std::string at(const std::string& path, const std::string& host = "127.0.0.1") const {
    GSList* uris = soup_server_get_uris(server_);
    const int port = g_uri_get_port(static_cast<GUri*>(uris->data));
    g_slist_free_full(uris, reinterpret_cast<GDestroyNotify>(g_uri_unref));
    return "http://" + host + ":" + std::to_string(port) + path;
  }
  std::string token;  // of who asked for the whole film last

 private:
  static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer data) {
    auto& self = *static_cast<FilmServer*>(data);
    const char* token = soup_message_headers_get_one(soup_server_message_get_request_headers(message), "Authorization");
    // Noted for /film only, so after a redirect it tells what reached the second host and not what
    // was sent to /away.
    if (g_str_equal(path, "/film")) self.token = token ? token : "";
    soup_server_message_set_status(message, 200, nullptr);
    if (g_str_equal(path, "/away"))
      return soup_server_message_set_redirect(message, 302, self.at("/film", "localhost").c_str());
    if (g_str_equal(path, "/half")) {
      // The first request gets the whole length promised and half of the bytes; later ones get
      // 503, so trying again can't rescue the film.
      if (std::exchange(self.gone_, true)) return soup_server_message_set_status(message, 503, nullptr);
      // The connection now belongs to this function, which writes the header by hand and has to
      // close and release it.
      GIOStream* stream = soup_server_message_steal_connection(message);
      const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(self.size_) + "\r\n\r\n";
      GOutputStream* out = g_io_stream_get_output_stream(stream);
      g_output_stream_write_all(out, head.data(), head.size(), nullptr, nullptr, nullptr);
      g_output_stream_write_all(out, self.film_, self.size_ / 2, nullptr, nullptr, nullptr);
      g_io_stream_close(stream, nullptr, nullptr);
      return g_object_unref(stream);
    }
    // libsoup itself cuts a whole body with status 200 down to the range that was asked for, so
    // players can seek in it.
    soup_server_message_set_response(message, "video/mp4", SOUP_MEMORY_COPY, self.film_, self.size_);
  }

  char* film_ = nullptr;
  gsize size_ = 0;
  bool gone_ = false;
  SoupServer* const server_ = soup_server_new(nullptr, nullptr);
};

TEST_F(PlayerTest, FilmsFromAPhoneStandUpright) {
  std::ifstream upright(film(), std::ios::binary);
  std::string bytes(std::istreambuf_iterator<char>(upright), {});
  // A track's header holds the matrix by which its pictures are shown. This one turns them by 90 degrees.
  const std::string matrix("\0\0\0\0\0\1\0\0\0\0\0\0\xff\xff\0\0\0\0\0\0", 20);
  // Replaces as many bytes as it puts in, so nothing behind them moves and the offsets in the
  // index stay right. The length is given above because a string with zeros in it would otherwise
  // end at the first.
  bytes.replace(bytes.find("tkhd") + 44, matrix.size(), matrix);
  std::ofstream(film("turned.mp4"), std::ios::binary) << bytes;
  std::atomic<int> width = 0, height = 0;
  const auto player = open(film("turned.mp4"));
  const auto seeing = player->picture()->tap([&](const media::FramePtr& frame) {
    width = frame->width;
    height = frame->height;
  });
  // The film is 320 by 240. Nothing plays or waits here: the picture that stands after opening has
  // to reach a new tap at once.
  EXPECT_EQ(width, 240);
  EXPECT_EQ(height, 320);
}

// As browsers record: nobody knew its length when it began, nor what is where.
TEST_F(PlayerTest, ARecordingWithoutAnIndexPlaysTwice) {
  // Into a pipe ffmpeg can't go back to fill in the length and the index, as it would in a file.
  ASSERT_EQ(
      std::system(("ffmpeg -v error -i " + film("webm") + " -c copy -t 3 -f webm - | cat >" + film("live")).c_str()),
      0);
  FilmServer server(film("live"));
  for (const auto& source : {film("live"), server.at("/film")}) {
    const auto player = open(source);
    const auto& now = player->state();
    for (int i = 0; i < 2; ++i) {
      player->play();
      // The upper limit matters in the second round: the position has to leave the end at about 3
      // s before this can hold.
      EXPECT_TRUE(waitFor([&] { return now.position > 300ms && now.position < 2900ms; }));
      EXPECT_TRUE(waitFor([&] { return now.phase == Phase::ended; })) << now.position.count();
    }
  }
}

// In HD half a minute is more than a player keeps in memory; here it is a few seconds. The film's corner is white in
// its first second only.
TEST_F(PlayerTest, GoesBackInAnHdFilmFromAnAddress) {
  const std::string make =
      "ffmpeg -v error -f lavfi -i "
      "'color=gray:s=480x400:d=10,noise=alls=100:allf=t,drawbox=w=64:h=64:color=black:t=fill,"
      "drawbox=w=64:h=64:color=white:t=fill:enable=lt(t\\,1)' -c:v libx264 -preset ultrafast -qp 24 -g 25 "
      "-pix_fmt yuv420p ";
  ASSERT_EQ(std::system((make + film("hd.mp4")).c_str()), 0);
  // A smaller film might fit into memory, and then going back would prove nothing.
  ASSERT_GT(std::filesystem::file_size(film("hd.mp4")), 40'000'000u);
  FilmServer server(film("hd.mp4"));
  const auto player = open(server.at("/film"));
  const auto& now = player->state();
  std::atomic<int> corner = -1, brightest = -1;
  const auto seeing = player->picture()->tap([&](const media::FramePtr& frame) {
    corner = frame->plane[0][0];
    brightest = std::max<int>(brightest, corner);
  });
  // Neither waiting for data nor seeking may make the player fail or end in between.
  const auto changes = player->listen([&](const media::PlayerState& now) { EXPECT_EQ(now.phase, Phase::open); });
  player->play();
  ASSERT_TRUE(waitFor([&] { return now.position > 8s; }));
  EXPECT_LT(corner, 50);

  brightest = -1;  // on its way, nobody sees how it begins
  player->seek(2s);
  ASSERT_TRUE(waitFor([&] { return !now.waiting && now.position > 2300ms; }));
  EXPECT_LT(now.position, 5s);
  // Without this, the next check would also pass if no picture had come at all.
  EXPECT_GE(brightest, 0);
  EXPECT_LT(brightest, 50);

  player->pause();
  player->seek(500ms);
  EXPECT_TRUE(waitFor([&] { return corner > 200; })) << now.error;
  EXPECT_TRUE(waitFor([&] { return !now.waiting; }));
  EXPECT_FALSE(now.playing);
}

TEST_F(PlayerTest, PlaysFromAnAddressUntilThatIsGone) {
  FilmServer server(film());
  std::shared_ptr<Player> player;
  // The film lasts 4 s, so 9 s has to lead to its end and not to an error or to waiting for ever.
  for (const auto to : {3s, 9s}) {  // also behind its end
    player = open(server.at("/film"));
    player->seek(to);
    player->play();
    EXPECT_TRUE(waitFor([&] { return player->state().phase == Phase::ended; })) << to.count();
  }

  player = open(server.at("/half"));
  player->play();
  EXPECT_TRUE(waitFor([&] { return player->state().phase == Phase::failed; }));

  // Credentials are for this server only, and not for another one that it leads to.
  for (const auto& [path, token] : {std::pair("/film", "Bearer x"), std::pair("/away", "")}) {
    // /away redirects to /film on localhost, so the token seen there has to be empty, while a
    // direct request brings it along.
    player = std::make_shared<Player>(speakers, server.at(path), Player::Headers{{"Authorization", "Bearer x"}});
    EXPECT_TRUE(waitFor([&] { return player->state().phase == Phase::open; })) << player->state().error;
    EXPECT_EQ(server.token, token);
  }
}

}  // namespace
