// A folder of one test's own, which goes with it.
#pragma once

#include <glib.h>

#include <filesystem>

class TempFolder {
 public:
  TempFolder() = default;
  TempFolder(const TempFolder&) = delete;
  ~TempFolder() {
    std::error_code gone;  // programs that just end may still tidy up inside
    std::filesystem::remove_all(path_, gone);
  }

  std::string operator/(const std::string& name) const { return path_ / name; }

 private:
  static std::filesystem::path make() {
    char* name = g_dir_make_tmp("test-XXXXXX", nullptr);
    const std::filesystem::path path = name;
    g_free(name);
    return path;
  }
  const std::filesystem::path path_ = make();
};
