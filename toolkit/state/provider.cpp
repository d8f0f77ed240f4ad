#include "toolkit/state/provider.h"

namespace app {

namespace {
using Release = std::shared_ptr<std::function<void()>>;
std::vector<Release>& keepers() {
  static std::vector<Release> list;
  return list;
}
}  // namespace

Subscription detail::onReleaseKept(std::function<void()> release) {
  const auto entry =
      keepers().emplace_back(std::make_shared<std::function<void()>>(std::move(release)));
  return Subscription([entry] { std::erase(keepers(), entry); });
}

void releaseKept() {
  const auto current = keepers();
  for (auto keeper = current.rbegin(); keeper != current.rend(); ++keeper) (**keeper)();
}

}  // namespace app
