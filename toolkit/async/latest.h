// Answers may come late, after something newer was asked or known. Only the latest counts.
//
//   Task<void> HostListNotifier::fetch() {
//     const auto isLatest = fetches_.next();
//     const auto page = co_await admin_->listHosts(filter_);
//     if (isLatest()) show(page);
//   }
#pragma once

#include <memory>

namespace app {

class Latest {
 public:
  /// Whatever is still on its way no longer counts.
  void drop() { latest_ = std::make_shared<char>(); }
  /// Gives a function that says whether what began last is still the latest.
  auto current() const {
    return [mine = std::weak_ptr(latest_)] { return !mine.expired(); };
  }
  /// Begins something new, which replaces all before it, and gives the same function for it.
  auto next() {
    drop();
    return current();
  }

 private:
  std::shared_ptr<char> latest_ = std::make_shared<char>();
};

}  // namespace app
