#include "host/background_effects.h"

#include <gtest/gtest.h>

#include <cmath>

#include "media/gate.h"
#include "native/drawn_person.h"
#include "support/await.h"

using namespace std::chrono_literals;

namespace {

struct BackgroundEffects : testing::Test {
  app::Messenger messenger;
  std::optional<zunaro::BackgroundEffects> service{std::in_place, messenger, "app/assets/models"};
  std::shared_ptr<media::Gate> gate = std::make_shared<media::Gate>();
  std::shared_ptr<media::VideoTrack> camera = media::VideoTrack::create("camera", gate);
  media::FramePtr frame = drawn::frame(drawn::draw());

  BackgroundEffects() { gate->open(); }
  app::MethodReply call(const std::string& method, app::ValueMap arguments) {
    return await(messenger.call("zunaro/background_effects", method, std::move(arguments)));
  }
  app::MethodReply apply(app::ValueMap effect, const std::string& id = "processed") {
    return call("applyEffect", {{"trackId", "camera"}, {"effect", std::move(effect)}, {"processedTrackId", id}});
  }
  std::string applied(app::ValueMap effect, const std::string& id = "processed") {
    const auto reply = apply(std::move(effect), id);
    const auto* track = reply ? reply->get<std::string>("trackId") : nullptr;
    return track ? *track : reply ? "null" : reply.error().code;
  }
  std::string clear(const std::string& id = "processed") {
    const auto reply = call("clearEffect", {{"trackId", "camera"}, {"processedTrackId", id}});
    return reply ? "" : reply.error().code;
  }

  /// What the track makes of the camera's next picture; null if nothing comes.
  media::FramePtr next(const std::string& id) {
    const auto track = media::TrackRegistry::video(id);
    if (!track) return nullptr;
    std::mutex mutex;
    media::FramePtr got;
    const auto tap = track->tap([&](const media::FramePtr& frame) {
      const std::lock_guard lock(mutex);
      got = frame;
    });
    camera->push(frame);
    waitFor([&] {
      const std::lock_guard lock(mutex);
      return got != nullptr;
    });
    return got;
  }
};

/// How sharp the picture on the wall is: the step in brightness at its edge.
int step(const media::Frame& frame) {
  const uint8_t* row = frame.plane[0] + 200 * frame.stride[0];
  return std::abs(row[966] - row[950]);
}

}  // namespace

TEST_F(BackgroundEffects, ChangeFromPictureToPicture) {
  EXPECT_EQ(applied({{"type", "none"}}), "null");
  ASSERT_EQ(applied({{"type", "blur"}, {"blurRadius", 12}}), "processed");
  const auto blurred = next("processed");
  ASSERT_TRUE(blurred);
  EXPECT_GT(step(*frame), 80);
  EXPECT_LT(step(*blurred), 30);

  ASSERT_EQ(applied({{"type", "presetImage"}, {"assetPath", "images/Aurora.PNG"}}), "processed");
  EXPECT_LT(next("processed")->plane[0][0], 60);  // dark blue in that corner
  EXPECT_EQ(applied({{"type", "customImage"}, {"filePath", "/nowhere.jpg"}}), "invalid_image");
  EXPECT_LT(next("processed")->plane[0][0], 60);
  ASSERT_EQ(applied({{"type", "none"}}), "processed");
  EXPECT_EQ(next("processed"), frame);  // the very same
  gate->close();
  EXPECT_FALSE(next("processed"));
}

TEST_F(BackgroundEffects, LastForAsLongAsSomebodyWantsThem) {
  EXPECT_EQ(applied({{"type", "blur"}}, "preview"), "preview");
  EXPECT_EQ(applied({{"type", "blur"}}, "published"), "preview");
  EXPECT_EQ(clear("preview"), "");
  EXPECT_TRUE(next("preview"));
  EXPECT_EQ(clear("published"), "");
  EXPECT_FALSE(media::TrackRegistry::video("preview"));
  EXPECT_EQ(clear("published"), "");

  EXPECT_EQ(applied({{"type", "blur"}}), "processed");
  service.reset();
  EXPECT_FALSE(media::TrackRegistry::video("processed"));
  EXPECT_EQ(applied({{"type", "blur"}}), app::kNotImplemented);
}

TEST_F(BackgroundEffects, RefuseWhatTheyCantDo) {
  const auto code = [&](const std::string& track, const std::string& method = "applyEffect") {
    const auto reply =
        call(method, {{"trackId", track}, {"effect", app::ValueMap{{"type", "blur"}}}, {"processedTrackId", "x"}});
    return reply ? "" : reply.error().code;
  };
  EXPECT_EQ(code(""), "invalid_args");
  EXPECT_EQ(code("nobody"), "track_not_found");
  EXPECT_EQ(code("camera"), "");
  EXPECT_EQ(code("x"), "invalid_track");  // an effect of an effect
  EXPECT_EQ(code("camera", "getStatus"), app::kNotImplemented);

  service.reset();
  service.emplace(messenger, "/nowhere");
  EXPECT_EQ(code("camera"), "no_model");
  EXPECT_FALSE(media::TrackRegistry::video("x"));
}
