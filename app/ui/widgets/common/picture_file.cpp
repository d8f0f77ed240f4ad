/*
 * Reads a local file in the background and passes its bytes on to decodePicture().
 */
#include "ui/widgets/common/picture_file.h"

#include <filesystem>

namespace app {

constexpr std::uintmax_t kLargestFile = 100 << 20;

Task<Picture> readPicture(std::string file, int largestSide) {
  auto content = co_await inBackground([file] {
    std::error_code error;
    char* bytes = nullptr;
    gsize size = 0;
    // On an error file_size() returns the largest possible number, so this comparison also rules
    // out a missing file. The bytes then stay null and the vector is empty.
    if (std::filesystem::file_size(file, error) <= kLargestFile)
      g_file_get_contents(file.c_str(), &bytes, &size, nullptr);
    const std::unique_ptr<char, void (*)(gpointer)> owned(bytes, g_free);
    return std::vector<std::uint8_t>(bytes, bytes + size);
  });
  co_return co_await decodePicture(std::move(content), largestSide);
}

}  // namespace app
