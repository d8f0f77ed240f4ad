// The emojis that people send, rising over the meeting with their names. Takes no clicks.
#pragma once

#include "providers/room/reactions_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Where a reaction is after some time, measured in the stage that it crosses.
struct FloatingPlace {
  double x = 0, bottom = 0;  ///< from the stage's left and bottom edge
  double opacity = 1, scale = 1;
};
/// `seed`, from 0 to 1, spreads them out.
FloatingPlace floatingPlace(double seconds, double seed, ui::Size stage, const DisplayPrefs& prefs);

class ReactionsOverlay : public ui::Custom {
 public:
  ReactionsOverlay();

 protected:
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  struct Floating {
    int id = 0;
    std::shared_ptr<cairo_surface_t> picture;  // drawn once, then only moved
    ui::Size size;
    gint64 since = 0;
    GdkRectangle drawn{};
  };
  void follow(const std::vector<Reaction>& reactions);
  Floating picture(const Reaction& reaction);
  FloatingPlace placeOf(const Floating& each, ui::Size stage) const;
  void move();

  const std::shared_ptr<ReactionsNotifier> reactions_ = reactionsProvider();
  const std::shared_ptr<DisplayPrefsNotifier> prefs_ = displayPrefsProvider();
  std::vector<Floating> floating_;
  guint tick_ = 0;
};

}  // namespace app
