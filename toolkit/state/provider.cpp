#include "toolkit/state/provider.h"

namespace app {

namespace {
// In the order in which they were set up.
std::vector<detail::SharedObjects*>& all() {
  static std::vector<detail::SharedObjects*> list;
  return list;
}
}  // namespace

namespace detail {

SharedObjects::SharedObjects(Keep keep) : keep_(keep) { all().push_back(this); }

SharedObjects::~SharedObjects() { std::erase(all(), this); }

std::shared_ptr<void> SharedObjects::find(const std::string& key) {
  std::erase_if(objects_, [](const auto& entry) { return entry.second.alive.expired(); });
  const auto found = objects_.find(key);
  return found == objects_.end() ? nullptr : found->second.alive.lock();
}

void SharedObjects::add(const std::string& key, std::shared_ptr<void> object) {
  objects_[key] = {object, keep_ == Keep::always ? object : nullptr};
}

void SharedObjects::clear() {
  const auto last = std::exchange(objects_, {});  // while they are destroyed, they may ask for each other
}

}  // namespace detail

void releaseKept() {
  const auto current = all();
  for (const Keep keep : {Keep::always, Keep::whileUsed})
    for (auto objects = current.rbegin(); objects != current.rend(); ++objects)
      if ((*objects)->keep() == keep) (*objects)->clear();
}

}  // namespace app
