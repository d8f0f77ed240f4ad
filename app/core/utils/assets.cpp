/*
 * Builds paths into the "data" directory beside the running executable, found through Linux's
 * /proc.
 */
#include "core/utils/assets.h"

#include <filesystem>

namespace app {

std::string assetFile(const std::string& asset) {
  std::error_code error;
  const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
  return program.parent_path() / "data" / asset;
}

}  // namespace app
