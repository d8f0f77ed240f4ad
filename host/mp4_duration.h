// Writes a recording's length into its file. The recorder begins a file before it knows how long it
// will be, so players would show no length.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace zunaro::localrec {

/// Where a file states a duration, and in what units.
struct Mp4DurationField {
  std::size_t offset;
  int width;  // 4 or 8 bytes
  std::uint32_t timescale;
  bool operator==(const Mp4DurationField&) const = default;
};
using Mp4DurationPatch = std::vector<Mp4DurationField>;

struct Mp4Write {
  std::size_t offset;
  std::vector<std::uint8_t> bytes;
};

/// Finds the durations in the first bytes of a file: of the film, and of every track. Nothing if
/// its header isn't there.
std::optional<Mp4DurationPatch> prepareMp4Header(std::span<const std::uint8_t> start);
std::vector<Mp4Write> finalizeMp4Durations(const Mp4DurationPatch& patch, double seconds);

/// Does both to a file. False if it stays as it was, which plays just as well.
bool stampMp4Duration(const std::string& path, double seconds);

/// Every half second of a recording has a header of its own. Takes the last one out of the file if it was cut off, by a
/// full disk for example: many players refuse the whole file otherwise.
void dropHalfMp4Header(const std::string& path);

/// Whether there is nothing to play: a recorder that ends at once leaves a header at most. Only a
/// file that could be read whole is called empty.
bool isEmptyMp4(const std::string& path);

}  // namespace zunaro::localrec
