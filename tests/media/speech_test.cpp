/*
 * Feeds made-up voice tracks to the speech detector and counts its change callbacks. Each case
 * lists loudness and duration, cut into 10 ms pieces, so no microphone is involved.
 */
#include "media/speech.h"

#include <algorithm>

#include "support/await.h"

using namespace std::chrono_literals;

namespace {

/// So loud (of 32768, on average), for so long.
struct Sound {
  int level;
  std::chrono::milliseconds time;
};

TEST(Speech, IsWhatPeopleSayAndNotWhatElseIsHeardOfThem) {
  const auto repeat = [](int times, std::vector<Sound> part) {
    std::vector<Sound> all;
    while (times--) all.insert(all.end(), part.begin(), part.end());
    return all;
  };
  const struct {
    const char* what;
    std::vector<Sound> sounds;
    int marks;
  } cases[] = {
      {"\"Yes.\"", {{2000, 150ms}}, 1},
      {"a sentence", repeat(12, {{1500, 120ms}, {300, 60ms}, {900, 100ms}, {10, 300ms}}), 1},
      {"two sentences", repeat(2, {{2000, 2s}, {10, 1s}}), 2},
      {"a keyboard", repeat(40, {{3000, 40ms}, {10, 80ms}}), 0},
      {"breath", repeat(5, {{300, 1s}, {10, 1s}}), 0},
  };
  for (auto [what, sounds, marks] : cases) {
    const auto track = media::AudioTrack::create("voice");
    int changes = 0;
    const media::Speech speech(*track, [&] { ++changes; });
    // Half a second of near silence ends whatever is still open, so the last mark also gets its
    // end.
    sounds.push_back({10, 500ms});
    for (const auto& [level, time] : sounds) {
      media::Piece piece;
      // Alternating signs give every sample the same magnitude, so the mean loudness is exactly
      // the level.
      for (size_t i = 0; i < piece.size(); ++i) piece[i] = i % 2 ? -level : level;
      for (auto left = time; left > 0ms; left -= 10ms) track->push(piece);
    }
    EXPECT_FALSE(speech.isHeard()) << what;
    letPass(10ms);
    // A mark is two changes, its beginning and its end: two sentences give 4.
    EXPECT_EQ(changes, 2 * marks) << what;
  }
}

}  // namespace
