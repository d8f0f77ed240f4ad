// Pictures on their way to ffmpeg, each with its time.
#pragma once

#include <chrono>
#include <cstddef>
#include <string>

namespace zunaro::localrec {

/// Uncompressed pictures don't know their time, and without one there would have to be all of them,
/// however late. So they travel as Matroska, of which ffmpeg needs very little.
///
/// The first bytes of the stream; pictures follow, in BGRA.
std::string startOfPictures(int width, int height, int fps);
/// What comes before the `size` bytes of each picture.
std::string headerOfPicture(std::chrono::milliseconds time, std::size_t size);

}  // namespace zunaro::localrec
