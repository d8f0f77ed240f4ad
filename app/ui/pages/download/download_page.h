// Where to get the client for each platform.
#pragma once

#include "providers/server_config_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

class DownloadPage : public ui::Component {
 public:
  DownloadPage();

 private:
  void show(const ServerConfig& config);
  const std::shared_ptr<ServerConfigNotifier> config_ = serverConfigProvider();
  const ui::El platforms_ = ui::column(12);
};

}  // namespace app
