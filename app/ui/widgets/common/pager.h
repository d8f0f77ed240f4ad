// Below a table that comes page by page: how many rows a page has, which ones are shown, and the way to the others.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct PageOf {
  int page = 0, size = 10;  // the first page is 0; while another one is loading, that one
  std::int64_t total = 0;   // rows on all pages
  bool loading = false;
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
  ui::El range_, previous_, next_, loading_;
};

}  // namespace app
