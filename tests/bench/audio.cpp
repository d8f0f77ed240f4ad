// How long sound takes from one participant's microphone to another's loudspeaker, and how much of
// an echo is left. usage: bench-audio [SECONDS]
#include <glib.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <random>
#include <vector>

#include "media/capture/microphone.h"
#include "media/desktop.h"
#include "media/memory.h"
#include "media/playout/speakers.h"
#include "media/room.h"
#include "support/practice_server.h"

using namespace std::chrono_literals;
using media::Device;

namespace {

// Plays known sounds through named sound devices and compares what arrives at several points. For
// the delay, ticks pass from one participant's microphone through a room on the practice server to
// the other's loudspeaker, and an Ear at each of four stations notes when they begin. For the
// echo, a speech-like sound is played while the loudspeaker is looped back into the microphone,
// and the loudness of the raw device is set against that of the processed track. In both, a Wire
// gives the untreated side.
const auto kIgnore = [](const media::DeviceError&) {};

void pause(std::chrono::milliseconds time) { letPass(time); }

Device find(Device::Kind kind, const std::string& id) {
  // Made at the first call and kept for later ones, so main starts the Desktop before anything is
  // looked up here.
  static const media::Devices devices([] {});
  for (auto& device : devices.list(kind))
    if (device.id == id) return device;
  throw std::runtime_error("no " + id);
}

/// Listens in somewhere between the microphone and the loudspeaker.
class Ear {
 public:
  explicit Ear(media::AudioTrack& track) : tap_(track.tap([this](const media::Piece& piece) { hear(piece); })) {}

  /// When a sound began after a silence, in ms.
  std::deque<double> takeBeginnings() {
    const std::lock_guard lock(mutex_);
    return std::exchange(beginnings_, {});
  }
  double takeDecibels() {
    const std::lock_guard lock(mutex_);
    // The ones keep the logarithm and the division defined: with no samples the result is 0 dB,
    // and a mean square of 1,000,000 gives 60 dB.
    const double power = (power_ + 1) / (samples_ + 1);
    // Starting anew makes each result cover only the time since the previous call.
    power_ = samples_ = 0;
    return 10 * std::log10(power);
  }

 private:
  void hear(const media::Piece& piece) {
    const double end = g_get_monotonic_time() / 1000.;
    const std::lock_guard lock(mutex_);
    for (size_t i = 0; i < piece.size(); ++i) {
      power_ += double(piece[i]) * piece[i];
      ++samples_;
      if (std::abs(piece[i]) < 1500) continue;
      // The piece is taken to end now, at 48 samples per ms: of 480 samples, number 0 is dated 10
      // ms back and number 240 5 ms.
      const double at = end - (piece.size() - i) / 48.;
      // Loud samples within 200 ms of each other belong to one sound, so the zero crossings inside
      // a tick don't count as new beginnings.
      if (at - loud_ > 200) beginnings_.push_back(at);
      loud_ = at;
    }
  }

  std::mutex mutex_;
  std::deque<double> beginnings_;
  double loud_ = 0, power_ = 0, samples_ = 0;
  // Being last, it is also set up last, when the mutex and the sums that hear() uses are ready.
  media::Tap tap_;  // goes first
};

/// What a sound server's device gives, as it is.
class Wire {
 public:
  explicit Wire(const std::string& device) {
    // Without this the microphone would clean the signal, and there would be nothing untreated to
    // compare with.
    processing_->enable(false);
    await(microphone_.use({.kind = Device::Kind::microphone,
                           .elements = "pulsesrc buffer-time=30000 latency-time=10000 device=" + device}));
    await(microphone_.turnOn());
  }

 private:
  // The order of these members matters: the microphone is built from the processing, and `ear`
  // below from the microphone's track. All three exist before the constructor's body turns the
  // microphone on.
  std::shared_ptr<media::Processing> processing_ = std::make_shared<media::Processing>();
  media::Microphone microphone_{processing_, kIgnore, "wire"};

 public:
  Ear ear{*microphone_.track()};
};

// Gets a token from the practice server over HTTP, then connects a new room with it; the room is
// returned once the connection has been awaited. The name serves as the guest's id, too, so two
// participants need different names.
std::shared_ptr<media::Room> join(PracticeServer& server, const std::string& name, media::Room::Events events = {},
                                  std::shared_ptr<media::Speakers> speakers = nullptr) {
  app::HttpClient http({.baseUrl = server.api(), .log = false});
  const auto reply = await(http.send({.method = "POST",
                                      .path = "/meetings/weekly-planning/livekit/token",
                                      .body = app::ValueMap{{"participantName", name}, {"guestParticipantId", name}}}));
  const auto json = reply.value().json();
  const auto room = media::Room::create(std::move(events), std::move(speakers));
  await(
      room->connect(*json.at("token")->get<std::string>("wsUrl"), *json.at("token")->get<std::string>("accessToken")));
  return room;
}

// Works on a copy, because nth_element reorders it. Of an even number it takes the upper middle
// one, 3 of {1, 2, 3, 4}; of none it gives NAN, which is printed as such.
double median(std::vector<double> values) {
  std::ranges::nth_element(values, values.begin() + values.size() / 2);
  return values.empty() ? NAN : values[values.size() / 2];
}

void measureDelay(int seconds) {
  PracticeServer server;
  server.act("meeting/start", {{"meeting", "weekly-planning"}});
  media::Microphone microphone(std::make_shared<media::Processing>(), kIgnore);
  await(microphone.use(find(Device::Kind::microphone, "mic_a")));
  await(microphone.turnOn());
  const auto speakers = std::make_shared<media::Speakers>(std::make_shared<media::Processing>(), kIgnore);
  await(speakers->use(find(Device::Kind::speaker, "speaker_a")));

  std::shared_ptr<media::Room> ben;
  // Asks for all that Anna publishes. It runs at every change, since she joins and publishes only
  // after Ben is there.
  const auto listen = [&] {
    for (const auto& who : ben->participants())
      if (who->name == "anna-anna")
        for (const auto& sent : who->publications) ben->want(sent.sid, true);
  };
  ben = join(server, "ben-ben-ben",
             {.changed =
                  [&] {
                    // Changes can be told while join() is still running, when `ben` is not yet
                    // assigned.
                    if (ben) listen();
                  }},
             speakers);
  const auto anna = join(server, "anna-anna");
  await(anna->publish(media::Source::microphone, microphone.track()));

  // 30 periods of 600 Hz make a tick of 50 ms, one every 2 s. The silence between them is far
  // longer than the 200 ms after which an Ear notes a new beginning.
  const Program ticks(
      "exec gst-launch-1.0 -q audiotestsrc wave=ticks tick-interval=2000000000 "
      "sine-periods-per-tick=30 freq=600 volume=0.5 ! audio/x-raw,rate=48000 ! "
      "pulsesink device=wire_a");
  pause(5s);  // the sound server's devices begin with long delays
  const auto arrived = [&]() -> std::shared_ptr<media::AudioTrack> {
    for (const auto& who : ben->participants())
      if (const auto* sent = who->find(media::Source::microphone); sent && sent->audio) return sent->audio;
    throw std::runtime_error("nothing arrived");
  }();
  // Both ends are heard through the same kind of Wire, so the delay of listening itself largely
  // cancels out in the total.
  Wire played("wire_a.monitor"), heard("speaker_a.monitor");
  Ear captured(*microphone.track()), received(*arrived);
  // In the order in which a tick passes them; the differences printed below depend on it.
  Ear* const stations[] = {&played.ear, &captured, &received, &heard.ear};
  for (int at = 0; at < seconds; at += 10) {
    // Drops what was noted before, so that every round starts empty at all stations. A round of 10
    // s holds about five ticks, and 25 seconds asked for become three rounds.
    for (Ear* ear : stations) ear->takeBeginnings();
    pause(10s);
    const auto begun = stations[0]->takeBeginnings();
    double delays[4] = {};
    for (int i = 1; i < 4; ++i) {
      const auto arrivals = stations[i]->takeBeginnings();
      std::vector<double> each;
      for (const double start : begun) {
        const auto arrival = std::ranges::lower_bound(arrivals, start);
        // The limit is just below the 2 s between ticks: if a tick is lost on its way, the next
        // one is not taken for it.
        if (arrival != arrivals.end() && *arrival - start < 1900) each.push_back(*arrival - start);
      }
      delays[i] = median(each);
    }
    // Each delay counts from the first station, so a stage is the difference of two medians: 30,
    // 70 and 110 ms give capture 30, network 40 and playing 40.
    std::printf("%d s: microphone to loudspeaker %.0f ms (capture %.0f, network %.0f, playing %.0f)\n", at + 10,
                delays[3], delays[1], delays[2] - delays[1], delays[3] - delays[2]);
  }
}

/// Something like a voice: a pitch, two resonances, syllables and pauses.
std::vector<int16_t> speech(int seconds) {
  // The fixed seed gives the same sound in every run, which keeps results comparable.
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.3);
  std::vector<int16_t> sound(seconds * media::kSampleRate);
  double state[2][2] = {};
  for (size_t i = 0; i < sound.size(); ++i) {
    const double time = double(i) / media::kSampleRate;
    const double pitch = 120 + 30 * std::sin(time * 2.1);
    // The source is a pulse during the first 5 % of each pitch period, with noise on top.
    const double breath = (std::fmod(time * pitch, 1) < 0.05 ? 8 : 0) + noise(random);
    // The squared sine swells four times a second; the comparison counts as 0 or 1 and silences
    // the last half second of every three.
    const double syllable = std::pow(std::sin(time * 2 * M_PI * 2), 2) * (std::fmod(time, 3) < 2.5);
    double sum = 0;
    for (int k = 0; k < 2; ++k) {
      const double turn = 2 * M_PI * (k ? 1500 : 550) / media::kSampleRate, r = 0.985;
      // A resonator with two poles, fed back from its last two outputs. With r below 1 it dies
      // away; at 1 or more it would ring on or grow.
      const double next = breath + 2 * r * std::cos(turn) * state[k][0] - r * r * state[k][1];
      state[k][1] = std::exchange(state[k][0], next);
      sum += next;
    }
    // Clamped before the cast, as a value beyond the range of int16_t could not be converted.
    sound[i] = int16_t(std::clamp(sum * syllable * 120, -20000., 20000.));
  }
  return sound;
}

void measureEcho() {
  // From the loudspeaker into the microphone. Without adjust_time=0 its pitch would keep changing.
  if (std::system("pactl load-module module-loopback source=speaker_a.monitor sink=wire_a latency_msec=40 "
                  "adjust_time=0 >/dev/null"))
    throw std::runtime_error("no echo");
  // Shared by microphone and loudspeaker, where measureDelay() gives each its own: what is played
  // and what comes back go through the same object.
  const auto processing = std::make_shared<media::Processing>();
  media::Microphone microphone(processing, kIgnore);
  media::Speakers speakers(processing, kIgnore);
  const auto voice = media::AudioTrack::create("voice");
  const auto playing = speakers.play(*voice);
  await(microphone.use(find(Device::Kind::microphone, "mic_a")));
  await(microphone.turnOn());
  await(speakers.use(find(Device::Kind::speaker, "speaker_a")));
  // The same device as the microphone's, but unprocessed: this is the echo before anything is
  // taken away.
  Wire wire("mic_a");
  pause(3s);

  std::mutex mutex;
  double power = 0, samples = 0;
  const auto sent = microphone.track()->tap([&](const media::Piece& piece) {
    const std::lock_guard lock(mutex);
    for (const double sample : piece) power += sample * sample, ++samples;
  });
  const auto sound = speech(15);
  const double start = g_get_monotonic_time() / 1000.;
  std::vector<double> weaker;
  for (size_t at = 0; at + 480 <= sound.size(); at += 480) {
    media::Piece piece;
    std::copy_n(sound.begin() + at, 480, piece.begin());
    voice->push(piece);
    // Waits for a time counted from the start, not for 10 ms each, so that small delays don't add
    // up: the piece at 480 is followed by the next 20 ms after the start.
    waitFor([&] { return g_get_monotonic_time() / 1000. > start + at / 48. + 10; }, 100ms);
    // True for the last piece of each second, at 47,520 for the first with 48,000 samples a
    // second.
    if (at % media::kSampleRate != media::kSampleRate - 480) continue;
    const std::lock_guard lock(mutex);
    const double left = 10 * std::log10((power + 1) / (samples + 1));
    power = samples = 0;
    const double before = wire.ear.takeDecibels();
    // The first two seconds are left out, so the median covers seconds 3 to 15. A difference in dB
    // is a ratio of powers: 20 dB less is a hundredth.
    if (at > 2 * media::kSampleRate) weaker.push_back(before - left);
    std::printf("%zu s: echo %.0f dB, left %.0f dB\n", at / media::kSampleRate + 1, before, left);
  }
  std::printf("after 2 s the echo is %.0f dB weaker (median)\n", median(weaker));
}

}  // namespace

int main(int argc, char** argv) {
  // Each line appears at once, even when the output goes to a file or a pipe.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  media::keepMemoryTogether();  // as the client does
  Desktop::start();
  measureDelay(argc > 1 ? std::atoi(argv[1]) : 20);
  measureEcho();
}
