/*
 * Turns the server's configuration into a list of downloads. Each change of the configuration
 * calls show(), which empties the list and fills it again: with a spinner while the answer is
 * awaited, a notice and a retry button if it's missing, or else the platforms that have something
 * to download. The heading above isn't touched by this.
 */
#include "ui/pages/download/download_page.h"

#include "config/brand_config.h"
#include "core/utils/text.h"
#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/open_link.h"
#include "ui/widgets/shell/brand_picture.h"

using namespace ui;

namespace app {

namespace {

struct Platform {
  const char *key, *symbol, *name;
};
// The order here is the order on the page. The keys have to match those of the server's updates,
// as show() looks the releases up by them.
std::vector<Platform> platforms() {
  return {{"windows", "desktop_windows", texts.download_windows},
          {"macos", "laptop_mac", texts.download_macos},
          {"linux", "terminal", texts.download_linux},
          {"android", "android", texts.download_android},
          {"ios", "ios", texts.download_ios}};
}

El platformCard(const Platform& platform, const AppUpdatePolicy& release) {
  const El about = column(2, {text(platform.name, "subtitle")}).align(kFill, kCenter);
  if (!release.latestVersion.empty()) {
    about.add(text(texts.download_version(leftToRight(release.latestVersion)), "secondary"));
  }
  const El download = button(texts.download_button, "filled", nullptr);
  // Connected only now because the handler needs the button itself. It keeps its own copy of the
  // address, since the release belongs to a configuration that may be replaced while the card is
  // shown.
  on(download, "clicked", [download, url = release.downloadUrl] { return openLink(download, url); });
  // The label names the platform because the caption is the same on every card. The inner
  // parentheses are needed: they make a std::string first, as two character pointers can't be
  // added.
  download.label(texts.download_button + (": " + std::string(platform.name))).id(platform.key);
  const El card = row(16, {row(16, {icon(platform.symbol, 32), about}).expand(), download}).css("card download-card");
  followLayout(card, [=](bool wide) {
    gtk_orientable_set_orientation(card.as<GtkOrientable>(),
                                   wide ? GTK_ORIENTATION_HORIZONTAL : GTK_ORIENTATION_VERTICAL);
    // Beside the text the button is at least 160 wide; below it, -1 leaves the width to the
    // button.
    download.size(wide ? 160 : -1, -1);
  });
  return card;
}

}  // namespace

DownloadPage::DownloadPage() {
  const std::string title = texts.download_title(BrandConfig::current().appName);
  setRoot(scroll(limitWidth(
      640, column(12, {brandPicture("hlogo.png", -1, 44).align(kCenter), paragraph(title, "headline").centered(),
                       paragraph(texts.download_subtitle, "secondary").centered(), platforms_.css("download-list")})
               .css("download"))));
  root().css("download-page").role(ATK_ROLE_PANEL).label(title);
  watch(root(), config_, [this](const ServerConfig& config) { show(config); });
}

void DownloadPage::show(const ServerConfig& config) {
  platforms_.clear();
  if (config.answer == ServerConfig::Answer::awaited) {
    platforms_.add(spinner(24).align(kCenter).css("late"));
    return;
  }
  const auto notice = [this](const char* message) {
    return platforms_.add(column(12, {paragraph(message, "secondary").centered()}).css("card download-card"));
  };
  if (config.answer == ServerConfig::Answer::missing) {
    notice(texts.download_unavailable);
    platforms_.add(button(texts.commonRetry, "quiet", [this] { return config_->load(); }).id("retry").align(kCenter));
    return;
  }
  bool none = true;
  for (const Platform& platform : platforms()) {
    const auto release = config.updates.find(platform.key);
    // A platform without an address is left out altogether, while one without a version merely
    // lacks that line on its card.
    if (release == config.updates.end() || release->second.downloadUrl.empty()) continue;
    platforms_.add(platformCard(platform, release->second));
    none = false;
  }
  if (none) notice(texts.download_none);
}

}  // namespace app
