/*
 * Drives the background effects service through its message channel, with made-up video devices in
 * place of the kernel's. A test applies an effect to the camera track, pushes a picture into that
 * track, and then looks at what the processed track hands on or at what was written to a device.
 * Pictures and writes are kept under a mutex and waited for, since they need not be there when
 * push() returns.
 */
#include "host/background_effects.h"

#include <gtest/gtest.h>
#include <linux/videodev2.h>

#include <cmath>
#include <cstring>

#include "media/gate.h"
#include "native/drawn_person.h"
#include "support/await.h"

using namespace std::chrono_literals;

namespace {

/// Stands in for the kernel's video devices. A descriptor is the number of its device.
struct Kernel {
  std::map<int, std::string> cards;  // one that is "busy" takes no format
  std::set<int> open;
  v4l2_format format{};
  std::mutex mutex;
  std::vector<std::pair<int, std::vector<uint8_t>>> written;

  size_t writes() {
    const std::lock_guard lock(mutex);
    return written.size();
  }
  zunaro::DeviceCalls calls() {
    return {.open =
                [this](const char* path, int) {
                  const int number = std::atoi(path + strlen("/dev/video"));
                  return cards.contains(number) ? *open.insert(number).first : -1;
                },
            .ioctl =
                [this](int fd, unsigned long request, void* data) {
                  if (request == VIDIOC_QUERYCAP) {
                    // Copies the name without a closing zero, so it ends properly only in a struct
                    // that the caller has zeroed, and it has to fit into the 32 bytes of card.
                    std::ranges::copy(cards[fd], static_cast<v4l2_capability*>(data)->card);
                    return 0;
                  }
                  if (request != VIDIOC_S_FMT || cards[fd].contains("busy")) return -1;
                  format = *static_cast<v4l2_format*>(data);
                  return 0;
                },
            .write =
                [this](int fd, const void* data, size_t size) {
                  const std::lock_guard lock(mutex);
                  const auto* bytes = static_cast<const uint8_t*>(data);
                  written.emplace_back(fd, std::vector(bytes, bytes + size));
                  return ssize_t(size);
                },
            .close = [this](int fd) { return int(open.erase(fd)) - 1; }};
  }
};

struct BackgroundEffects : testing::Test {
  // Members are destroyed from the last to the first, so the service goes before the messenger and
  // before this kernel, whose calls hold a pointer to it.
  Kernel kernel;
  app::Messenger messenger;
  std::optional<zunaro::BackgroundEffects> service{std::in_place, messenger, "app/assets/models", kernel.calls()};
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
    // Declared after the mutex and the picture, the tap is destroyed before them, and its callback
    // refers to both.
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
  // The edge lies between these two columns, 16 pixels apart. A sharp edge shows its whole step
  // there, a blurred one only a small part of it.
  const uint8_t* row = frame.plane[0] + 200 * frame.stride[0];
  return std::abs(row[966] - row[950]);
}

}  // namespace

TEST_F(BackgroundEffects, ChangeFromPictureToPicture) {
  // There is no effect to end yet, so the reply names no track. Further down, the same request
  // finds a processed track, keeps it and lets the camera's pictures through.
  EXPECT_EQ(applied({{"type", "none"}}), "null");
  ASSERT_EQ(applied({{"type", "blur"}, {"blurRadius", 12}}), "processed");
  const auto blurred = next("processed");
  ASSERT_TRUE(blurred);
  EXPECT_GT(step(*frame), 80);
  EXPECT_LT(step(*blurred), 30);

  ASSERT_EQ(applied({{"type", "presetImage"}, {"assetPath", "images/Aurora.PNG"}}), "processed");
  EXPECT_LT(next("processed")->plane[0][0], 60);  // dark blue in that corner
  // An image that can't be loaded is refused and changes nothing: the corner stays as dark as the
  // preset made it.
  EXPECT_EQ(applied({{"type", "customImage"}, {"filePath", "/nowhere.jpg"}}), "invalid_image");
  EXPECT_LT(next("processed")->plane[0][0], 60);
  ASSERT_EQ(applied({{"type", "none"}}), "processed");
  EXPECT_EQ(next("processed"), frame);  // the very same
  gate->close();
  EXPECT_FALSE(next("processed"));
}

TEST_F(BackgroundEffects, LastForAsLongAsSomebodyWantsThem) {
  // Two ids that want the same effect of one camera share a track, which bears the first id. It
  // outlives clear("preview") because "published" still holds it, and goes with the last of them.
  // Clearing an id again is no error.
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

TEST_F(BackgroundEffects, GoToAVirtualCameraWithoutATrackOfTheirOwn) {
  // An empty id asks for a virtual camera instead of a track. Neither card will do, and whatever
  // was opened to find that out has to be closed again.
  kernel.cards = {{0, "Integrated Camera"}, {2, "Dummy video device, busy"}};
  const auto refused = apply({{"type", "blur"}}, "");
  ASSERT_FALSE(refused);
  EXPECT_EQ(refused.error().code, "no_virtual_camera");
  EXPECT_TRUE(kernel.open.empty());

  // Somebody does as they are told.
  const std::string& hint = refused.error().message;
  // The message has the name of a suitable card in quotes. In a message such as x "ab" they are at
  // 2 and 5, so 5 - 2 - 1 = 2 characters are taken from 3 on.
  kernel.cards[20] = hint.substr(hint.find('"') + 1, hint.rfind('"') - hint.find('"') - 1);
  const app::Value answer = app::ValueMap{{"kind", "v4l2"}, {"device", "/dev/video20"}};
  EXPECT_EQ(apply({{"type", "blur"}}, "").value(), answer);
  // Ending the effect keeps the virtual camera and its device. Pictures now pass without blur,
  // which the exact samples at the stripe's edge below depend on.
  EXPECT_EQ(apply({{"type", "none"}}, "").value(), answer);
  EXPECT_EQ(kernel.open, std::set{20});
  const auto& format = kernel.format.fmt.pix;
  // Brightness takes 640 * 480 = 307200 bytes and each of the two colour planes 320 * 240 = 76800,
  // together 460800. Hence the first colour plane starts at byte 307200 and the second at 384000.
  EXPECT_EQ((std::vector{kernel.format.type, format.width, format.height, format.pixelformat, format.field,
                         format.bytesperline, format.sizeimage, format.colorspace}),
            (std::vector<uint32_t>{2, 640, 480, v4l2_fourcc('Y', 'U', '1', '2'), 1, 640, 460800, 1}));

  // A bright stripe at the edge, which only stretching keeps.
  const auto wide = std::make_shared<media::FrameBuffer>(1280, 720, 0);
  // At half the width, columns 0 to 99 become 0 to 49, so byte 49 is 200 and byte 50 is 50.
  // Cutting the picture to 4:3 would take 160 columns from either side, and the stripe with them.
  for (int i = 0; i < 1280 * 720; ++i) wide->data(0)[i] = i % 1280 < 100 ? 200 : 50;
  std::fill_n(wide->data(1), 640 * 360, 60);
  std::fill_n(wide->data(2), 640 * 360, 70);
  camera->push(wide);
  ASSERT_TRUE(waitFor([&] { return kernel.writes() == 2; }));
  const auto samples = [&](int write) {
    const auto& [fd, bytes] = kernel.written[write];
    return std::vector<int>{fd, int(bytes.size()), bytes[49], bytes[50], bytes[307200], bytes[384000], bytes.back()};
  };
  EXPECT_EQ(samples(0), (std::vector{20, 460800, 16, 16, 128, 128, 128})) << "black, so that it can be opened";
  EXPECT_EQ(samples(1), (std::vector{20, 460800, 200, 50, 60, 70, 70}));

  // Who wants a track of the same camera goes on alone.
  const std::string track = applied({{"type", "blur"}});
  // Ends only the virtual camera: next() pushes another picture, which reaches the track while the
  // number of writes stays at two.
  EXPECT_EQ(clear(""), "");
  EXPECT_TRUE(next(track));
  EXPECT_EQ(kernel.writes(), 2u);
  service.reset();
  EXPECT_TRUE(kernel.open.empty());
}

TEST_F(BackgroundEffects, RefuseWhatTheyCantDo) {
  const auto code = [&](const std::string& track, const std::string& method = "applyEffect") {
    const auto reply =
        call(method, {{"trackId", track}, {"effect", app::ValueMap{{"type", "blur"}}}, {"processedTrackId", "x"}});
    return reply ? "" : reply.error().code;
  };
  EXPECT_EQ(code(""), "invalid_args");
  EXPECT_EQ(code("nobody"), "track_not_found");
  // This has to succeed before the next line, as it is what makes "x" a track.
  EXPECT_EQ(code("camera"), "");
  EXPECT_EQ(code("x"), "invalid_track");  // an effect of an effect
  EXPECT_EQ(code("camera", "getStatus"), app::kNotImplemented);

  service.reset();
  service.emplace(messenger, "/nowhere");
  EXPECT_EQ(code("camera"), "no_model");
  EXPECT_FALSE(media::TrackRegistry::video("x"));
}
