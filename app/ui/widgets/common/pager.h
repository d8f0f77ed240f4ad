// Below a table that comes page by page: how many rows a page has, which ones are shown, and the way to the others.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct PageOf {
  int page = 0, size = 10;  // the first page is 0
  std::int64_t rows = 0;    // on this page
  std::int64_t total = 0;
  bool operator==(const PageOf&) const = default;
};

class Pager : public ui::Component {
 public:
  explicit Pager(std::function<void(int page, int size)> onChange);
  void show(const PageOf& shown);

 private:
  void go(int pages);
  const std::function<void(int, int)> onChange_;
  PageOf shown_;
  ui::El range_, previous_, next_;
};

}  // namespace app
