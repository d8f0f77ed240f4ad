/*
 * Makes people for pictures of a meeting: participants whose cameras show a drawn figure, a slide
 * that one of them can share, and a thread that sets the figures moving. meeting() gives each
 * camera one still from the portrait cache; Moving later pushes a loop of poses into the same
 * tracks. A person's place in the list decides ids and face, so Moving has to get the people in
 * the order that meeting() gave them.
 */
#include "look/people.h"

#include <cairo.h>
#include <libyuv.h>

#include <array>
#include <cmath>

#include "native/drawn_person.h"

using media::Source;

namespace {

const drawn::Colours kLooks[] = {
    {.wall = {.80, .78, .73},
     .door = {.45, .33, .24},
     .shirt = {.16, .24, .42},
     .hair = {.20, .13, .09},
     .skin = {.88, .67, .55}},
    {.wall = {.52, .60, .66},
     .door = {.30, .36, .42},
     .shirt = {.72, .52, .24},
     .hair = {.07, .06, .06},
     .skin = {.45, .30, .21}},
    {.wall = {.74, .68, .60},
     .door = {.38, .42, .36},
     .shirt = {.30, .42, .36},
     .hair = {.46, .26, .12},
     .skin = {.93, .76, .65}},
    {.wall = {.60, .66, .60},
     .door = {.50, .40, .30},
     .shirt = {.78, .76, .74},
     .hair = {.10, .08, .08},
     .skin = {.76, .55, .40}},
    {.wall = {.70, .66, .74},
     .door = {.34, .30, .40},
     .shirt = {.44, .20, .26},
     .hair = {.62, .60, .58},
     .skin = {.87, .68, .57}},
    {.wall = {.46, .50, .56},
     .door = {.26, .28, .32},
     .shirt = {.22, .22, .24},
     .hair = {.12, .08, .05},
     .skin = {.61, .42, .30}},
    {.wall = {.84, .80, .70},
     .door = {.62, .50, .36},
     .shirt = {.36, .50, .66},
     .hair = {.74, .56, .32},
     .skin = {.95, .79, .68}},
    {.wall = {.58, .54, .50},
     .door = {.36, .26, .20},
     .shirt = {.62, .34, .28},
     .hair = {.06, .05, .05},
     .skin = {.36, .24, .17}},
    {.wall = {.66, .74, .78},
     .door = {.42, .48, .50},
     .shirt = {.20, .34, .34},
     .hair = {.24, .15, .10},
     .skin = {.82, .61, .47}},
};

// Draws look number % 9 in the pose for this phase and scales it down. Position and tilt are sines
// of phase and return to the same place after 2π, so Moving can repeat its pictures without a
// jump. Phase 0 gives x 0 and y 6. Phase must not be negative, as it is converted to unsigned for
// the noise seed.
media::FramePtr picture(size_t number, double phase, int width, int height) {
  const auto large = drawn::frame(drawn::draw({.x = 26 * std::sin(phase),
                                               .y = 6 * std::cos(2 * phase),
                                               .tilt = .06 * std::sin(phase + 1),
                                               .noise = 2,
                                               .seed = unsigned(phase * 100),
                                               .colours = kLooks[number % std::size(kLooks)]}));
  auto small = std::make_shared<media::FrameBuffer>(width, height, 0);
  libyuv::I420Scale(large->plane[0], large->stride[0], large->plane[1], large->stride[1], large->plane[2],
                    large->stride[2], large->width, large->height, small->data(0), small->stride[0], small->data(1),
                    small->stride[1], small->data(2), small->stride[2], width, height, libyuv::kFilterBox);
  return small;
}

/// Drawn once: most screens of a meeting show the same people.
media::FramePtr portrait(size_t number) {
  // Filled on demand and shared by all callers: person 9 gets the very frame of person 0. The look
  // is also the phase, so the nine differ in pose.
  static std::array<media::FramePtr, std::size(kLooks)> drawn;
  const size_t look = number % drawn.size();
  if (!drawn[look]) drawn[look] = picture(look, double(look), 1280, 720);
  return drawn[look];
}

}  // namespace

std::vector<media::ParticipantPtr> meeting(const std::vector<PersonSample>& people) {
  std::vector<media::ParticipantPtr> all;
  for (size_t i = 0; i < people.size(); ++i) {
    const PersonSample& person = people[i];
    const std::string id = std::to_string(i);
    auto participant = std::make_shared<media::Participant>();
    participant->sid = "PA_" + id;
    participant->identity = "u" + id + "-meeting";
    participant->name = person.name;
    participant->isLocal = i == 0;
    participant->isPhone = person.isPhone;
    participant->speaking = person.speaking;
    participant->quality = person.quality;
    participant->publications.push_back(
        {.sid = "MI_" + id, .source = Source::microphone, .muted = person.muted, .encrypted = person.encrypted});
    // Without a camera there is no camera publication, Moving skips the person, and waiting has no
    // effect.
    if (person.camera) {
      auto camera = media::VideoTrack::create("TR_" + id);
      camera->push(portrait(i));
      participant->publications.push_back(
          {.sid = "CA_" + id, .source = Source::camera, .isVideo = true, .waiting = person.waiting, .video = camera});
    }
    all.push_back(std::move(participant));
  }
  return all;
}

media::ParticipantPtr sharing(const media::ParticipantPtr& participant, std::shared_ptr<media::VideoTrack> screen) {
  // A copy, so the participant passed in keeps its publications as they were. A null screen is
  // accepted and gives a share without video.
  auto sharer = std::make_shared<media::Participant>(*participant);
  sharer->publications.push_back(
      {.sid = "SC_" + sharer->sid, .source = Source::screen, .isVideo = true, .video = std::move(screen)});
  return sharer;
}

std::shared_ptr<media::VideoTrack> sharedScreen() {
  constexpr int kWidth = 1920, kHeight = 1080;
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, kWidth, kHeight);
  cairo_t* cr = cairo_create(surface);
  const auto box = [&](double x, double y, double width, double height, unsigned colour) {
    // Takes a colour as 0xRRGGBB: 0x2B3A55 gives 43, 58 and 85, each divided by 255.
    cairo_set_source_rgb(cr, (colour >> 16) / 255., (colour >> 8 & 255) / 255., (colour & 255) / 255.);
    cairo_rectangle(cr, x, y, width, height);
    cairo_fill(cr);
  };
  box(0, 0, kWidth, kHeight, 0xF4F5F7);
  box(0, 0, kWidth, 64, 0x2B3A55);
  box(0, 64, 300, kHeight, 0xE6E9EE);
  for (int i = 0; i < 9; ++i) box(32, 110 + i * 52, 140 + i * 37 % 90, 14, i == 2 ? 0x2F6FDE : 0xA9B2C0);
  cairo_select_font_face(cr, "Inter", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
  cairo_set_font_size(cr, 44);
  cairo_set_source_rgb(cr, .1, .14, .2);
  cairo_move_to(cr, 372, 178);
  cairo_show_text(cr, "Release plan, second quarter");
  for (int i = 0; i < 6; ++i) box(372, 224 + i * 34, 1180 - i * 211 % 400, 12, 0xB6BDC9);
  const int bars[] = {120, 210, 180, 290, 340, 310, 420};
  for (int i = 0; i < 7; ++i) box(400 + i * 190, 960 - bars[i], 120, bars[i], i == 6 ? 0x2F6FDE : 0x9DB8E8);
  box(372, 960, 1380, 3, 0x7F8899);
  cairo_destroy(cr);
  // Cairo may hold drawing back; the flush brings it into the pixel data before libyuv reads it.
  // The surface owns that data, so it is destroyed only after the conversion.
  cairo_surface_flush(surface);
  auto frame = std::make_shared<media::FrameBuffer>(kWidth, kHeight, 0);
  libyuv::ARGBToI420(cairo_image_surface_get_data(surface), cairo_image_surface_get_stride(surface), frame->data(0),
                     frame->stride[0], frame->data(1), frame->stride[1], frame->data(2), frame->stride[2], kWidth,
                     kHeight);
  cairo_surface_destroy(surface);
  auto track = media::VideoTrack::create("TR_screen");
  track->push(frame);
  return track;
}

/// The media server sends the smallest of three sizes that fills the tile. One's own picture comes from the camera.
static int widthFor(const media::Participant& person, media::VideoTrack& video) {
  int width = 1280;
  if (person.isLocal) return width;
  // The loop halves the width while half of it still covers the tile: 500 gives 640, 200 gives
  // 320, 700 leaves 1280. The handler writes to a local variable, so it has to be gone before the
  // function returns. If no size is reported in between, the width stays 1280.
  video.onShown([&](int shown, int) {
    while (width > 320 && width / 2 >= shown) width /= 2;
  });
  video.onShown(nullptr);
  return width;
}

// Draws 20 poses for each camera before the thread starts, at a width read once here, so a later
// change of the tile does not change them. The index i keeps each face as in meeting(); for the
// first nine people, step 0 is also the pose of the still.
Moving::Moving(const std::vector<media::ParticipantPtr>& people) {
  constexpr size_t kLoop = 20;
  struct Camera {
    std::shared_ptr<media::VideoTrack> track;
    std::vector<media::FramePtr> pictures;
  };
  std::vector<Camera> cameras;
  for (size_t i = 0; i < people.size(); ++i) {
    const auto* camera = people[i]->find(Source::camera);
    if (!camera) continue;
    cameras.push_back({camera->video, {}});
    const int width = widthFor(*people[i], *camera->video);
    for (size_t step = 0; step < kLoop; ++step)
      cameras.back().pictures.push_back(picture(i, 2 * M_PI * double(step) / kLoop + double(i), width, width * 9 / 16));
  }
  // Each in its own time, as cameras are.
  thread_ = std::jthread([cameras = std::move(cameras)](std::stop_token stop) {
    const auto start = std::chrono::steady_clock::now();
    for (size_t n = 0; !stop.stop_requested(); ++n) {
      const size_t count = cameras.size();
      // Each push has its own time counted from start, so delays do not add up. With 3 cameras a
      // push is due every 11,111 µs, and each camera gets one every 33,333 µs: push 7 takes
      // picture 2 to camera 1.
      std::this_thread::sleep_until(start + std::chrono::microseconds(33'333 * n / count));
      const auto& camera = cameras[n % count];
      camera.track->push(camera.pictures[n / count % kLoop]);
    }
  });
}
