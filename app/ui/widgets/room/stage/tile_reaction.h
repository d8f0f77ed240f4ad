// The latest reaction of one participant, on their tile.
#pragma once

#include "providers/room/reactions_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

// Stays hidden until showFor() has named somebody who has a reaction to show.
class TileReaction : public ui::Custom {
 public:
  TileReaction();
  void showFor(const std::string& identity);

 protected:
  ui::Size minimum() const override;
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  void refresh();

  const std::shared_ptr<ReactionsNotifier> reactions_ = reactionsProvider();
  const std::shared_ptr<DisplayPrefsNotifier> prefs_ = displayPrefsProvider();
  std::string identity_;
  // Compared with the latest reaction to tell news from repetition; a default one stands for none.
  Reaction shown_;
  // Null while nothing is shown.
  std::unique_ptr<ui::Animated> growth_;
};

}  // namespace app
