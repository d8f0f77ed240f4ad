// A person's picture, or the initials on a coloured disc.
#pragma once

#include <optional>

#include "toolkit/widgets/ui.h"
#include "ui/theme/app_colors.h"
#include "ui/widgets/common/network_image.h"

namespace app {

struct UserAvatarOptions {
  double radius;
  std::string profilePictureUrl;
  std::string label;                // as a rule the initials; blank: "?"
  double labelSize = .7;            // times the radius
  std::vector<std::uint8_t> image;  // shown in place of the one at the address
  std::optional<Color> background;  // else the brand's light blue
  std::optional<Color> foreground;  // else white
  std::optional<Color> border;      // else none
};

class UserAvatar : public ui::Custom {
 public:
  explicit UserAvatar(UserAvatarOptions options);

 protected:
  ui::Size minimum() const override;
  void draw(cairo_t* cr, ui::Size size) override;
  UserAvatarOptions options_;

 private:
  app::Task<void> load();
  void drawPicture(cairo_t* cr, double radius);
  void drawLabel(cairo_t* cr, double radius);

  Picture picture_;
  std::shared_ptr<cairo_surface_t> scaled_;  // the picture at the size on screen
};

/// The whole address of a picture that the service names by its path. Empty stays empty.
std::string resolveAvatarUrl(const std::string& path);

/// "image/png", "image/webp", and "image/jpeg" for everything else.
std::string detectImageContentType(const std::vector<std::uint8_t>& bytes);

}  // namespace app
