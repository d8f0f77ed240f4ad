// A person before a camera, drawn: the person finder knows them, and their true outline is known.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "media/tracks.h"

namespace drawn {

constexpr int kWidth = 1280, kHeight = 720;

using Colour = std::array<double, 3>;
struct Colours {
  Colour wall{.80, .78, .73}, door{.45, .33, .24}, shirt{.16, .24, .42}, hair{.20, .13, .09}, skin{.88, .67, .55};
};

struct Pose {
  bool person = true;
  double x = 0, y = 0;  // moved by so many pixels
  double tilt = 0;      // of the head, in radians
  bool hand = false;    // one forearm raised beside the head
  double light = 1;
  double noise = 0;  // of the sensor, the standard deviation of each colour
  unsigned seed = 1;
  Colours colours = {};
};

struct Picture {
  std::vector<uint8_t> pixels;   // B, G, R, A
  std::vector<uint8_t> outline;  // 255 where the person is
};

Picture draw(const Pose& pose = {});
/// As a camera gives it.
media::FramePtr frame(const Picture& picture);

/// How much of two masks' area (from 128 on) they have in common: 1 when they are the same.
double overlap(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b);

/// For looking at it.
void savePng(const std::string& path, const std::vector<uint8_t>& pixels, int width, int height);

}  // namespace drawn
