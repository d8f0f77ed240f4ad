#include "host/mp4_duration.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>
#include <string_view>

namespace zunaro::localrec {
namespace {

using ByteView = std::span<const std::uint8_t>;

struct Box {
  std::size_t start, size, header;
  std::string_view type;
  std::size_t end() const { return start + size; }
};

std::uint32_t numberAt(ByteView bytes, std::size_t at) {
  return std::uint32_t{bytes[at]} << 24 | bytes[at + 1] << 16 | bytes[at + 2] << 8 | bytes[at + 3];
}

std::optional<Box> readBox(ByteView bytes, std::size_t start, std::size_t end) {
  if (end - start < 8) return std::nullopt;
  Box box{start, numberAt(bytes, start), 8, {reinterpret_cast<const char*>(&bytes[start + 4]), 4}};
  if (box.size == 1) {  // a 64-bit size follows
    if (end - start < 16 || numberAt(bytes, start + 8) != 0) return std::nullopt;
    box.size = numberAt(bytes, start + 12);
    box.header = 16;
  } else if (box.size == 0) {
    box.size = end - start;
  }
  if (box.size < box.header || box.size > end - start) return std::nullopt;
  return box;
}

std::vector<Box> boxesIn(ByteView bytes, std::size_t start, std::size_t end) {
  std::vector<Box> boxes;
  while (const auto box = readBox(bytes, start, end)) {
    boxes.push_back(*box);
    start = box->end();
  }
  return boxes;
}
std::vector<Box> childrenOf(ByteView bytes, const Box& box) {
  return boxesIn(bytes, box.start + box.header, box.end());
}

/// The duration in a header of the film or of a track's media, which also says its units.
std::optional<Mp4DurationField> timedField(ByteView bytes, const Box& box) {
  const bool wide = box.size > 8 && bytes[box.start + 8] != 0;
  if (box.size < (wide ? 40 : 28)) return std::nullopt;
  if (wide) return Mp4DurationField{box.start + 32, 8, numberAt(bytes, box.start + 28)};
  return Mp4DurationField{box.start + 24, 4, numberAt(bytes, box.start + 20)};
}

std::vector<std::uint8_t> startOf(std::istream& file) {
  std::vector<std::uint8_t> start(65536);
  file.read(reinterpret_cast<char*>(start.data()), start.size());
  start.resize(file.gcount());
  file.clear();
  return start;
}

}  // namespace

std::optional<Mp4DurationPatch> prepareMp4Header(ByteView start) {
  const auto boxes = boxesIn(start, 0, start.size());
  const auto film = std::ranges::find(boxes, "moov", &Box::type);
  if (film == boxes.end() || film->header != 8) return std::nullopt;

  Mp4DurationPatch patch;
  std::vector<std::size_t> inFilmUnits;  // of the patch
  std::optional<std::uint32_t> timescale;
  for (const Box& child : childrenOf(start, *film)) {
    if (child.type == "mvhd") {
      const auto field = timedField(start, child);
      if (!field) return std::nullopt;
      timescale = field->timescale;
      patch.push_back(*field);
    }
    if (child.type != "trak") continue;
    for (const Box& part : childrenOf(start, child)) {
      if (part.type == "tkhd") {
        const bool wide = part.size > 8 && start[part.start + 8] != 0;
        if (part.size < (wide ? 44 : 32)) continue;
        inFilmUnits.push_back(patch.size());
        patch.push_back({part.start + (wide ? 36 : 28), wide ? 8 : 4, 0});
      }
      if (part.type != "mdia") continue;
      for (const Box& header : childrenOf(start, part)) {
        if (header.type != "mdhd") continue;
        const auto field = timedField(start, header);
        if (!field) return std::nullopt;
        patch.push_back(*field);
      }
    }
  }
  if (!timescale) return std::nullopt;
  for (const std::size_t index : inFilmUnits) patch[index].timescale = *timescale;
  return patch;
}

std::vector<Mp4Write> finalizeMp4Durations(const Mp4DurationPatch& patch, double seconds) {
  std::vector<Mp4Write> writes;
  for (const auto& field : patch) {
    const double most = field.width == 4 ? std::numeric_limits<std::uint32_t>::max() : 9e18;
    const auto value = std::uint64_t(std::clamp(std::round(field.timescale * seconds), 0., most));
    Mp4Write write{field.offset, {}};
    for (int i = field.width - 1; i >= 0; --i) write.bytes.push_back(value >> 8 * i & 255);
    writes.push_back(std::move(write));
  }
  return writes;
}

bool stampMp4Duration(const std::string& path, double seconds) {
  std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
  const auto patch = prepareMp4Header(startOf(file));
  if (!patch) return false;
  for (const auto& [offset, bytes] : finalizeMp4Durations(*patch, seconds)) {
    file.seekp(offset);
    file.write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  }
  return bool(file.flush());
}

void dropHalfMp4Header(const std::string& path) {
  std::error_code error;
  const auto size = std::filesystem::file_size(path, error);
  if (error) return;
  std::vector<std::uint8_t> end(std::min<std::uintmax_t>(size, 65536));
  std::ifstream file(path, std::ios::binary);
  file.seekg(size - end.size());
  if (!file.read(reinterpret_cast<char*>(end.data()), end.size())) return;
  // Each header begins with the same bytes, and pictures and sound never look like that.
  constexpr std::string_view kBegin("moof\0\0\0\x10mfhd", 12);
  const auto found = std::string_view(reinterpret_cast<const char*>(end.data()), end.size()).rfind(kBegin);
  if (found == std::string_view::npos || found < 4) return;
  const std::size_t written = end.size() - (found - 4);
  if (numberAt(end, found - 4) > written) std::filesystem::resize_file(path, size - written, error);
}

bool isEmptyMp4(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  const auto start = startOf(file);
  std::error_code error;
  return std::filesystem::file_size(path, error) == start.size() && !error &&
         std::ranges::count(boxesIn(start, 0, start.size()), "moof", &Box::type) == 0;
}

}  // namespace zunaro::localrec
