/*
 * Builds small MP4 files in memory, box by box, and checks how the host finds, fills in and
 * repairs their headers. The builders nest: number() and header() make the contents, box() puts
 * size and type before them, and film() strings ftyp, moov and one moof together. The tests then
 * pass the bytes either straight to the header functions or through a file in a temporary folder,
 * and read the results back with valueAt().
 */
#include "host/mp4_duration.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "support/temp_folder.h"

using namespace zunaro::localrec;
using Bytes = std::vector<std::uint8_t>;

namespace {

void add(Bytes& to, const Bytes& more) { to.insert(to.end(), more.begin(), more.end()); }
// Big-endian, as MP4 stores its numbers: 1000 becomes 00 00 03 E8.
Bytes number(std::uint32_t value) {
  return {std::uint8_t(value >> 24), std::uint8_t(value >> 16), std::uint8_t(value >> 8), std::uint8_t(value)};
}
Bytes box(const std::string& type, const std::vector<Bytes>& contents) {
  Bytes inside;
  for (const auto& part : contents) add(inside, part);
  // The size of a box counts its own 8 bytes of size and type, so a box with 16 bytes inside says
  // 24.
  Bytes all = number(inside.size() + 8);
  all.insert(all.end(), type.begin(), type.end());
  add(all, inside);
  return all;
}
/// A header of the film or of a track's media, in the form with 32 or with 64 bits.
Bytes header(const std::string& type, std::uint32_t timescale, bool wide = false) {
  return box(type,
             {number(wide ? 1 << 24 : 0), Bytes(wide ? 16 : 8), number(timescale), Bytes(wide ? 8 : 4), Bytes(4)});
}
Bytes track(std::uint32_t timescale) {
  return box("trak", {box("tkhd", {Bytes(84)}), box("mdia", {header("mdhd", timescale)})});
}
Bytes film(const std::vector<Bytes>& contents) {
  Bytes file = box("ftyp", {Bytes(16)});
  add(file, box("moov", contents));
  add(file, box("moof", {Bytes(50)}));
  return file;
}
// The reverse of number(), for fields of 4 or 8 bytes; the caller sees to it that at + width stays
// within the bytes.
std::uint64_t valueAt(const Bytes& bytes, std::size_t at, int width) {
  std::uint64_t value = 0;
  for (int i = 0; i < width; ++i) value = value << 8 | bytes[at + i];
  return value;
}

}  // namespace

TEST(Mp4Duration, IsWrittenIntoEveryHeader) {
  const Bytes before = film({header("mvhd", 1000), track(15360), track(48000), box("mvex", {Bytes(20)})});
  const TempFolder folder;
  const std::string path = folder / "a.mp4";
  std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(before.data()), before.size());
  EXPECT_TRUE(stampMp4Duration(path, 61.5));
  EXPECT_FALSE(isEmptyMp4(path));

  Bytes after(before.size());
  std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(after.data()), after.size());
  EXPECT_EQ(std::filesystem::file_size(path), before.size());
  const auto patch = prepareMp4Header(before);
  ASSERT_TRUE(patch);
  std::vector<std::uint64_t> values;
  std::size_t changed = 0;
  // The offsets were found in the bytes from before, and hold for the file too because its size
  // hasn't changed.
  for (const auto& field : *patch) values.push_back(valueAt(after, field.offset, field.width));
  for (std::size_t i = 0; i < after.size(); ++i) changed += after[i] != before[i];
  // Film and track headers count in the film's timescale, 61.5 × 1000; each media header counts in
  // its own: 61.5 × 15360 = 944640 and 61.5 × 48000 = 2952000.
  EXPECT_EQ(values, (std::vector<std::uint64_t>{61500, 61500, 944640, 61500, 2952000}));
  EXPECT_LE(changed, 5u * 4);
}

TEST(Mp4Duration, RoundsAndStaysWithinItsField) {
  const auto written = [](int width, std::uint32_t timescale, double seconds) {
    return valueAt(finalizeMp4Durations({{0, width, timescale}}, seconds)[0].bytes, 0, width);
  };
  EXPECT_EQ(written(4, 100, .3456), 35u);
  EXPECT_EQ(written(4, 10, .25), 3u);
  // 48000000000 units don't fit into 32 bits, so the largest value is written instead of one that
  // has wrapped around.
  EXPECT_EQ(written(4, 48000, 1e6), 4294967295u);
  EXPECT_EQ(written(8, 48000, 1e6), 48000000000u);
  EXPECT_EQ(written(4, 48000, -1), 0u);
}

TEST(Mp4Duration, LeavesOtherFilesAlone) {
  const Bytes whole = film({header("mvhd", 1000, true), track(48000)});
  const auto patch = prepareMp4Header(whole);
  ASSERT_TRUE(patch);
  EXPECT_EQ(patch->front().width, 8);

  // 24 bytes are ftyp; the next 60 reach past the film's header to the start of the track, still
  // inside moov.
  for (std::size_t length = 0; length < 24 + 60; ++length) {  // the header ends later than the bytes
    EXPECT_FALSE(prepareMp4Header(std::span(whole).first(length))) << length;
  }
  EXPECT_FALSE(prepareMp4Header(film({track(48000)})));
  EXPECT_FALSE(prepareMp4Header(film({box("mvhd", {Bytes(12)}), track(48000)})));
  EXPECT_FALSE(stampMp4Duration("/nowhere.mp4", 1));
  EXPECT_FALSE(isEmptyMp4("/nowhere.mp4"));
}

TEST(Mp4Duration, DropsTheLastHeaderIfItWasCutOff) {
  const TempFolder folder;
  const std::string path = folder / "a.mp4";
  const Bytes piece = box("moof", {box("mfhd", {Bytes(8)}), Bytes(200)});
  Bytes file = film({header("mvhd", 1000)});
  add(file, piece);
  add(file, box("mdat", {Bytes(90000)}));
  const std::size_t whole = file.size();
  add(file, piece);
  // Nothing left over, a header cut after its first inner box (8 + 16 bytes), one lacking a single
  // byte, and a complete one, which has to stay.
  for (const std::size_t left : {whole, whole + 24, file.size() - 1, file.size()}) {
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(file.data()), left);
    dropHalfMp4Header(path);
    EXPECT_EQ(std::filesystem::file_size(path), left == file.size() ? left : whole) << left;
  }
}
