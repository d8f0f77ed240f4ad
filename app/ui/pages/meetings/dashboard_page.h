// All the user's meetings, in the form that suits the window; or the details of one of them in their place.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class DashboardPage : public ui::Component {
 public:
  DashboardPage();

 private:
  void showForm(bool isWide);

  const ui::El lists_ = ui::column(0).expand(true, true);
  ui::El wide_, narrow_;  // each is built when it is first seen
  ui::WidgetMark left_;   // what had the keyboard when a meeting took the lists' place
};

}  // namespace app
