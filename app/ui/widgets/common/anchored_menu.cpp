/*
 * Builds the rows and the card of a menu and works out where it goes. menuLayer() supplies the
 * function that measures the card for a given window, limits its height with anchoredMenuHeight()
 * and hands the size to placeAnchoredMenu(). Both of these reckon with the same gap and edge, so a
 * change to one has to be made in the other.
 */
#include "ui/widgets/common/anchored_menu.h"

#include <algorithm>

#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"

namespace app {

constexpr int kEdge = 8;    // from the window's edges
constexpr int kLeast = 96;  // a menu with less room than this may use the window's whole height
constexpr int kWidthStep = 56;

ui::Rect placeAnchoredMenu(ui::Size window, ui::Rect anchor, ui::Size menu, int gap, bool rtl) {
  const int bottom = window.height - kEdge;
  const int above = anchor.y - gap - kEdge, below = bottom - (anchor.bottom() + gap);
  // If the menu fits on neither side, the roomier one is taken, and below on a tie. In a window
  // 600 high, an anchor from 500 to 540 with a gap of 4 leaves 488 above and 48 below, so a menu
  // of 200 goes above, at 296.
  const bool goesBelow = menu.height <= below || (menu.height > above && below >= above);
  const int top = goesBelow ? anchor.bottom() + gap : anchor.y - gap - menu.height;

  const int left = anchor.x, right = window.width - anchor.right();
  // The menu extends towards the side with more room; the reading direction only settles a tie.
  const bool alignsRight = left > right || (rtl && left == right);
  const int start = alignsRight ? anchor.right() - menu.width : anchor.x;
  // The inner max keeps the upper bound from falling below the lower one, which std::clamp doesn't
  // allow, when the menu is larger than the window.
  return {std::clamp(start, kEdge, std::max(kEdge, window.width - kEdge - menu.width)),
          std::clamp(top, kEdge, std::max(kEdge, bottom - menu.height)), menu.width, menu.height};
}

int anchoredMenuHeight(ui::Size window, ui::Rect anchor, int gap) {
  const int bottom = window.height - kEdge;
  const int room = std::max(anchor.y - gap - kEdge, bottom - (anchor.bottom() + gap));
  // With a window 200 high and an anchor from 80 to 120, a gap of 4 leaves 68 on either side. That
  // is below kLeast, so 184 is returned, and the menu may cover its anchor.
  return std::max(0, room < kLeast ? bottom - kEdge : room);
}

std::optional<ui::Rect> anchorRectOf(GtkWidget* widget) {
  ui::Rect rect{0, 0, gtk_widget_get_allocated_width(widget), gtk_widget_get_allocated_height(widget)};
  if (!gtk_widget_get_mapped(widget)) return std::nullopt;
  gtk_widget_translate_coordinates(widget, ui::Layers::of(widget).root(), 0, 0, &rect.x, &rect.y);
  return rect;
}

namespace detail {

std::optional<ui::Rect> buttonAnchor(ui::El button) {
  auto rect = anchorRectOf(button);
  if (rect && GTK_IS_IMAGE(button.child().operator GtkWidget*())) {
    // The menu hangs from the icon plus 4 pixels, not from the button's taller area. An icon of 24
    // in a button 48 high gives a half of 16, so the anchor starts 8 lower and is 32 high.
    const int half = std::min(rect->height / 2, gtk_image_get_pixel_size(button.child().as<GtkImage>()) / 2 + 4);
    rect->y += rect->height / 2 - half;
    rect->height = 2 * half;
  }
  return rect;
}

ui::El menuRow(const std::string& label, const std::string& icon, const MenuItemLook& look, ui::Action onClick) {
  ui::El content = look.content;
  // Content of the caller's own also replaces the subtitle and the tick; `label` still goes to the
  // pressable below.
  if (!content) {
    content = ui::row(12);
    if (!icon.empty()) content.add(ui::icon(icon, 20));
    const ui::El name = ui::text(label).margin(2, 0);
    gtk_label_set_line_wrap(name.as<GtkLabel>(), TRUE);
    gtk_label_set_line_wrap_mode(name.as<GtkLabel>(), PANGO_WRAP_WORD_CHAR);
    gtk_label_set_lines(name.as<GtkLabel>(), 3);
    content.add(look.subtitle.empty() ? name.expand()
                                      : ui::column(2, {name, ui::paragraph(look.subtitle, "menu-hint")}).expand());
    if (look.selected) content.add(ui::icon("check", 20).css("tick"));
  }
  const ui::El item = ui::pressable(content, label, "menu-item", std::move(onClick))
                          .role(look.selected ? ATK_ROLE_CHECK_MENU_ITEM : ATK_ROLE_MENU_ITEM)
                          .css("destructive", look.destructive)
                          .enabled(look.enabled);
  if (look.selected) setChecked(item, true);
  if (look.first) item.focus();
  // So that pointer and keyboard never mark two items. A pointer that rests where a list opens or scrolls marks none.
  gtk_widget_add_events(item, GDK_POINTER_MOTION_MASK);
  ui::onEvent(item, "motion-notify-event", [item](GdkEvent*) {
    if (!gtk_widget_has_focus(item)) gtk_widget_grab_focus(item);
    return false;
  });
  if (!look.divider && look.heading.empty()) return item;
  const ui::El group = ui::column(0);
  if (look.divider) group.add(ui::divider().css("menu-divider"));
  if (!look.heading.empty()) group.add(ui::text(look.heading, "menu-heading"));
  return group.add(item);
}

ui::El checkRow(const std::string& label, bool checked) {
  const ui::El place = ui::row(0).size(12, 12).align(ui::kStart, ui::kCenter);
  if (checked) place.add(ui::icon("check", 12));
  return ui::row(8, {place, ui::text(label).expand()});
}

ui::El menuCard(GtkWidget* context, ui::El content, const MenuOptions& options) {
  // The menu is named after the widget that opens it, which may have no name.
  const char* opener = atk_object_get_name(gtk_widget_get_accessible(context));
  return (options.scrollsItself ? content : ui::scroll(content.css("menu-list")))
      .css("menu")
      .css(options.css)
      .css("dark", isDark(context))
      .role(options.role)
      .label(opener ? opener : "");
}

ui::Layer menuLayer(const MenuOptions& options) {
  // The anchor is copied and must be set by now; showAnchoredContent() sees to that.
  auto place = [options, anchor = *options.anchor](ui::Size window, ui::El menu) {
    int width = ui::measure(menu, window.width).width;
    // Widths go up in steps: 130 becomes 168, three times 56.
    if (width > options.minWidth) width = (width + kWidthStep - 1) / kWidthStep * kWidthStep;
    width = std::clamp(width, options.minWidth, ui::widthForText(options.maxWidth));
    // Comes last, so that a narrow window overrules even minWidth.
    width = std::min(width, window.width - 2 * kEdge);
    const int height =
        std::min({ui::measure(menu, width).height, options.maxHeight, anchoredMenuHeight(window, anchor, options.gap)});
    return placeAnchoredMenu(window, anchor, {width, height}, options.gap,
                             gtk_widget_get_direction(menu) == GTK_TEXT_DIR_RTL);
  };
  return {.place = place, .barrier = "clear", .isAnchored = true};
}

}  // namespace detail

}  // namespace app
