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
  /// What is on its way counts no more.
  void drop() { latest_ = std::make_shared<char>(); }
  /// Says whether what began last is still the latest.
  auto current() const {
    return [mine = std::weak_ptr(latest_)] { return !mine.expired(); };
  }
  /// The same for what begins now, in place of all before.
  auto next() {
    drop();
    return current();
  }

 private:
  std::shared_ptr<char> latest_ = std::make_shared<char>();
};

}  // namespace app
