// Shows one of the open pages and keeps the others as they were left.
#pragma once

#include <functional>
#include <map>
#include <set>

#include "toolkit/widgets/ui.h"

namespace app {

class PageStack : public ui::Component {
 public:
  PageStack();

  /// Shows the page with this id, built when it is shown first. Pages that are no longer `open` go
  /// once they have faded out.
  void show(int id, std::set<int> open, const std::function<ui::El()>& build);
  /// Forgets all pages, to build them anew.
  void clear();

 private:
  void removeClosed();

  std::set<int> open_;
  std::map<int, ui::WidgetMark> left_;  // what had the keyboard on a page when it was left
};

}  // namespace app
