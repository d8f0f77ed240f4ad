// Offers a shared video in the browser when it doesn't play here.
#pragma once

#include "data/models/shared_media_session.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/network_image.h"

namespace app {

class YoutubeExternalCard : public ui::Custom {
 public:
  /// Why it doesn't play: the site's own number, or else what was last heard of the player.
  YoutubeExternalCard(SharedMediaSession session, std::optional<int> refusal, const std::string& diagnostic);
  void show(const SharedMediaSession& session);

 protected:
  ui::Size minimum() const override { return {}; }
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  std::chrono::seconds position() const;
  void tick();
  Task<void> loadPicture();
  Task<void> openInBrowser();

  SharedMediaSession session_;
  Picture picture_;
  ui::El position_ = ui::text(""), open_;
  Timer ticking_;
};

}  // namespace app
