/*
 * Draws a round avatar: the label on a coloured disc at first, and the picture once there is one.
 * The constructor starts load(), which fills picture_ and asks for a redraw; draw() chooses
 * between the two each time. Two free functions turn a path into a full address and tell image
 * types by their first bytes.
 */
#include "ui/widgets/common/user_avatar.h"

#include <algorithm>
#include <cmath>

#include "config/env_config.h"
#include "core/utils/text.h"

namespace app {

constexpr double kBorder = 2;

// The colour holds alpha in its top byte, then red, green and blue: 0xFFFFFFFF is opaque white.
static void setColor(cairo_t* cr, Color color) {
  cairo_set_source_rgba(cr, (color >> 16 & 255) / 255.0, (color >> 8 & 255) / 255.0, (color & 255) / 255.0,
                        (color >> 24) / 255.0);
}

UserAvatar::UserAvatar(UserAvatarOptions options) : options_(std::move(options)) {
  options_.label = trimmed(options_.label);
  if (options_.label.empty()) options_.label = "?";
  root().align(ui::kCenter, ui::kCenter).role(ATK_ROLE_IMAGE);
  spawn(load());
}

app::Task<void> UserAvatar::load() {
  if (!options_.image.empty()) {
    picture_ = co_await decodePicture(std::move(options_.image));
  } else if (const auto url = resolveAvatarUrl(options_.profilePictureUrl); !url.empty()) {
    picture_ = co_await loadNetworkImage(url);
  }
  if (picture_) gtk_widget_queue_draw(root());
}

ui::Size UserAvatar::minimum() const {
  // Radius 20 with a border gives 2 * 22 = 44, just enough for the ring that draw() puts outside
  // the disc.
  const int side = int(std::ceil(2 * (options_.radius + (options_.border ? kBorder : 0))));
  return {side, side};
}

void UserAvatar::draw(cairo_t* cr, ui::Size size) {
  cairo_translate(cr, size.width / 2.0, size.height / 2.0);
  // Both branches use this path: one fills it, drawPicture() clips to it.
  cairo_arc(cr, 0, 0, options_.radius, 0, 2 * G_PI);
  if (picture_) {
    drawPicture(cr, options_.radius);
  } else {
    setColor(cr, options_.background.value_or(AppColors::primaryLight()));
    cairo_fill(cr);
    drawLabel(cr, options_.radius);
  }
  if (options_.border) {
    // drawLabel() leaves a current point at the text, and without a new path the arc would be
    // joined to it by a line.
    cairo_new_path(cr);
    cairo_arc(cr, 0, 0, options_.radius + kBorder / 2, 0, 2 * G_PI);
    cairo_set_line_width(cr, kBorder);
    setColor(cr, *options_.border);
    cairo_stroke(cr);
  }
}

/// Covers the disc. Scaled down once, because the whole page may be drawn many times.
void UserAvatar::drawPicture(cairo_t* cr, double radius) {
  const int scale = gtk_widget_get_scale_factor(root()), side = int(std::ceil(2 * radius * scale));
  // Radius 20 at scale factor 2 needs 80 pixels. The copy is made again only when this number
  // changes, as on a screen with another factor.
  if (!scaled_ || cairo_image_surface_get_width(scaled_.get()) != side) scaled_ = coverWith(picture_, side, side);
  cairo_save(cr);
  cairo_clip(cr);
  cairo_scale(cr, 1.0 / scale, 1.0 / scale);
  cairo_set_source_surface(cr, scaled_.get(), -side / 2.0, -side / 2.0);
  cairo_paint(cr);
  cairo_restore(cr);
}

void UserAvatar::drawLabel(cairo_t* cr, double radius) {
  PangoLayout* layout = gtk_widget_create_pango_layout(root(), options_.label.c_str());
  PangoFontDescription* font = nullptr;
  // This gives a copy of the font, so it may be changed here and must be freed below.
  gtk_style_context_get(gtk_widget_get_style_context(root()), GTK_STATE_FLAG_NORMAL, "font", &font, nullptr);
  pango_font_description_set_absolute_size(font, options_.labelSize * radius * PANGO_SCALE);
  pango_font_description_set_weight(font, PANGO_WEIGHT_SEMIBOLD);
  pango_layout_set_font_description(layout, font);
  PangoRectangle ink;
  pango_layout_get_extents(layout, &ink, nullptr);  // by what is seen: capitals have no descenders
  cairo_move_to(cr, -(ink.x + ink.width / 2.0) / PANGO_SCALE, -(ink.y + ink.height / 2.0) / PANGO_SCALE);
  setColor(cr, options_.foreground.value_or(0xFFFFFFFF));
  pango_cairo_show_layout(cr, layout);
  pango_font_description_free(font);
  g_object_unref(layout);
}

std::string resolveAvatarUrl(const std::string& path) {
  const std::string trimmedPath = trimmed(path);
  if (trimmedPath.empty() || trimmedPath.starts_with("http://") || trimmedPath.starts_with("https://")) {
    return trimmedPath;
  }
  const std::string& base = EnvConfig::current().apiBaseUrl;
  const auto host = base.find("://");
  // The search for a slash starts behind the "://", or the scheme's own slashes would end the
  // origin. Without a later slash the whole base is taken.
  const std::string origin = base.substr(0, base.find('/', host == std::string::npos ? 0 : host + 3));
  return origin + (trimmedPath.starts_with('/') ? "" : "/") + trimmedPath;
}

std::string detectImageContentType(const std::vector<std::uint8_t>& bytes) {
  const auto startsWith = [&](std::string_view start, std::size_t atLeast) {
    // The size is tested first, so that std::equal does not read past the end of a short image.
    return bytes.size() >= atLeast && std::equal(start.begin(), start.end(), bytes.begin(),
                                                 [](char a, std::uint8_t b) { return std::uint8_t(a) == b; });
  };
  if (startsWith("\x89PNG", 4)) return "image/png";
  if (startsWith("RIFF", 12)) return "image/webp";
  return "image/jpeg";
}

}  // namespace app
