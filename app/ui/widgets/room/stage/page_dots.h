// A dot for each page of the gallery; the longer one is the page that is shown.
#pragma once

#include "providers/preferences/gallery_prefs_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class PageDots : public ui::Custom {
 public:
  PageDots();

 protected:
  ui::Size minimum() const override;
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  int pages_ = 0;
  ui::Animated page_{root(), 0};
};

}  // namespace app
