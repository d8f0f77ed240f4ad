// The build keeps the layers apart. Widgets and pages are one layer to it, so this keeps them apart.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

TEST(Includes, NoWidgetKnowsAPageAndOnlyTheShellTheirTable) {
  for (const auto& file : std::filesystem::recursive_directory_iterator(APP "/ui/widgets")) {
    if (!file.is_regular_file()) continue;
    const bool isShell = file.path().parent_path().filename() == "shell";
    std::ifstream source(file.path());
    for (std::string line; std::getline(source, line);) {
      if (!line.starts_with("#include \"ui/pages")) continue;
      EXPECT_TRUE(isShell && line.contains("ui/pages.h"))
          << file.path() << ": " << line << "\nOpen the page through the router, or ui/widgets/shell/open_page.h.";
    }
  }
}

}  // namespace
