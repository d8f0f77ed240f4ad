// The first page: the brand on white, until it is known whether somebody is signed in.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class SplashPage : public ui::Component {
 public:
  SplashPage();
};

}  // namespace app
